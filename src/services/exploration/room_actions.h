#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What the prince does in a room without fighting there.
struct RoomActions {
  // The answer of a prince who just goes. He can while `is_stuck`.
  static constexpr char LEAVE[] = "__leave";

  // Answers the room, with what came of it as `effect_feedback` and `player_text_id`.
  static Value choose_room_option(const ContentDB& content, RngService& rng, Value& run,
                                  const std::string& option_id);
  // Whether no answer can be given to whoever talks in the room.
  static bool is_stuck(const ContentDB& content, const Value& run);
  // Lets the prince enter the talk again that has come to a battle which can't begin: {ok}.
  static Value talk_again(const ContentDB& content, Value& run);
  // Searches the room, once on every floor.
  static Value search_current_room(const ContentDB& content, RngService& rng, Value& run);
};
