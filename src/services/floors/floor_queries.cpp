#include "services/floors/floor_queries.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/canonical_json.h"
#include "services/floors/room_pools.h"

namespace {

struct Reached {
  std::string_view id;
  int64_t distance;
};

// How far every room that can be reached is from a start, nearest first.
std::vector<Reached> distances(const std::string& start_id, const Value& adjacency) {
  std::vector<Reached> reached = {{start_id, 0}};
  for (size_t i = 0; i < reached.size(); ++i) {
    const Value* const neighbours = adjacency.find(reached[i].id);
    if (!neighbours) continue;
    const int64_t distance = reached[i].distance + 1;
    for (const Value& neighbour : *neighbours) {
      if (std::ranges::count(reached, neighbour.as_text(), &Reached::id) > 0) continue;
      reached.push_back({neighbour.as_text(), distance});
    }
  }
  return reached;
}

}  // namespace

Value FloorQueries::_build_adjacency(const Value& nodes, const Value& edges) {
  // Both ends of every edge, as pairs of a room and its neighbour.
  std::vector<std::pair<const Value*, const Value*>> ends;
  ends.reserve(2 * edges.size());
  for (const Value& edge : edges) {
    const Value* const from = edge.find("from");
    const Value* const to = edge.find("to");
    if (!from || !to || !nodes.has(from->as_text()) || !nodes.has(to->as_text())) continue;
    ends.emplace_back(from, to);
    ends.emplace_back(to, from);
  }
  std::ranges::sort(ends, [](const auto& one, const auto& other) {
    const int order = one.first->as_text().compare(other.first->as_text());
    return order != 0 ? order < 0 : one.second->as_text() < other.second->as_text();
  });
  std::vector<std::string> ids = nodes.names();
  std::ranges::sort(ids);
  Value adjacency = Object{};
  adjacency.reserve(ids.size());
  auto end = ends.begin();
  for (const std::string& id : ids) {
    Value neighbours = Value::array();
    for (; end != ends.end() && end->first->as_text() == id; ++end) neighbours.push(*end->second);
    adjacency.set(id, std::move(neighbours));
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
  Value ids = Object{};
  for (const auto& [id, distance] : distances(start_id, adjacency)) ids.set(id, true);
  return ids;
}

int64_t FloorQueries::_shortest_distance(const std::string& start_id, const std::string& target_id,
                                         const Value& adjacency) {
  for (const auto& [id, distance] : distances(start_id, adjacency)) {
    if (id == target_id) return distance;
  }
  return -1;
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
