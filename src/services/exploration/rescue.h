#pragma once

#include "core/value.h"

// What becomes of a prince who has lost a battle.
struct Rescue {
  // Has somebody carry him to the guild, where he wakes with three quarters of his health.
  static void carry_home(Value& chapter);
};
