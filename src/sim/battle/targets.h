#pragma once

#include "sim/battle/battle.h"

namespace battles {

// Those whom an actor can reach first: the row nearest to the front that holds anybody.
UnitList exposed_row(const UnitList& units);
// Those who stand behind that row.
UnitList protected_units(const UnitList& units);
UnitList non_summons(const UnitList& units);

// The enemy whom an actor strikes when nothing says otherwise, or null.
Unit* choose_normal_target(Battle& battle, const Unit& actor);

UnitList choose_targets(Battle& battle, Unit& actor, const Targeting& targeting);

// Whether the targets that a plan names can still be struck. Only the place and the side count, not
// who would be chosen now.
bool targets_still_legal(const Battle& battle, const Unit& actor, const Skill& skill,
                         const Value& target_ids);

}  // namespace battles
