#pragma once

#include <string>

#include "core/value.h"

// Which rooms may not be generated any more: those that the run or the expedition has used up, and
// rooms that teach a skill when there were enough of them or when the prince knows it.
struct RoomFilter {
  // In one expedition, over all its floors.
  static constexpr int64_t MAX_SKILL_SPECIAL_ROOMS = 2;

  bool _room_is_filtered(const Value& room_id, const Value& definition) const;

  // The skill that a room teaches, or "".
  static std::string _primary_granted_skill_id(const Value& definition);
  // The first skill that an effect anywhere in a value grants, or "".
  static std::string _find_granted_skill_id(const Value& value);

  Value excluded_room_ids = Value::array();
  Value settled_room_ids = Value::array();  // those that have their place on the floor already
  Value learned_skill_ids = Value::array();
  int64_t skill_special_count = 0;  // in this expedition so far
};
