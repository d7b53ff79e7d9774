#pragma once

#include "core/value.h"

// The clock of the days. A day is over once its time is spent, and ends when nothing holds the
// player up any more. The last day of a chapter stays: its pursuer comes in the evening.
//
// A failure is {ok: false, code, error}.
struct DayTimeService {
  // {ok, chapter1}
  static Value spend_time(const Value& chapter, int64_t amount);

  // Ends the day, with time left or after the last of it: {ok, chapter1,
  // entered_pursuer_preparation, milestone_day}, the latter only on the last days of the later
  // chapters. `ChapterProgress` tells the rest of the run.
  static Value request_next_day(const Value& chapter);
  static Value finalize_pending_day(const Value& chapter);
  // Takes what is left of the day, which then ends as soon as it can: {ok, chapter1}.
  static Value force_end_day_after_event(const Value& chapter);
  // The morning of a day, after a night's sleep.
  static Value reset_and_recover_for_day(const Value& chapter, int64_t day);

  // Whether the player may not end the day now.
  static bool _has_day_change_blocker(const Value& chapter);
  // Whether something must be settled before a day that is over can end.
  static bool _has_resolution_blocker(const Value& chapter);
};
