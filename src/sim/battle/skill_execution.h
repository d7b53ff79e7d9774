#pragma once

#include "sim/battle/battle.h"

namespace battles {

// Carries out a skill against its targets: all hits, then its other effects, then its cooldown.
Failure execute_skill(Battle& battle, Unit& actor, const Skill& skill, const UnitList& targets,
                      bool as_reaction, bool& cooldown_set);

}  // namespace battles
