#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The levels that the prince reaches outside of expeditions. What he learns there is only counted;
// it becomes levels once nothing else is going on. Until he has chosen his upgrades they stand in
// the chapter's `world_level_up`.
struct WorldGrowth {
  static bool _world_growth_ready(const Value& chapter);
  // Gives him the levels that are due, and the first upgrades to choose from: {ok}.
  static Value raise(const ContentDB& content, RngService& rng, Value& run);
  // Takes an upgrade, and draws the next ones if there are more levels: {ok}.
  static Value choose_world_level_up(const ContentDB& content, RngService& rng, Value& run,
                                     const std::string& upgrade_id);
};
