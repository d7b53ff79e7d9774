#pragma once

#include <optional>
#include <string_view>

#include "core/value.h"
#include "sim/battle/target_rule.h"

namespace battles {

// What a unit can do at its turn, or in answer to others.
struct Skill {
  static constexpr std::string_view kNormalAttack = "normal_attack";

  Skill() = default;
  Skill(const Value& id, const Value& document);

  // The attack that every unit knows beside its skills, from what its document says of it.
  static Skill normal_attack(const Value& document);
  // A hit that answers another one, from the stance that it struck.
  static Skill counter(const Value& stance);
  // Stands for what is no skill but brings effects like one, as a passive does.
  static Skill named(const Value& id);

  bool deals_direct_damage() const;
  bool has_effect(std::string_view type) const;
  bool summons() const { return type == "summon" || has_effect("summon"); }
  // Whether it may be used with nobody to aim at.
  bool allows_no_target() const;
  // Whether it struck out of turn, as a reaction or a counter.
  bool out_of_turn() const;

  Value document;  // the views below look into it
  Value id = "";
  bool is_normal_attack = false;
  std::string_view type;
  Targeting targeting;
  Value trigger_rule;
  int64_t cooldown_actions = 0;
  int64_t phase_minimum = 0;
  std::optional<int64_t> max_uses_per_battle;
  int64_t summon_limit = 0;

  bool reaction = false;
  int64_t reaction_priority = 0;
  std::string_view reaction_trigger;

  Value damage_formula;
  Value damage_type;
  bool can_crit = false;
  int64_t defense_ignore = 0;
  int64_t modifier_damage_bonus_bp = 0;
  Value status_effects;
  Value battle_effects;
};

}  // namespace battles
