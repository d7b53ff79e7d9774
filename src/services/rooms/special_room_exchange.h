#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The scales on which the prince can lay one thing of his for another. Steps through the menu
// change the room's record only; a trade closes the room.
struct SpecialRoomExchange {
  // The rows of the menu as it stands open, without their ids.
  static Value options(const ContentDB& content, const Value& chapter, const Value& record);
  // Whether the prince has enough to lay down for a trade of that mode.
  static bool can_begin(const ContentDB& content, const Value& chapter, const Value& record,
                        const std::string& mode);
  // Takes one of them: {ok, menu_only} or {ok, text}, or {ok: false, error} with both documents
  // spoilt.
  static Value apply(const ContentDB& content, Value& chapter, Value& record, const Value& option);
  static std::string _selected_equipment_names(const ContentDB& content, const Value& chapter,
                                               const Value& instance_ids);
};
