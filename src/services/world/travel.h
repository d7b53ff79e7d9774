#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The prince's way from one location to the next, and what he finds there.
struct Travel {
  // Sets out, if the road is still as the player has seen it: {ok}. He has arrived then, but what
  // awaits him there is still open.
  static Value confirm_move(const ContentDB& content, Value& run, const std::string& target_map_id,
                            const std::string& expected_source_map_id, int64_t expected_time_cost);
  // Settles that: {ok, arrival_status} when an event meets him, or else {ok, open_location_panel}.
  static Value arrive(const ContentDB& content, RngService& rng, Value& run);

  // Shows what there is to do at the location, or the map again: {ok}.
  static Value open_location_panel(Value& run);
  static Value close_location_panel(Value& run);
};
