#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// The room that some floors hide. What it holds was settled when the floor was made, by
// `HiddenRoomPlan`.
struct HiddenRooms {
  // Opens the hidden room when the prince has searched next to it; tells whether it did.
  static bool reveal(Value& exploration);
  // Takes what the room holds, once: {ok, chapter1, exploration, feedback, player_text}, or
  // {ok: false, error}.
  static Value claim(const ContentDB& content, const Value& chapter, const Value& exploration);
};
