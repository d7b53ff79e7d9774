#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Puts a run where a developer wants to look at it. Only debug builds do that, for nothing asks
// whether the run could ever have come there.
struct TrialSetups {
  // Has an event meet the prince on a day of the first chapter.
  static Value setup_diagnostic_event(const ContentDB& content, RngService& rng, Value& run,
                                      const std::string& event_id, int64_t day,
                                      const std::string& location_id);
  // Leaves him one unit of time before his first pursuer.
  static Value setup_diagnostic_day7(Value& run);
};
