#pragma once

#include <string>
#include <vector>

#include "core/value.h"

// A player text as it is shown, with its placeholders filled. Texts among the values may be keys or
// Chinese too.
std::string filled_text(const std::string& text, const std::vector<Value>& values);
