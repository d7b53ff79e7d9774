#include "services/floors/floor_queries.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/canonical_json.h"
#include "services/floors/reach.h"
#include "services/floors/room_pools.h"

namespace {

Reach<Value> reach(const std::string& start_id, const Value& adjacency) {
  return Reach<Value>(start_id, [&](const Value& id) { return adjacency[id.as_text()]; });
}

}  // namespace

Value FloorQueries::_build_adjacency(const Value& nodes, const Value& edges) {
  // Both ends of every edge, as pairs of a room and its neighbour.
  std::vector<std::pair<std::string_view, Value>> ends;
  ends.reserve(2 * edges.size());
  for (const Value& edge : edges) {
    const std::string& from = edge.text("from");
    const std::string& to = edge.text("to");
    if (!nodes.has(from) || !nodes.has(to)) continue;
    ends.emplace_back(from, edge["to"]);
    ends.emplace_back(to, edge["from"]);
  }
  Value adjacency = Object{};
  adjacency.reserve(nodes.size());
  std::vector<Value> neighbours;
  for (const auto& [id, node] : nodes.members()) {
    neighbours.clear();
    for (const auto& [room, neighbour] : ends) {
      if (room == id) neighbours.push_back(neighbour);
    }
    std::ranges::sort(neighbours, {}, [](const Value& neighbour) -> const std::string& {
      return neighbour.as_text();
    });
    adjacency.set(id, Value::array(neighbours));
  }
  return adjacency;
}

Value FloorQueries::_hash_graph(const Value& graph) {
  Value content = graph;
  content.erase("ok");
  content.erase("graph_hash");
  return CanonicalJson::sha256(content);
}

Value FloorQueries::_reachable_ids(const std::string& start_id, const Value& adjacency) {
  const Reach<Value> reached = reach(start_id, adjacency);
  Value ids = Object{};
  for (const Value& id : reached.places()) ids.set(id.as_text(), true);
  return ids;
}

int64_t FloorQueries::_shortest_distance(const std::string& start_id, const std::string& target_id,
                                         const Value& adjacency) {
  return reach(start_id, adjacency).distance_to(target_id);
}

Value FloorQueries::exit_guard_ids(const Value& graph, const std::string& exit_node_id) {
  const Value nodes = graph["nodes"];
  Value guards = Value::array();
  for (const Value& edge : graph["edges"]) {
    const bool begins_here = edge.text("from") == exit_node_id;
    if (!begins_here && edge.text("to") != exit_node_id) continue;
    const Value id = edge[begins_here ? "to" : "from"];
    const Value room = nodes[id.as_text()];
    if (room.text("room_kind") == "combat" && !room.flag("hidden_room")) guards.push(id);
  }
  return RoomPools::_merged_id_arrays(guards, {});
}

bool FloorQueries::exit_guard_blocks(const Value& graph, const std::string& exit_node_id,
                                     const Value& resolved_node_ids) {
  const Value guards = exit_guard_ids(graph, exit_node_id);
  return std::any_of(guards.begin(), guards.end(),
                     [&](const Value& guard) { return !resolved_node_ids.contains(guard); });
}

bool FloorQueries::exit_guard_survives_replacement(const Value& graph,
                                                   const std::string& exit_node_id,
                                                   const std::string& node_id) {
  const Value guards = exit_guard_ids(graph, exit_node_id);
  return guards.size() > 1 || !guards.contains(node_id);
}
