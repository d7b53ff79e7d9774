#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What the prince wears and which skills he takes along, while he is free to think about it.
struct Loadout {
  // Puts on a piece of his equipment: {ok}.
  static Value equip_item(const ContentDB& content, Value& run, const std::string& instance_id);
  // Readies one to three skills that he has learned, the first being the first he thinks of: {ok}.
  static Value set_equipped_skills(Value& run, const Value& skill_ids);
};
