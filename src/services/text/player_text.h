#pragma once

#include <string>

// The texts that players read, by key. The catalogs are Chinese and hold their placeholders
// unfilled; what was filled in goes through `resolve` when it is shown.
struct PlayerText {
  // The Chinese text of a key, or the key itself when there is none.
  static std::string text(const std::string& key);
  // What is put on screen for a key or a finished Chinese string, in the display language.
  static std::string resolve(const std::string& source);
};
