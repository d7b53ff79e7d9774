#pragma once

#include <initializer_list>

#include "sim/battle/battle.h"

namespace battles {

// Lets one unit of a side answer what has just happened to one of them. `other` is who did it, if
// he is in the battle; the context is told to those who watch.
void trigger_reaction(Battle& battle, const char* trigger, Unit& struck, Unit* other,
                      std::initializer_list<Member> context);

}  // namespace battles
