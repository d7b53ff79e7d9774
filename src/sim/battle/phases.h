#pragma once

#include "sim/battle/battle.h"

namespace battles {

// Moves bosses whose health has fallen far enough into their next phase.
void check_phase_transitions(Battle& battle);

}  // namespace battles
