#pragma once

#include "core/value.h"

// How a cleared campaign ends, and what that opens to the profile: the first cycles end with the
// time sand, the later ones with a final battle.
struct CycleEndings {
  // Gives a run whose campaign is complete its ending, or the way to the final battle.
  static void attach_ending(Value& run);
  // The ending of a run that turns back time.
  static Value time_sand(const Value& run);
  // Whether a run that has ended has cleared its cycle.
  static bool cleared(const Value& run);
  // Opens the next cycle to the profile that has cleared one: {ok, advanced, duplicate}.
  static Value queue_clear(Value& cycle, const Value& run);
};
