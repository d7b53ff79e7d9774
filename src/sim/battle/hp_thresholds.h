#pragma once

#include "sim/battle/battle.h"

namespace battles {

// Sets off the passives that wait for a unit's health to fall so far.
void check_hp_thresholds(Battle& battle, Unit& unit);

}  // namespace battles
