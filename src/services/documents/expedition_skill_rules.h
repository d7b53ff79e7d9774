#pragma once

#include <array>
#include <string>
#include <string_view>

#include "core/value.h"

// Skills that an expedition can find and use once. None are granted at present; those in saved
// expeditions stay valid.
struct ExpeditionSkillRules {
  static constexpr std::string_view STILLNESS = "skill_ch1_expedition_stillness";
  static constexpr std::string_view REBIRTH = "skill_ch1_expedition_rebirth";
  static constexpr std::array<std::string_view, 2> SKILL_IDS = {STILLNESS, REBIRTH};
  static constexpr std::array<int64_t, 2> GRANT_FLOORS = {1, 3};

  static Value empty();
  // {ok, changed}: gives an expedition its record of skills, if it has none.
  static Value initialize(Value& exploration);
  // Readies a skill for the next battle; refused, as no skill can be readied.
  static Value prepare(const Value& exploration, const std::string& skill_id);
  // The skill that is ready for the next battle; "" for none.
  static std::string prepared_id(const Value& exploration);
  // The request for a battle, with the skill that is ready for it.
  static Value decorate_request(const Value& exploration, const Value& request);
  // {ok, changed, skill_id}: the skill that a battle has used. None is ready, so none is used up.
  static Value consume(const Value& exploration, const std::string& battle_id);
  // Appends what is wrong with an expedition's skills.
  static void validate(const Value& exploration, Value& errors);
};
