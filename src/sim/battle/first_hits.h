#pragma once

#include <string>
#include <vector>

#include "sim/battle/battle.h"
#include "sim/battle/bleeding.h"

namespace battles {

// Modifiers that act once: on the first hit against a target, or on the first one of all.

Failure first_direct_flat_bonus(Unit& actor, const Unit& target, const Value& damage_type,
                                int64_t& amount);

// The status effects that come on top of a skill's own for a target that was not hit before.
void add_first_direct_bleeds(const Unit& actor, const Unit& target, Value& effects);
// Uses up the first hit of such an effect; false when it is gone.
bool claim_first_hit(Unit& actor, const Unit& target, const std::string& passive_id);

// What follows when a hit has made its target bleed for the first time.
std::vector<BleedApplication> extra_bleeds(Battle& battle, Unit& actor, const Unit& target,
                                           const BleedApplication& first);

}  // namespace battles
