#include "services/floors/floor_gate.h"

#include <algorithm>

#include "core/text_format.h"
#include "services/floors/floor_queries.h"
#include "services/floors/floor_rules.h"
#include "services/floors/reach.h"
#include "services/floors/room_filter.h"
#include "services/floors/room_pools.h"
#include "services/rooms/exploration_exit_rules.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr char kNoSelection[] = "selection result must be snapshotted";

// Reads why something failed, if it says so.
std::string text_or(const Value& failure, const char* otherwise) {
  return failure.text("error").empty() ? otherwise : failure.text("error");
}

}  // namespace

// Takes up a floor and the request that it answers.
FloorGate::FloorGate(const Value& graph, const FloorRequest& request, std::string known_hash)
    : graph_(graph),
      request_(request),
      hash_(std::move(known_hash)),
      strategy_(graph.integer("generation_strategy_version", 1)) {}

// Asks every question about the floor in its fixed order.
Value FloorGate::verdict() {
  compare_with_request();
  check_rules();
  read_graph();
  check_size();
  check_rooms();
  check_room_counts();
  check_roles();
  check_edges();
  check_exit_points();
  check_ways();
  check_branch();
  check_snapshots();
  return Object{{"ok", errors_.empty()},
                {"errors", errors_},
                {"computed_hash", hash_},
                {"node_count", rooms_.size()},
                {"edge_count", edges_.size()}};
}

void FloorGate::fault(const std::string& path, const std::string& message) {
  FloorRules::_add_error(errors_, path, message);
}

void FloorGate::room_fault(const Room& room, const std::string& field, const std::string& message) {
  fault(TextFormat::concat({"graph.nodes.", room.id, field.empty() ? "" : ".", field}), message);
}

void FloorGate::adjacency_fault(const Room& room, const std::string& message) {
  fault(TextFormat::concat({"graph.adjacency.", room.id}), message);
}

// Finds a room by its id; null when there is none.
FloorGate::Room* FloorGate::find_room(const std::string& id) {
  const auto found = std::ranges::find(rooms_, id, &Room::id);
  return found == rooms_.end() ? nullptr : &*found;
}

// Compares what the floor says about itself with what was asked for.
void FloorGate::compare_with_request() {
  if (graph_.integer("graph_schema_version", -1) != 1) {
    fault("graph.graph_schema_version", "unsupported graph schema version");
  }
  for (const char* field : {"exploration_id", "exploration_type", "dungeon_id", "floor_index",
                            "strength_stage", "preboss_elite_count"}) {
    const Value* const asked = request_.document.find(field);
    if (!asked || graph_[field] != *asked) {
      fault(std::string("graph.") + field, "graph does not match generation request");
    }
  }
  for (const char* field : {"minimum_combat_rooms", "minimum_recovery_rooms"}) {
    if (graph_.integer(field, -1) != request_.document.integer(field)) {
      fault(std::string("graph.") + field, "graph does not match its required room count");
    }
  }
  const struct {
    const char* field;
    const Value& ids;
    const char* message;
  } lists[] = {
      {"excluded_room_ids_snapshot", request_.excluded_room_ids,
       "excluded room IDs do not match generation request"},
      {"excluded_once_per_exploration_room_ids_snapshot",
       request_.excluded_once_per_exploration_room_ids,
       "once-per-exploration room IDs do not match generation request"},
      {"learned_skill_ids_snapshot", request_.learned_skill_ids,
       "learned skill IDs do not match generation request"},
  };
  for (const auto& [field, ids, message] : lists) {
    if (graph_[field] != ids) fault(std::string("graph.") + field, message);
  }
  const Value weights = graph_["room_category_weights_snapshot"];
  if (!weights.is_object()) {
    fault("graph.room_category_weights_snapshot",
          "room category weights must be snapshotted as an object");
  }
  for (const auto& [kind, weight] : weights.members()) {
    if (weight.as_int(-1) < 0) {
      fault("graph.room_category_weights_snapshot." + kind,
            "room category weight must be a non-negative integer");
    }
  }
  if (graph_.integer("skill_special_room_count_before", -1) != request_.skill_special_room_count) {
    fault("graph.skill_special_room_count_before",
          "skill-special count does not match generation request");
  }
}

