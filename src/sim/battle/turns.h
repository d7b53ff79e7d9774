#pragma once

#include "sim/battle/battle.h"

namespace battles {

// Runs a battle from its first plans to its end.
void run_battle(Battle& battle);

}  // namespace battles
