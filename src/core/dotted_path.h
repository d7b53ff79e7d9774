#pragma once

#include <string_view>

#include "core/value.h"

// Places in documents as content and tables name them: "prince.current_hp".
namespace DottedPath {

// What stands there; null where nothing does.
Value get(const Value& document, std::string_view path);
// Puts a value there, and makes objects on the way where there is nothing.
void set(Value& document, std::string_view path, const Value& value);

}  // namespace DottedPath
