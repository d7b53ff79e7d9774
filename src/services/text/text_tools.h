#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

// What the text catalogs and the display language share.
namespace TextTools {

// The older name of the legacy currency, which the catalogs may still hold.
constexpr char kOldCurrencyName[] = "遗志";

std::string replace_all(std::string text, std::string_view from, std::string_view to);
std::vector<std::string_view> split(std::string_view text, std::string_view separator);

// A JSON object from the game's own files; null when it cannot be read or is none.
Value read_catalog(const std::string& path);

}  // namespace TextTools
