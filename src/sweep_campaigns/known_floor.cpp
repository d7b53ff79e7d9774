#include "sweep_campaigns/known_floor.h"

#include <algorithm>

#include "services/floors/floor_queries.h"
#include "services/rooms/exploration_exit_rules.h"

KnownFloor::KnownFloor(const Value& exploration) {
  const Value graph = exploration["current_floor_graph"];
  const Value seen = exploration["discovered_node_ids"];
  Value rooms = Object{};
  for (const Value& edge : graph["edges"]) {
    if (!seen.contains(edge["from"]) && !seen.contains(edge["to"])) continue;
    for (const Value& id : {edge["from"], edge["to"]}) {
      if (!seen.contains(id) && !rooms.has(id.as_text())) new_rooms_.push(id);
      rooms.set(id.as_text(), true);
    }
  }
  ways_ = FloorQueries::_build_adjacency(rooms, graph["edges"]);
  ways_home_.push(exploration["entry_node_id"]);
  for (const Value& exit : ExplorationExitRules::summaries(exploration)) {
    if (seen.contains(exit["node_id"])) ways_home_.push(exit["node_id"]);
  }
  if (seen.contains(exploration["exit_node_id"])) stairs_.push(exploration["exit_node_id"]);
}

int64_t KnownFloor::steps(const std::string& from, const Value& to) const {
  int64_t fewest = kNowhere;
  for (const Value& id : to) {
    const int64_t count = FloorQueries::_shortest_distance(from, id.as_text(), ways_);
    if (count >= 0) fewest = std::min(fewest, count);
  }
  return fewest;
}
