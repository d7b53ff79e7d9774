#pragma once

#include <array>
#include <string_view>

#include "core/value.h"

// Skills that an expedition can find and use once. None are granted at present; those in saved
// expeditions stay valid.
class ExpeditionSkillRules {
 public:
  static constexpr std::string_view STILLNESS = "skill_ch1_expedition_stillness";
  static constexpr std::string_view REBIRTH = "skill_ch1_expedition_rebirth";
  static constexpr std::array<std::string_view, 2> SKILL_IDS = {STILLNESS, REBIRTH};
  static constexpr std::array<int64_t, 2> GRANT_FLOORS = {1, 3};

  static Value empty();
  // Appends what is wrong with an expedition's skills.
  static void validate(const Value& exploration, Value& errors);
};
