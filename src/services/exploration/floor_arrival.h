#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// How an expedition comes to a new floor: the floor is made, furnished with all that stands on it,
// and the prince stands at its entry.
struct FloorArrival {
  // Whether an expedition has no floor yet.
  static bool is_due(const Value& exploration);
  // Makes the floor that is due: {ok, floor_generated}. Where there is one already, it does
  // nothing.
  static Value arrive(const ContentDB& content, RngService& rng, Value& run);

  // {ok} when it can be made. Whoever leads the prince to a new floor asks first, while he can
  // still turn back.
  static Value can_arrive(const ContentDB& content, const RngService& rng, const Value& run);

  // What asks the generator for the floor.
  static Value _request(const Value& run, const Value& exploration, const Value& dungeon);
  // The rules for an expedition's floors; empty where the content has none.
  static Value dungeon_of(const ContentDB& content, const Value& exploration);
  static int64_t _count_graph_room_kinds(const Value& graph, const Value& kinds);
};
