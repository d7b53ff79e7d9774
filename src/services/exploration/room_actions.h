#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What the prince does in a room without fighting there.
struct RoomActions {
  // Answers the room, with what came of it as `effect_feedback` and `player_text_id`.
  static Value choose_room_option(const ContentDB& content, RngService& rng, Value& run,
                                  const std::string& option_id);
  // Searches the room, once on every floor.
  static Value search_current_room(const ContentDB& content, RngService& rng, Value& run);
};
