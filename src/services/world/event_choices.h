#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What the player does with the events of a location. One that is presented stays until he has
// taken one of its options.
struct EventChoices {
  // Presents a side quest of this location: {ok}.
  static Value start_side_quest(const ContentDB& content, const RngService& rng, Value& run,
                                const std::string& event_id);
  // Pays for an option and tests the prince: {ok}. What comes of it is still open, and so is the
  // battle that it may lead to.
  static Value choose_event_option(const ContentDB& content, RngService& rng, Value& run,
                                   const std::string& option_id);
  // Whether a choice without a battle waits for its outcome.
  static bool is_unresolved(const Value& chapter);
  // What comes of a choice that leads to no battle: {ok}.
  static Value resolve(const ContentDB& content, Value& run);
};