// Reads the rules that the floor was made by, and judges them.
void FloorGate::check_rules() {
  for (const Value& rules : {graph_["graph_rules_snapshot"], request_.document["graph_rules"]}) {
    if (rules_.empty() && rules.is_object()) rules_ = rules;
  }
  const Value structure = FloorRules::_validate_structural_rules(rules_);
  if (!structure.flag("ok")) {
    fault("graph.graph_rules_snapshot", text_or(structure, "invalid structural rules"));
  }
  is_boss_floor_ =
      !request_.is_wilderness &&
      request_.floor_index == rules_.integer("boss_floor_index", FloorRules::BOSS_FLOOR_INDEX);
}

// Takes up the rooms and the edges; what is none of either counts as nothing.
void FloorGate::read_graph() {
  nodes_ = graph_["nodes"];
  if (!nodes_.is_object()) {
    fault("graph.nodes", "nodes must be an object keyed by room instance ID");
  }
  edges_ = graph_["edges"];
  if (!edges_.is_array()) {
    fault("graph.edges", "edges must be an array");
    edges_ = Value::array();
  }
  rooms_.reserve(nodes_.size());
  positions_seen_.reserve(nodes_.size());
  for (const auto& [id, node] : nodes_.members()) {
    rooms_.push_back(
        {id, &node, node.text("room_kind"), node.text("role"), node["definition_snapshot"], {}});
  }
  std::ranges::sort(rooms_, {}, &Room::id);
}

void FloorGate::check_size() {
  const int64_t count = count_rooms(
      [](const Room& room) { return room.node->is_object() && room.kind != "exit_point"; });
  const Value bounds = FloorRules::_node_count_bounds(
      request_.exploration_type, request_.dungeon_id, request_.floor_index, rules_);
  if (!bounds.flag("ok")) {
    fault("request.graph_rules", text_or(bounds, "invalid node-count bounds"));
  } else if (count < bounds.integer("minimum") || count > bounds.integer("maximum")) {
    fault("graph.nodes",
          "node count is outside the legal floor range (independent exit-point nodes excluded)");
  }
  if (graph_.integer("node_count", -1) != static_cast<int64_t>(rooms_.size())) {
    fault("graph.node_count", "node_count does not match nodes object");
  }
}

void FloorGate::check_rooms() {
  for (const Room& room : rooms_) {
    if (!room.node->is_object()) {
      room_fault(room, "", "node must be an object");
      continue;
    }
    check_room_form(room);
    check_room_choice(room);
  }
}

// Finds fields of a room that are missing, of the wrong kind or not its own.
void FloorGate::check_room_form(const Room& room) {
  const Value& node = *room.node;
  const std::string& instance_id = node.text("instance_id");
  if (instance_id != room.id) {
    room_fault(room, "instance_id", "dictionary key must equal room instance ID");
  }
  if (!RngService::is_valid_context_id(instance_id)) {
    room_fault(room, "instance_id", "room instance ID is not stable/canonical");
  }
  const std::string& node_id = node.text("node_id");
  if (!RngService::is_valid_context_id(node_id)) {
    room_fault(room, "node_id", "node ID is not stable/canonical");
  } else if (std::ranges::count(node_ids_seen_, node_id) > 0) {
    room_fault(room, "node_id", "duplicate node ID");
  }
  node_ids_seen_.push_back(node_id);

  const Value position = node["position"];
  const Value x = position["x"];
  const Value y = position["y"];
  const std::pair place(x.as_int(), y.as_int());
  if (!x.is_int() || !y.is_int()) {
    room_fault(room, "position", "position must use integer x/y coordinates");
  } else if (std::ranges::count(positions_seen_, place) > 0) {
    room_fault(room, "position", "node positions overlap");
  } else {
    positions_seen_.push_back(place);
  }

  const struct {
    const char* field;
    bool is_sound;
    const char* message;
  } fields[] = {
      {"room_id", node["room_id"].is_text(), "field must be a string"},
      {"room_kind", node["room_kind"].is_text(), "field must be a string"},
      {"status", node["status"].is_text(), "field must be a string"},
      {"encounter_id", node["encounter_id"].is_text(), "field must be a string"},
      {"definition_snapshot", room.definition.is_object(), "room definition must be snapshotted"},
      {"room_selection", node["room_selection"].is_object(), kNoSelection},
      {"encounter_selection", node["encounter_selection"].is_object(), kNoSelection},
      {"reward_selection", node["reward_selection"].is_object(), kNoSelection},
  };
  for (const auto& [field, is_sound, message] : fields) {
    if (!is_sound) room_fault(room, field, message);
  }
}

