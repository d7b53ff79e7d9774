#pragma once

#include "core/value.h"

// The clock of the days. A day is over once its time is spent.
class DayTimeService {
 public:
  // {ok, chapter1}, or {ok: false, code, error}
  static Value spend_time(const Value& chapter, int64_t amount);

  // Whether the player may not end the day now.
  static bool _has_day_change_blocker(const Value& chapter);
  // Whether something must be settled before a day that is over can end.
  static bool _has_resolution_blocker(const Value& chapter);
};
