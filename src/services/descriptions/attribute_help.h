#pragma once

#include <string_view>

// What a stat of the prince is good for.
struct AttributeHelp {
  // Answers something general for a stat that nobody has described.
  static const char* describe(std::string_view key);
};
