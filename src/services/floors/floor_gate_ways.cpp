// What the gate asks of the ways between the rooms.
#include <algorithm>

#include "services/floors/floor_gate.h"
#include "services/floors/floor_queries.h"
#include "services/floors/floor_rules.h"
#include "services/floors/reach.h"
#include "services/floors/room_pools.h"
#include "services/rooms/exploration_exit_rules.h"
#include "sim/rng/rng_service.h"

// Finds out which rooms hang together, and whether they may.
void FloorGate::check_edges() {
  // Besides reporting faults, this fills the neighbours of each room, which check_exit_points and
  // check_ways read, so it has to run before them. The lists hold pointers into rooms_, which must
  // not grow or be reordered afterwards.
  std::vector<std::string_view> edge_ids_seen;
  edge_ids_seen.reserve(edges_.size());
  for (size_t i = 0; i < edges_.size(); ++i) {
    const Value& edge = edges_.begin()[i];
    const auto report = [&](const char* field, const char* message) {
      // The path names the edge by its place in the list: for the first edge and ".edge_id" it is
      // "graph.edges[0].edge_id", and with an empty field just "graph.edges[0]".
      fault("graph.edges[" + std::to_string(i) + "]" + field, message);
    };
    if (!edge.is_object()) {
      report("", "edge must be an object");
      continue;
    }
    const std::string& edge_id = edge.text("edge_id");
    // A bad ID does not end the look at this edge. Its endpoints are still examined and, if they
    // are sound, still linked.
    if (!RngService::is_valid_context_id(edge_id) ||
        std::ranges::count(edge_ids_seen, edge_id) > 0) {
      report(".edge_id", "edge ID is invalid or duplicated");
    }
    edge_ids_seen.push_back(edge_id);
    Room* const from = find_room(edge.text("from"));
    Room* const to = find_room(edge.text("to"));
    // Both endpoints are tested for null here, before the next branch follows one of them. An edge
    // refused here links nothing, so its rooms may be reported as isolated later.
    if (from == to || !from || !to) {
      report("", "edge endpoints must be distinct existing nodes");
    } else if (std::ranges::count(from->neighbours, to) > 0) {
      report("", "duplicate undirected edge");
    } else {
      from->neighbours.push_back(to);
      to->neighbours.push_back(from);
    }
  }
  for (Room& room : rooms_) {
    // Sorting pointers gives id order only because the rooms lie in one vector that is itself in
    // id order.
    std::ranges::sort(room.neighbours);  // by id, like the rooms themselves
    if (room.neighbours.empty()) adjacency_fault(room, "isolated node is forbidden");
    if (room.neighbours.size() > FloorRules::DEFAULT_MAX_DEGREE) {
      adjacency_fault(room, "node degree exceeds three");
    }
  }
}

// Looks at the room through which the prince may leave, if there is one.
void FloorGate::check_exit_points() {
  // Gathers the ids in the order of rooms_, to be held against the graph's own list at the end.
  // Without such a room it stays an empty array.
  Value exit_points = Value::array();
  for (const Room& room : rooms_) {
    if (room.kind != "exit_point") continue;
    const Value& node = *room.node;
    const Value id = room.id;
    exit_points.push(id);
    if (room.role != "exit_point") {
      room_fault(room, "", "exit-point node must use the exit_point role");
    }
    if (!node.text("room_id").empty()) {
      room_fault(room, "room_id",
                 "independent exit-point node must not reference an authored room");
    }
    if (room.definition["options"] != Value::array()) {
      room_fault(room, "definition_snapshot", "exit-point room must offer no choices");
    }
    if (!ExplorationExitRules::is_kind(node["exit_point"]["kind"])) {
      room_fault(room, "exit_point", "exit-point node must carry a valid exit kind");
    }
    // The lone neighbour is looked at only once the count is known to be one, so an isolated room
    // never leads to a read past the end of the list.
    if (room.neighbours.size() != 1) {
      adjacency_fault(room, "exit-point node must be a degree-one leaf");
    } else if (room.neighbours[0]->kind == "boss" || room.neighbours[0]->kind == "entry") {
      adjacency_fault(room, "exit-point leaf must not attach to the entry or Boss");
    }
    if (graph_["main_path_node_ids"].contains(id) || graph_["branch_node_ids"].contains(id)) {
      room_fault(room, "", "exit-point leaf must not be claimed by the main path or branch lists");
    }
  }
  if (exit_points.size() > 1) {
    fault("graph.nodes", "a floor may contain at most one independent exit-point node");
  }
  if (RoomPools::_normalized_id_array(graph_["exit_point_node_ids"]) != exit_points) {
    fault("graph.exit_point_node_ids", "exit-point node list does not match the generated nodes");
  }
}

