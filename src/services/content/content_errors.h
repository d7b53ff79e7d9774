#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

// The faults of a bundle: an array of {code, path, message} and, where one definition or text is
// concerned, `content_id`. Equal faults are all kept.
struct ContentErrors {
  static Value _make_error(std::string_view code, std::string path, std::string message,
                           std::string_view content_id = {});
  // By code, then path, then message.
  static void _sort_errors(Value& errors);
};