// Finds rooms that should not have been chosen.
void FloorGate::check_room_choice(const Room& room) {
  const Value room_id = (*room.node)["room_id"];
  if ((room.role == "main" || room.role == "branch") &&
      request_.all_excluded_room_ids.contains(room_id)) {
    room_fault(room, "room_id", "excluded room was generated");
  }
  if (room.definition.flag("once_per_run") || room.definition.flag("once_per_exploration")) {
    if (limited_rooms_seen_.contains(room_id)) {
      room_fault(room, "room_id", "once-limited room is duplicated on the generated floor");
    }
    limited_rooms_seen_.push(room_id);
  }
  const Value selection = (*room.node)["room_selection"];
  if (selection.text("selection_mode") == "room_kind_then_definition_weight") {
    const Value kind = selection["room_kind_selection"];
    if (!kind.is_object()) {
      room_fault(room, "room_selection.room_kind_selection",
                 "category-first room selection must snapshot the room-kind roll");
    } else if (kind.text("selected_id") != room.kind) {
      room_fault(room, "room_selection.room_kind_selection",
                 "selected room kind does not match the chosen category");
    }
  }
  if (room.kind == "skill_special" && !request_.learned_skill_ids.empty() &&
      request_.learned_skill_ids.contains(RoomFilter::_primary_granted_skill_id(room.definition))) {
    room_fault(room, "room_id", "skill-special room grants an already learned skill");
  }
}

// Compares how many rooms of each kind there are with what a floor needs and may have.
void FloorGate::check_room_counts() {
  const auto count_kind = [&](const char* kind) {
    return count_rooms([&](const Room& room) { return room.kind == kind; });
  };
  const int64_t battles = count_kind("combat") + count_kind("elite");
  const int64_t benefits =
      count_rooms([](const Room& room) { return room.definition.flag("benefit_room"); });
  const int64_t elites = count_rooms([](const Room& room) {
    return room.kind == "elite" || room.definition.flag("counts_toward_elite_cap");
  });
  if (battles < request_.minimum_combat_rooms) {
    fault("graph.nodes", "graph does not contain the required number of battle rooms");
  }
  if (strategy_ >= 2) {
    if (benefits > FloorRules::MAX_BENEFIT_ROOMS ||
        benefits != graph_.integer("benefit_room_count", -1)) {
      fault("graph.benefit_room_count", "floor benefit budget does not match room instances");
    }
    if (!is_boss_floor_ && battles == 0) {
      fault("graph.nodes", "ordinary floors require at least one combat room");
    }
    if (is_boss_floor_ && benefits != FloorRules::MAX_BENEFIT_ROOMS) {
      fault("graph.nodes", "boss preparation and reward must occupy exactly two benefit nodes");
    }
  }
  if (count_kind("recovery") < request_.minimum_recovery_rooms) {
    fault("graph.nodes", "graph does not contain the required number of recovery rooms");
  }
  if (!request_.is_wilderness && request_.floor_index < FloorRules::BOSS_FLOOR_INDEX &&
      elites + request_.preboss_elite_count > FloorRules::MAX_ELITE_ROOMS) {
    fault("graph.nodes", "floors one through five contain more than two cumulative elite rooms");
  }
  const int64_t skill_rooms = request_.skill_special_room_count + count_kind("skill_special");
  if (skill_rooms > RoomFilter::MAX_SKILL_SPECIAL_ROOMS) {
    fault("graph.nodes", "an exploration contains more than two cumulative skill-special rooms");
  }
  if (graph_.integer("skill_special_room_count_after", -1) != skill_rooms) {
    fault("graph.skill_special_room_count_after",
          "skill-special count does not match generated nodes");
  }
}

