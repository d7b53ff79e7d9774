#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

// Fills the placeholders of catalog texts. The texts are data, so a placeholder without a fitting
// argument stays as it is written instead of reading what is not there.
namespace TextFormat {

// One text of several.
std::string concat(std::initializer_list<std::string_view> parts);
// The same for the texts of an array, with something between each two.
std::string joined(const Value& texts, std::string_view between = "; ");

// Fills "%d", "%s", "%.1f" (with flags, width and precision) in their order, and "%%" as "%".
std::string fill(std::string_view pattern, const std::vector<Value>& arguments);

// Fills names in braces, such as "{count}", from the members of an object.
std::string fill_named(std::string_view pattern, const Value& arguments);

// A number with so many decimals; exact halves round away from zero, alike on every platform.
std::string decimals(double number, int count);

// Capital letters of the English alphabet made small, or small ones capital; all other characters
// stay.
std::string lowercase(std::string_view text);
std::string uppercase(std::string_view text);

// The shortest text that reads back as the same number; whole ones end in ".0".
std::string shortest(double number);

}  // namespace TextFormat
