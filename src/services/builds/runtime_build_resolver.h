#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "core/value.h"

// What equipment, artifacts and upgrades make of the prince.
class RuntimeBuildResolver {
 public:
  // Every stat of a resolved prince.
  static constexpr std::array<std::string_view, 23> CANONICAL_STATS = {"max_hp",
                                                                       "hp",
                                                                       "attack",
                                                                       "defense",
                                                                       "agility",
                                                                       "might",
                                                                       "dexterity",
                                                                       "constitution",
                                                                       "willpower",
                                                                       "weapon_attack",
                                                                       "critical_rate_bp",
                                                                       "critical_damage_bp",
                                                                       "status_resistance_bp",
                                                                       "extra_speed_bp",
                                                                       "damage_bonus_bp",
                                                                       "physical_damage_bonus_bp",
                                                                       "magic_damage_bonus_bp",
                                                                       "bleed_damage_bonus_bp",
                                                                       "healing_bonus_bp",
                                                                       "summon_health_bonus_bp",
                                                                       "summon_damage_bonus_bp",
                                                                       "defense_ignore",
                                                                       "normal_attack_bonus"};

  // A combat modifier as a source of that level gives it: what its definition lists by level
  // becomes the one value for this level.
  static Value _runtime_modifier(const Value& modifier, int64_t level);
};
