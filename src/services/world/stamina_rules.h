#pragma once

#include <array>
#include <string_view>

// The strength that moving through a dungeon costs, and where it comes back.
class StaminaRules {
 public:
  // The kinds of supply rooms. Every expedition has one of each.
  static constexpr std::array<std::string_view, 8> KINDS = {
      "moss", "camp", "spring", "guarded", "overdraw", "burden", "ration", "vendor"};
};
