#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"

// The floor of an expedition as the player has it in mind: the rooms that he has seen, and those
// next to them.
class KnownFloor {
 public:
  static constexpr int64_t kNowhere = 99;

  explicit KnownFloor(const Value& exploration);

  // How many steps it takes from a room to the nearest way home, to a room that he hasn't seen yet,
  // and to the stairs; `kNowhere` if he knows none.
  int64_t to_way_home(const std::string& room_id) const { return steps(room_id, ways_home_); }
  int64_t to_new_room(const std::string& room_id) const { return steps(room_id, new_rooms_); }
  int64_t to_stairs(const std::string& room_id) const { return steps(room_id, stairs_); }

  bool has_new_rooms() const { return !new_rooms_.empty(); }
  // Whether there is anything left to do but to go home, for somebody who would go down or not.
  bool has_more(bool goes_down) const { return has_new_rooms() || (goes_down && !stairs_.empty()); }

 private:
  int64_t steps(const std::string& from, const Value& to) const;

  Value ways_ = Object{};  // each room's neighbours
  Value ways_home_ = Value::array();
  Value new_rooms_ = Value::array();
  Value stairs_ = Value::array();
};
