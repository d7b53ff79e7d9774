#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

// One form for all bundles that mean the same: members sorted by name, definitions and other sets
// in a fixed order, whole numbers as integers. What is in this form already is shared, not copied.
struct ContentNormalForm {
  // The value that stands under a name, or the bundle itself.
  static Value of(const Value& value, std::string_view name = "");

  // What makes a member of the set under that name itself, or "" when nothing does. Two members
  // with one identity are the same candidate.
  static std::string identity(const Value& member, std::string_view set_name);
};
