#pragma once

#include <string_view>

#include "sim/battle/battle.h"

namespace battles {

bool is_battle_effect(std::string_view type);

// Applies one of the effects that a skill, a threshold or a new phase brings beside damage. The
// targets are those of the skill; the effect may choose others.
Failure apply_battle_effect(Battle& battle, Unit& actor, const UnitList& targets,
                            const Value& effect, const Skill& skill);

}  // namespace battles
