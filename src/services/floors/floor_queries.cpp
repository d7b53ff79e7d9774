/*
 * Answers questions about a floor's graph from its nodes and edges. Neighbour and guard questions
 * scan the edges themselves, while reachability and distance walk over the object that
 * _build_adjacency makes, which has to be built first. The guard questions rest on each other:
 * exit_guard_ids collects the rooms beside an exit that can_guard accepts, and blocking and
 * replacement are judged from that list.
 */
#include "services/floors/floor_queries.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "core/canonical_json.h"
#include "services/floors/reach.h"
#include "services/floors/room_pools.h"

namespace {

// Walks from a room to all that can be reached.
Reach<Value> reach(const std::string& start_id, const Value& adjacency) {
  return Reach<Value>(start_id, [&](const Value& id) { return adjacency[id.as_text()]; });
}

}  // namespace

Value FloorQueries::_build_adjacency(const Value& nodes, const Value& edges) {
  const Members rooms = nodes.members();
  // Gives a room's position among the nodes, or nodes.size() for an id that is not there, since
  // find_if then ends at rooms.end().
  const auto place_of = [&](const Value& id) {
    const auto is_it = [&](const Member& room) { return room.name() == id.as_text(); };
    return static_cast<size_t>(std::find_if(rooms.begin(), rooms.end(), is_it) - rooms.begin());
  };
  std::vector<std::vector<Value>> neighbours(nodes.size());
  for (const Value& edge : edges) {
    const Value from = edge["from"];
    const Value to = edge["to"];
    const size_t near = place_of(from);
    const size_t far = place_of(to);
    // An edge with an unknown room is skipped before either side is written, as its position would
    // lie beyond the end of neighbours.
    if (near == nodes.size() || far == nodes.size()) continue;
    neighbours[near].push_back(to);
    neighbours[far].push_back(from);
  }
  std::vector<Member> adjacency;
  adjacency.reserve(nodes.size());
  for (const Member& room : rooms) {
    // One entry is pushed per room, so the size so far is the position of the current room;
    // leaving a room out would shift all later lists.
    std::vector<Value>& ids = neighbours[adjacency.size()];
    std::ranges::sort(ids, {}, [](const Value& id) -> const std::string& { return id.as_text(); });
    adjacency.push_back(room.with(Value::array(ids)));
  }
  return Object(adjacency.data(), adjacency.size());
}

Value FloorQueries::_hash_graph(const Value& graph) {
  Value content = graph;
  // With graph_hash left in, a graph would hash differently once its own hash had been stored in
  // it.
  content.erase("ok");
  content.erase("graph_hash");
  return CanonicalJson::sha256(content);
}

bool FloorQueries::_has_edge(const Value& graph, const std::string& one_id,
                             const std::string& other_id) {
  return std::ranges::any_of(graph["edges"], [&](const Value& edge) {
    const std::string& from = edge.text("from");
    const std::string& to = edge.text("to");
    return (from == one_id && to == other_id) || (from == other_id && to == one_id);
  });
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

// Only ordinary battles stand in the way; hidden rooms never do.
bool FloorQueries::can_guard(const Value& room) {
  return room.text("room_kind") == "combat" && !room.flag("hidden_room");
}

Value FloorQueries::exit_guard_ids(const Value& graph, const std::string& exit_node_id) {
  const Value nodes = graph["nodes"];
  Value guards = Value::array();
  for (const Value& edge : graph["edges"]) {
    const bool begins_here = edge.text("from") == exit_node_id;
    // The exit may stand at either end: with exit x, an edge from a to x gives a, and one from x
    // to b gives b.
    if (!begins_here && edge.text("to") != exit_node_id) continue;
    const Value id = edge[begins_here ? "to" : "from"];
    const Value room = nodes[id.as_text()];
    if (can_guard(room)) guards.push(id);
  }
  return RoomPools::_merged_id_arrays(guards, {});
}

bool FloorQueries::exit_guard_blocks(const Value& graph, const std::string& exit_node_id,
                                     const Value& resolved_node_ids) {
  const Value guards = exit_guard_ids(graph, exit_node_id);
  // One unresolved guard is enough to block; an exit without guards is open, as any_of over
  // nothing is false.
  return std::any_of(guards.begin(), guards.end(),
                     [&](const Value& guard) { return !resolved_node_ids.contains(guard); });
}

// Keeps the last guard of an exit from being replaced.
bool FloorQueries::exit_guard_survives_replacement(const Value& graph,
                                                   const std::string& exit_node_id,
                                                   const std::string& node_id) {
  const Value guards = exit_guard_ids(graph, exit_node_id);
  // With guards a and b either may be replaced; with a alone, only rooms other than a. Without
  // guards every replacement passes.
  return guards.size() > 1 || !guards.contains(node_id);
}
