#pragma once

#include <array>
#include <string>
#include <string_view>
#include <vector>

#include "core/value.h"

// The form of what an artifact gives to a build and of how it can be had.
struct ArtifactSchema {
  // What an artifact is good for, in the order in which filters list it.
  static constexpr std::array<std::string_view, 15> TAGS = {
      "physical", "magic", "bleed",  "counter", "summon", "healing", "lifesteal", "damage_share",
      "cooldown", "crit",  "low_hp", "solo",    "party",  "kill",    "survival"};
  // Integer modifiers beside the canonical stats.
  static constexpr std::array<std::string_view, 2> EXTRA_STATS = {"max_hp_bonus_bp",
                                                                  "all_stats_bonus_bp"};

  // A message for each broken rule; none for a sound definition. Contents are only looked at where
  // the structure is sound.
  static std::vector<std::string> validate(const Value& definition);
};
