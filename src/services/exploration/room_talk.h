#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// Who speaks in a room, on the receipts of what the prince does there.
struct RoomTalk {
  static void _tag_room_speaker(const ContentDB& content, Value& chapter);
  // What he says to how the room's battle went.
  static void reply_to_battle(const ContentDB& content, Value& chapter, bool victory);
};
