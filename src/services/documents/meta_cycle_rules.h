#pragma once

#include <array>
#include <string_view>

#include "core/value.h"

// What a profile grows in between runs, and the rights that it has earned for them.
struct MetaCycleRules {
  // The first of these can grow without end, the advanced ones can not.
  static constexpr std::array<std::string_view, 12> DIRECTIONS = {"might",
                                                                  "dexterity",
                                                                  "constitution",
                                                                  "willpower",
                                                                  "time",
                                                                  "starting_candidates",
                                                                  "critical_rate",
                                                                  "critical_damage",
                                                                  "constitution_potential",
                                                                  "might_potential",
                                                                  "willpower_potential",
                                                                  "dexterity_potential"};
  static constexpr std::array<std::string_view, 6> ADVANCED_DIRECTIONS = {
      "critical_rate",   "critical_damage",     "constitution_potential",
      "might_potential", "willpower_potential", "dexterity_potential"};
  static constexpr int64_t ADVANCED_MAX_LEVEL = 20;

  // {location, choice, fingerprint} of a run's open level-up; empty when there is none.
  static Value upgrade_context(const Value& run);
  // The run with the profile's rights applied.
  static Value apply_entitlement(const Value& run, const Value& meta);
  static void apply_entitlement_owned(Value& run, const Value& meta);
};
