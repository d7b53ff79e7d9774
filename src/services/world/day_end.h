#pragma once

#include "core/value.h"

// The end of a day, for the whole run. What the clock does to the chapter, `DayTimeService` says.
struct DayEnd {
  // Whether a day that is over waits for nothing but its end.
  static bool is_due(const Value& run);
  // Ends the day whose time is spent: {ok}.
  static Value finalize(Value& run);
  // Ends the day because the player has had enough of it: {ok}.
  static Value next_day(Value& run);
};