// Looks for the rooms that every floor has once.
void FloorGate::check_roles() {
  const auto count_role = [&](const char* role) {
    return count_rooms([&](const Room& room) { return room.role == role; });
  };
  if (!find_room(graph_.text("entry_node_id"))) {
    fault("graph.entry_node_id", "entry node is absent");
  }
  if (!find_room(graph_.text("exit_node_id"))) fault("graph.exit_node_id", "exit node is absent");
  if (count_role("entry") != 1) fault("graph.nodes", "graph must contain exactly one entry role");
  if (!is_boss_floor_) {
    if (count_role("exit") != 1) {
      fault("graph.nodes", "random floor must contain exactly one exit role");
    }
    return;
  }
  if (count_role("boss_preparation") != 1 || count_role("boss") != 1) {
    fault("graph.nodes", "Boss floor requires one preparation room and one Boss room");
  }
  if (edges_.size() != 2) {
    fault("graph.edges", "Boss floor must be the fixed three-node chain");
  }
}

// Finds out which rooms hang together, and whether they may.
void FloorGate::check_edges() {
  std::vector<std::string_view> edge_ids_seen;
  edge_ids_seen.reserve(edges_.size());
  for (size_t i = 0; i < edges_.size(); ++i) {
    const Value& edge = edges_.begin()[i];
    const auto report = [&](const char* field, const char* message) {
      fault("graph.edges[" + std::to_string(i) + "]" + field, message);
    };
    if (!edge.is_object()) {
      report("", "edge must be an object");
      continue;
    }
    const std::string& edge_id = edge.text("edge_id");
    if (!RngService::is_valid_context_id(edge_id) ||
        std::ranges::count(edge_ids_seen, edge_id) > 0) {
      report(".edge_id", "edge ID is invalid or duplicated");
    }
    edge_ids_seen.push_back(edge_id);
    Room* const from = find_room(edge.text("from"));
    Room* const to = find_room(edge.text("to"));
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
    std::ranges::sort(room.neighbours);  // by id, like the rooms themselves
    if (room.neighbours.empty()) adjacency_fault(room, "isolated node is forbidden");
    if (room.neighbours.size() > FloorRules::DEFAULT_MAX_DEGREE) {
      adjacency_fault(room, "node degree exceeds three");
    }
  }
}

// Looks at the room through which the prince may leave, if there is one.
void FloorGate::check_exit_points() {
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
  const bool is_guarded = exit && std::ranges::any_of(exit->neighbours, [](const Room* room) {
                            return FloorQueries::can_guard(*room->node);
                          });
  if (strategy_ >= 3 && !is_boss_floor_ && !is_guarded) {
    fault("graph.exit_node_id", "exit has no ordinary battle room guard");
  }
  if (!entry) return;
  const Reach<const Room*> reach(
      entry, [](const Room* room) -> auto& { return room->neighbours; });
  if (reach.places().size() < rooms_.size()) fault("graph", "graph is not fully connected");
  if (!exit) return;
  const int64_t distance = reach.distance_to(exit);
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
    if (branch.index_of(branch[i]) < i || !find_room(branch[i].as_text())) {
      fault("graph.branch_node_ids", "branch IDs must be unique existing nodes");
    }
  }
}

// Whether a list of ids by room says the same as the edges.
bool FloorGate::matches_edges(const Value& adjacency) const {
  return adjacency.size() == rooms_.size() && std::ranges::all_of(rooms_, [&](const Room& room) {
           const Value listed = adjacency[room.id];
           return listed.is_array() &&
                  std::equal(listed.begin(), listed.end(), room.neighbours.begin(),
                             room.neighbours.end(), [](const Value& id, const Room* neighbour) {
                               return id.as_text() == neighbour->id;
                             });
         });
}

// Compares what the floor has worked out about itself with what it is.
void FloorGate::check_snapshots() {
  const Value adjacency = graph_["adjacency"];
  if (!adjacency.is_object()) {
    fault("graph.adjacency", "adjacency snapshot must be an object");
  } else if (!matches_edges(adjacency)) {
    fault("graph.adjacency", "adjacency snapshot does not match edges");
  }
  if (hash_.empty()) {
    const Value hashed = FloorQueries::_hash_graph(graph_);
    hash_ = hashed.text("hash");
    if (!hashed.flag("ok")) {
      return fault("graph.graph_hash", text_or(hashed, "graph cannot be hashed"));
    }
  }
  if (graph_.text("graph_hash") != hash_) {
    fault("graph.graph_hash", "graph hash is missing or does not match canonical graph data");
  }
}
