#pragma once

#include "sim/battle/battle.h"

namespace battles {

// Who is to blame for a loss of health.
struct Blow {
  Value source_id;  // a unit that need not be in the battle
  Value skill_id;
  const char* kind;  // "direct", "bleed", "self_damage" or "damage_share"
};

// What follows a loss of health: death or its prevention, and what awaits a threshold.
void resolve_hp_after_damage(Battle& battle, Unit& target, const Blow& blow, int64_t hp_lost);

// How much a prince who stands behind others is spared of his first serious hit.
int64_t campaign_bypass_reduction(const Battle& battle, const Unit& actor, const Unit& target,
                                  bool out_of_turn, int64_t amount);

}  // namespace battles
