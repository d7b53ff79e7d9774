#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// How the menus of special rooms read.
struct SpecialRoomRows {
  // How much gold lies in the camp, by the times that he reaches for it.
  static constexpr int64_t CAMP_GOLD[] = {8, 16, 30};

  // The rows of the menu of a room's record, the last of which leaves the room.
  static Value of(const ContentDB& content, const Value& chapter, const Value& record);
  // What the prince sees there.
  static std::string scene(const ContentDB& content, const Value& exploration, const Value& record);
};
