#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The prince's steps from room to room. Every way leads in both directions, and costs stamina.
struct Movement {
  // What the player may know of a room before he goes there, and whether he can: {ok, enabled,
  // adjacent, source_room_instance_id, target_room_instance_id, room_kind, danger, reward_category,
  // discovered, disabled_reason, document}.
  static Value preview_move(const Value& run, const std::string& target_id);
  // Whether he has no strength left for another step.
  static bool is_too_tired(const Value& exploration);
  // Goes there and enters the room. The source is where the player believes the prince to be.
  static Value move_to(const ContentDB& content, RngService& rng, Value& run,
                       const std::string& target_id, const std::string& source_id);
};
