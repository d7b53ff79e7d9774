#pragma once

#include <string>
#include <string_view>

#include "core/value.h"

// Which rooms a floor draws from, and how likely each kind of room is. The request for a floor goes
// before the dungeon, and what is said for the depths below the boss before what is said for one
// floor.
struct RoomPools {
  // {ok, pool, source}
  static Value _resolve_room_pool(const Value& dungeon, const Value& request, int64_t floor_index);
  // {ok, profile: {profile_id, source, weights}}; without weights, each room's own weight decides.
  static Value _resolve_room_category_weights(const Value& dungeon, const Value& request,
                                              const std::string& exploration_type,
                                              int64_t floor_index, int64_t strength_stage);
  // The kind of a room that neither its override nor a definition names.
  static std::string _default_kind_for_role(std::string_view role);

  // Whether a room belongs to the depth of a floor.
  static bool is_within_depth(const Value& room, int64_t floor_index);

  // The elements as texts, sorted; nothing for what is no array.
  static Value _normalized_id_array(const Value& ids);
  // Each element of both once, sorted.
  static Value _merged_id_arrays(const Value& ids, const Value& more_ids);
};