// Walks from the entry to everywhere, and looks who guards the exit.
void FloorGate::check_ways() {
  const Room* const entry = find_room(graph_.text("entry_node_id"));
  const Room* const exit = find_room(graph_.text("exit_node_id"));
  // Only rooms right beside the exit can guard it. A missing exit counts as unguarded, so from
  // strategy 3 on an ordinary floor gets this fault besides the one from check_roles.
  const bool is_guarded = exit && std::ranges::any_of(exit->neighbours, [](const Room* room) {
                            return FloorQueries::can_guard(*room->node);
                          });
  if (strategy_ >= 3 && !is_boss_floor_ && !is_guarded) {
    fault("graph.exit_node_id", "exit has no ordinary battle room guard");
  }
  // Without an entry there is nowhere to start the walk, so connection and distance go unexamined.
  if (!entry) return;
  // The lambda returns a reference, so the walk reads the neighbour lists in place and copies
  // none.
  const Reach<const Room*> reach(
      entry, [](const Room* room) -> auto& { return room->neighbours; });
  if (reach.places().size() < rooms_.size()) fault("graph", "graph is not fully connected");
  if (!exit) return;
  const int64_t distance = reach.distance_to(exit);
  // Distance counts edges, so the rooms strictly between are one fewer: entry, a, b, exit has
  // three edges and two rooms between. A negative distance means there is no way, and is tested
  // first lest it be taken for a path that is too short.
  const int64_t between = distance - 1;
  if (distance < 0) {
    fault("graph.exit_node_id", "exit is unreachable");
  } else if (is_boss_floor_) {
    if (distance != 2) fault("graph", "Boss floor path must have two edges");
  } else if (between < FloorRules::DEFAULT_MAIN_ROOM_MIN ||
             between > FloorRules::DEFAULT_MAIN_ROOM_MAX) {
    fault("graph", "entry-to-exit shortest path must contain two to four unresolved rooms");
  }
}

// Looks at the branch that leads off the way to the exit.
void FloorGate::check_branch() {
  const Value branch = graph_["branch_node_ids"];
  if (!branch.is_array()) fault("graph.branch_node_ids", "branch node IDs must be an array");
  // Anything but an array counts as length zero. That keeps the loop below from running, and on an
  // ordinary floor the length is then faulted as well.
  const auto length = static_cast<int64_t>(branch.is_array() ? branch.size() : 0);
  if (is_boss_floor_) {
    if (length > 0) fault("graph.branch_node_ids", "fixed Boss floor has no branch");
    return;
  }
  if (length < FloorRules::DEFAULT_BRANCH_ROOM_MIN ||
      length > FloorRules::DEFAULT_BRANCH_ROOM_MAX) {
    fault("graph.branch_node_ids", "random floor must have a one-to-three-room branch");
  }
  for (int64_t i = 0; i < length; ++i) {
    // index_of gives the first place of an ID, so an earlier place means a repeat. In [a, b, a]
    // the third entry is found at 0, which is less than 2, and is reported.
    if (branch.index_of(branch[i]) < i || !find_room(branch[i].as_text())) {
      fault("graph.branch_node_ids", "branch IDs must be unique existing nodes");
    }
  }
}
