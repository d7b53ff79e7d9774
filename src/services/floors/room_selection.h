#pragma once

#include <string>
#include <vector>

#include "core/value.h"
#include "services/content/content_db.h"
#include "services/floors/floor_stream.h"
#include "services/floors/room_filter.h"

// One of those that a draw picks from.
struct SelectionCandidate {
  std::string id;
  int64_t weight;
  Value entry;  // as the content has it
  Value definition = {};
};

// Draws from the pools of the content. Every pick leaves a snapshot in the floor's document: the
// candidates ordered by id, the chosen one, and the stream before and after. Picks without a draw
// leave the same snapshot.
struct RoomSelection {
  using Candidates = std::vector<SelectionCandidate>;

  static inline const Value NOTHING = "";  // the id of a pick among nothing
  // The snapshot of a room that nothing was drawn for.
  static inline const Value NO_PICK = Object{
      {"candidate_ids", Value::array()}, {"candidates", Value::array()},   {"selected_index", -1},
      {"selected_id", NOTHING},          {"selected_candidate", Object{}}, {"stream_name", ""},
      {"stable_context_id", ""},         {"rng_before", Object{}},         {"rng_after", Object{}}};

  struct Pick {
    Value failure = {};  // null when there is a pick
    Value selected_id = NOTHING;
    Value definition = {};  // of a room
    Value snapshot = {};
  };

  // Draws a room from a pool. With a category profile the kind of room is drawn first, unless one
  // is required.
  static Pick _select_room(const ContentDB& content, const Value& pool, const RoomFilter& filter,
                           const Value& excluded_kinds, FloorStream& stream,
                           const std::string& required_kind = "",
                           const Value& category_profile = {});
  // Draws an encounter or a reward among those that fit the enemies' strength. An empty pool gives
  // an empty pick.
  static Pick _select_optional_pool(const Value& pool, const char* id_field, FloorStream& stream,
                                    int64_t strength_stage);

  static Value _selection_snapshot(const Candidates& candidates, int64_t selected_index,
                                   FloorStream& stream, const Value& before);
  // The pick of an id that was settled beforehand, or of nothing.
  static Value _fixed_selection(const Value& selected_id, FloorStream& stream);
};
