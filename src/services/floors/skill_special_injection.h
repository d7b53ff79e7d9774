#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/floors/floor_topology.h"
#include "services/floors/room_filter.h"

// Gives a floor a room that teaches a skill, as long as the dungeon has one to offer and a place is
// free. Only floors of the first generation strategy get theirs this way.
struct SkillSpecialInjection {
  static SkillSpecialInjection _inject_skill_special_override(
      const ContentDB& content, RngService& rng, const Value& dungeon,
      const std::string& base_context, int64_t floor_index, const FloorTopology& topology,
      const Value& overrides, const RoomFilter& filter);

  Value failure;  // null when nothing went wrong
  Value overrides;
  std::string injected_slot_id;  // "" when there was no room or no place
  // What the floor's document keeps: {attempted, selected_room_id, selected_slot_id,
  // candidate_room_ids, candidate_slot_ids, room_selection}.
  Value snapshot;
  Value stream_record;  // null when nothing was drawn
};
