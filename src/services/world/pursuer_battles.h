#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// The battles that end the chapters, on the days 7, 14 and 21. `WorldBattles::pending` names the
// one that the run waits for.
struct PursuerBattles {
  // Has the prince stand his pursuer: {ok}.
  static Value start(Value& run, int64_t day);
  // How the battle of a day has ended: {ok, won}. A victory counts in a profile only.
  static Value outcome(const Value& run, int64_t day, bool in_profile);
  // Ends the run with that battle: {ok}.
  static Value end_run(const ContentDB& content, Value& run, int64_t day, bool in_profile);
  // Ends a run whose campaign is complete: {ok}.
  static Value end_completed_campaign(const ContentDB& content, Value& run);
};
