#pragma once

#include "sim/battle/battle.h"

namespace battles {

// How long a finished skill rests, after the unit's modifiers.
int64_t modified_skill_cooldown(Battle& battle, Unit& unit, const Skill& skill, bool as_reaction);

// Brings every skill of a unit one action nearer, but for the one that it has just used.
void decrement_cooldowns(Battle& battle, Unit& unit, const Skill* just_used);

// Shortens the longest cooldown every few actions, where a modifier does so.
void apply_periodic_cooldown_modifiers(Battle& battle, Unit& unit);

}  // namespace battles
