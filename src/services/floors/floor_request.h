#pragma once

#include <string>
#include <string_view>

#include "core/text_format.h"
#include "core/value.h"

// What asks for one floor, read once from its document.
struct FloorRequest {
  // {ok}, or the first thing that is wrong with a request.
  static Value check(const Value& document);

  explicit FloorRequest(const Value& document);

  // Names everything of the floor, as in "node/exploration/run-a1/0003/floor-0002/main-01".
  std::string id(std::string_view kind, std::string_view slot_id) const {
    return TextFormat::concat({kind, floor_path_, slot_id});
  }
  // Begins the context of every random stream that decides about this floor.
  std::string base_context() const;

  Value document;
  std::string exploration_id;
  std::string exploration_type;
  std::string dungeon_id;
  int64_t floor_index;
  int64_t strength_stage;
  int64_t preboss_elite_count;
  int64_t generation_strategy_version;
  int64_t minimum_combat_rooms;
  int64_t minimum_recovery_rooms;
  int64_t skill_special_room_count;
  bool is_wilderness;
  // Sorted ids.
  Value excluded_room_ids;
  Value excluded_once_per_exploration_room_ids;
  Value learned_skill_ids;
  Value all_excluded_room_ids;

 private:
  std::string floor_path_;
};
