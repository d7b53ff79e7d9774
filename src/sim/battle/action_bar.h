#pragma once

#include "sim/battle/battle.h"

namespace battles {

// A full action bar: its unit is ready to act.
constexpr int64_t kActionThreshold = 10000;
// By more than this, in basis points, nothing makes a unit faster.
constexpr int64_t kMaxExtraSpeed = 6000;

int64_t initial_action_bar(const Battle& battle, const Unit& unit);

// The speed of whoever is that agile. Growth is a hundredth more for each level.
Exact usual_speed(int64_t agility, int64_t growth);
// The speed that a unit has by its build or its kind.
Exact base_speed(const Battle& battle, const Unit& unit);
// How fast a unit's bar fills; 0 only when working it out has failed.
int64_t speed_value(Battle& battle, const Unit& unit);
// How long it takes until the unit is ready.
int64_t ticks_until_ready(const Unit& unit, int64_t speed);

// Lets time pass until somebody is ready, and puts those who are into the order in which they act.
// Nobody when no bar moves.
UnitList next_ready_batch(Battle& battle);

}  // namespace battles
