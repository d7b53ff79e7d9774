#pragma once

#include "core/value.h"

// What becomes of a prince who has lost a battle.
struct Rescue {
  // Has somebody carry him to the guild, where he wakes with three quarters of his health. People
  // speak of it that day.
  static void carry_home(Value& chapter);
};
