#pragma once

#include <vector>

#include "sim/battle/battle.h"

namespace battles {

constexpr int64_t kMaxDamageReduction = 8000;

// What a unit's stances take from one hit, and those that strike back.
struct Defense {
  int64_t reduction_bp = 0;
  int64_t fixed_reduction = 0;
  std::vector<Value> counters = {};
};

// Whether a stance answers hits of that damage type.
bool stance_covers(const Value& stance, const Value& damage_type);
// Whether a passive still takes its flat amount from a hit.
bool has_flat_reduction(const Unit& unit, const Passive& passive);

Defense consume_defenses(Battle& battle, Unit& target, const Value& damage_type);
// Ends the stances that last until their owner's next action.
void expire_action_start_effects(Battle& battle, Unit& unit);

int64_t shield_total(Battle& battle, const Unit& unit);
// Takes damage from the shields, the oldest first; the amount that they took.
int64_t absorb_with_shields(Battle& battle, Unit& target, int64_t amount);
void add_shield(Battle& battle, Unit& target, const Value& source_id, int64_t amount);

void heal(Battle& battle, const Unit& source, Unit& target, int64_t base, const Value& skill_id);

}  // namespace battles
