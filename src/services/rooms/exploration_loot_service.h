#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What an expedition finds, and what the prince does with it. Loot is his only once he has brought
// it home; until then it is pending.
//
// A failure is {ok: false, error}.
class ExplorationLootService {
 public:
  // Puts on a piece that the prince owns or that the expedition has found: {ok, chapter1, profile}.
  // In the world the expedition is an empty object.
  static Value equip_instance(const ContentDB& content, const Value& chapter,
                              const Value& exploration, const std::string& instance_id);
};
