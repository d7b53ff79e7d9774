#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What a won battle in a room brings: experience, and after the levels that come of it the room's
// loot. A boss leaves the prince something to choose, too.
struct VictoryRewards {
  // Gives the experience. The rest follows at once, unless there are levels to choose for first.
  static Value grant(const ContentDB& content, RngService& rng, Value& run);
  // Gives the rest.
  static Value finish(const ContentDB& content, RngService& rng, Value& run);
  // {ok, choice}: three passives of the dungeon, of which a beaten boss leaves one.
  static Value _generate_endpoint_choice(const ContentDB& content, RngService& rng,
                                         const Value& exploration);
};
