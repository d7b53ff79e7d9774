#pragma once

#include <array>
#include <string_view>

#include "core/value.h"

namespace battles {

// A unit's numbers. Those that the battle itself asks for stand ready; the rules of the content can
// ask for any that the unit's document holds.
struct Stats {
  // What every unit must have, in the order in which it is checked.
  static constexpr std::array<std::string_view, 23> kCanonical = {
      "max_hp",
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
      "normal_attack_bonus",
  };

  // In basis points, of whoever has nothing that changes it.
  static constexpr int64_t kUsualCriticalDamage = 15000;

  Stats() = default;
  explicit Stats(Value document);

  // The stat of that name as it stands now; nothing when the unit has none.
  Value find(std::string_view name) const;
  Value write() const;

  Value document;  // as the battle began
  int64_t max_hp = 0;
  int64_t hp = 0;
  int64_t damage_bonus_bp = 0;
  int64_t extra_speed_bp = 0;
  // No battle changes what follows.
  int64_t attack = 0;
  int64_t defense = 0;
  int64_t agility = 0;
  int64_t critical_rate_bp = 0;
  int64_t critical_damage_bp = 0;
  int64_t defense_ignore = 0;
  int64_t physical_damage_bonus_bp = 0;
  int64_t magic_damage_bonus_bp = 0;
  int64_t status_resistance_bp = 0;
  int64_t healing_bonus_bp = 0;
  int64_t defender_damage_reduction_bp = 0;
  int64_t fixed_direct_damage_reduction = 0;
};

}  // namespace battles
