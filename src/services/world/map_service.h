#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The map of the chapter that the player is in: its locations, and the roads between them, which
// cost time.
struct MapService {
  // What going there would take: {ok, path, time_cost, source_map_id, target_map_id,
  // time_available, time_shortfall, adjacent, enabled, disabled_reason}, or {ok: false, code,
  // error} where no road leads there.
  static Value preview_move(const ContentDB& content, const Value& chapter,
                            const std::string& target_map_id);
  // The same for each road from here.
  static Value list_destinations(const ContentDB& content, const Value& chapter);
  // The chapter once the prince is at another place, by the shortest way; null where the evening
  // would come first.
  static Value after_travel(const ContentDB& content, const Value& chapter,
                            const std::string& target_map_id);
  // {nodes, edges} to draw, by id: a node is {map_id, current, adjacent, enabled, time_cost,
  // disabled_reason}, an edge {edge_id, from, to, time_cost}.
  static Value graph_model(const ContentDB& content, const Value& chapter);
};
