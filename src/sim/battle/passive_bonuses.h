#pragma once

#include <string_view>

#include "sim/battle/battle.h"

namespace battles {

// What passives add to a unit's numbers, worked out anew whenever it counts.

int64_t dynamic_damage_bonus_bp(Battle& battle, const Unit& unit);
int64_t dynamic_speed_bonus_bp(Battle& battle, const Unit& unit);
int64_t dynamic_defense_bonus(Battle& battle, const Unit& unit);

// What a build adds to one skill; the scope says to which of its effects.
int64_t skill_effect_bonus(Battle& battle, const Unit& unit, const Value& skill_id,
                           std::string_view scope);

enum class DamageKind { kDirect, kBleed };
int64_t conditional_damage_bonus_bp(Battle& battle, const Unit& actor, const Unit& target,
                                    const Skill& skill, DamageKind kind);
int64_t conditional_stats_damage_bonus_bp(Battle& battle, const Unit& unit);

struct DefenseSkillBonus {
  int64_t reduction_bp = 0;
  int64_t counter_damage_bp = 0;
};
DefenseSkillBonus defense_skill_modifier(Battle& battle, const Unit& unit);

int64_t passive_status_resistance_bonus(Battle& battle, const Unit& unit);
bool status_immune(const Unit& unit, Status status);

}  // namespace battles
