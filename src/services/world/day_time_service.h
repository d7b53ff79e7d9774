#pragma once

#include "core/value.h"

// The clock of the days.
class DayTimeService {
 public:
  // Whether the player may not end the day now.
  static bool _has_day_change_blocker(const Value& chapter);
  // Whether something must be settled before a day that is over can end.
  static bool _has_resolution_blocker(const Value& chapter);
};
