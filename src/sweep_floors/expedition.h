#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Goes down one dungeon in one run and asks for its floors as the game would, if the prince entered
// every room and won no battle: that leaves the generator the fewest rooms to choose from. Whoever
// may wait for him in the wilderness does.
class Expedition {
 public:
  Expedition(const ContentDB& content, const Value& dungeon, const std::string& run_seed);

  // Where the dungeon ends. The endless ones are followed until enemies and rooms change no more.
  static int64_t last_floor(const Value& dungeon);

  // What the generator answers for the next floor down.
  Value next_floor();

 private:
  Value request() const;
  // Notes what a floor has used up.
  void enter_every_room(const Value& graph);

  const ContentDB& content_;
  const Value dungeon_;
  const bool is_dungeon_;
  RngService rng_;
  Value exploration_;  // as far as the schedule of extra rooms reads it
  int64_t elites_ = 0;
  int64_t recoveries_ = 0;
  int64_t skill_rooms_ = 0;
  Value used_room_ids_ = Value::array();
  Value learned_skill_ids_ = Value::array();
};
