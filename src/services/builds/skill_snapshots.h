#pragma once

#include <string_view>

#include "core/value.h"

// Turns authored skills into what battles fight with. Authors name some things differently than
// battles do.
struct SkillSnapshots {
  // A skill as a fighter has it who uses it in that place of his order.
  static Value _skill_snapshot(const Value& skill, int64_t priority_index);

  static Value _runtime_target_rule(const Value& rule);
  static Value _runtime_damage_type(const Value& type);
  static Value _runtime_status_effects(const Value& effects);
  static Value _runtime_battle_effects(const Value& effects);

  // A formula in which every use of a stat counts for a percent more with each level.
  static Value _potential_formula(const Value& formula, std::string_view stat, int64_t level);
};
