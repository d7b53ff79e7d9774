#include "services/floors/floor_gate.h"

#include <algorithm>

#include "services/exploration/exploration_exit_rules.h"
#include "services/floors/floor_queries.h"
#include "services/floors/floor_rules.h"
#include "services/floors/room_filter.h"
#include "services/floors/room_pools.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr int64_t kMostElites = 2;
constexpr int64_t kMostBenefitRooms = 2;

bool is_stable_id(const Value& id) {
  return id.is_text() && RngService::is_valid_context_id(id.as_text());
}

std::string text_or(const Value& failure, const char* otherwise) {
  return failure.text("error").empty() ? otherwise : failure.text("error");
}

// Whether an edge joins two rooms, in either direction.
bool joins(const Value& edge, const std::string& one, const std::string& other) {
  const std::string& from = edge.text("from");
  return (from == one && edge.text("to") == other) || (from == other && edge.text("to") == one);
}

}  // namespace

FloorGate::FloorGate(const Value& graph, const FloorRequest& request, std::string known_hash)
    : graph_(graph),
      request_(request),
      hash_(std::move(known_hash)),
      strategy_(graph.integer("generation_strategy_version", 1)) {}

Value FloorGate::verdict() {
  compare_with_request();
  check_rules();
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
                {"node_count", nodes_.size()},
                {"edge_count", edges_.size()}};
}

void FloorGate::fault(const std::string& path, const std::string& message) {
  FloorRules::_add_error(errors_, path, message);
}

void FloorGate::node_fault(const std::string& key, const std::string& field,
                           const std::string& message) {
  fault("graph.nodes." + key + (field.empty() ? "" : ".") + field, message);
}

void FloorGate::compare_with_request() {
  if (graph_.integer("graph_schema_version", -1) != 1) {
    fault("graph.graph_schema_version", "unsupported graph schema version");
  }
  for (const char* field : {"exploration_id", "exploration_type", "dungeon_id", "floor_index",
                            "strength_stage", "preboss_elite_count"}) {
    if (!request_.document.has(field) || graph_[field] != request_.document[field]) {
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

void FloorGate::check_rules() {
  rules_ = graph_["graph_rules_snapshot"];
  if (rules_.empty()) rules_ = request_.document["graph_rules"];
  if (!rules_.is_object()) rules_ = Object{};
  const Value structure = FloorRules::_validate_structural_rules(rules_);
  if (!structure.flag("ok")) {
    fault("graph.graph_rules_snapshot", text_or(structure, "invalid structural rules"));
  }
  is_boss_floor_ =
      !request_.is_wilderness &&
      request_.floor_index == rules_.integer("boss_floor_index", FloorRules::BOSS_FLOOR_INDEX);

  if (graph_["nodes"].is_object()) {
    nodes_ = graph_["nodes"];
  } else {
    fault("graph.nodes", "nodes must be an object keyed by room instance ID");
  }
  if (graph_["edges"].is_array()) {
    edges_ = graph_["edges"];
  } else {
    fault("graph.edges", "edges must be an array");
  }
  for (const Member& room : nodes_.members()) rooms_.push_back(&room);
  std::ranges::sort(rooms_, {},
                    [](const Member* room) -> const std::string& { return room->name(); });
  const int64_t count = count_rooms(
      [](const Value& node) { return node.is_object() && node.text("room_kind") != "exit_point"; });
  const Value bounds = FloorRules::_node_count_bounds(
      request_.exploration_type, request_.dungeon_id, request_.floor_index, rules_);
  if (!bounds.flag("ok")) {
    fault("request.graph_rules", text_or(bounds, "invalid node-count bounds"));
  } else if (count < bounds.integer("minimum") || count > bounds.integer("maximum")) {
    fault("graph.nodes",
          "node count is outside the legal floor range (independent exit-point nodes excluded)");
  }
  if (graph_.integer("node_count", -1) != static_cast<int64_t>(nodes_.size())) {
    fault("graph.node_count", "node_count does not match nodes object");
  }
}

void FloorGate::check_rooms() {
  for (const Member* room : rooms_) {
    if (!room->value().is_object()) {
      node_fault(room->name(), "", "node must be an object");
      continue;
    }
    check_room_form(*room);
    check_room_choice(*room);
  }
}

void FloorGate::check_room_form(const Member& room) {
  const auto& [key, node] = room;
  if (node.text("instance_id") != key) {
    node_fault(key, "instance_id", "dictionary key must equal room instance ID");
  }
  if (!is_stable_id(node["instance_id"])) {
    node_fault(key, "instance_id", "room instance ID is not stable/canonical");
  }
  const Value node_id = node["node_id"];
  if (!is_stable_id(node_id)) {
    node_fault(key, "node_id", "node ID is not stable/canonical");
  } else if (node_ids_seen_.contains(node_id)) {
    node_fault(key, "node_id", "duplicate node ID");
  }
  node_ids_seen_.push(node_id);

  const Value x = node["position"]["x"];
  const Value y = node["position"]["y"];
  const std::pair place(x.as_int(), y.as_int());
  if (!x.is_int() || !y.is_int()) {
    node_fault(key, "position", "position must use integer x/y coordinates");
  } else if (std::ranges::count(positions_seen_, place) > 0) {
    node_fault(key, "position", "node positions overlap");
  } else {
    positions_seen_.push_back(place);
  }

  for (const char* field : {"room_id", "room_kind", "status", "encounter_id"}) {
    if (!node[field].is_text()) node_fault(key, field, "field must be a string");
  }
  if (!node["definition_snapshot"].is_object()) {
    node_fault(key, "definition_snapshot", "room definition must be snapshotted");
  }
  for (const char* field : {"room_selection", "encounter_selection", "reward_selection"}) {
    if (!node[field].is_object()) {
      node_fault(key, field, "selection result must be snapshotted");
    }
  }
}

void FloorGate::check_room_choice(const Member& room) {
  const auto& [key, node] = room;
  const Value room_id = node["room_id"];
  const Value definition = node["definition_snapshot"];
  const std::string& role = node.text("role");
  if ((role == "main" || role == "branch") && request_.all_excluded_room_ids.contains(room_id)) {
    node_fault(key, "room_id", "excluded room was generated");
  }
  if (definition.flag("once_per_run") || definition.flag("once_per_exploration")) {
    if (limited_rooms_seen_.contains(room_id)) {
      node_fault(key, "room_id", "once-limited room is duplicated on the generated floor");
    }
    limited_rooms_seen_.push(room_id);
  }
  const Value selection = node["room_selection"];
  if (selection.text("selection_mode") == "room_kind_then_definition_weight") {
    const Value kind = selection["room_kind_selection"];
    if (!kind.is_object()) {
      node_fault(key, "room_selection.room_kind_selection",
                 "category-first room selection must snapshot the room-kind roll");
    } else if (kind["selected_id"] != node["room_kind"]) {
      node_fault(key, "room_selection.room_kind_selection",
                 "selected room kind does not match the chosen category");
    }
  }
  if (node.text("room_kind") == "skill_special" && !request_.learned_skill_ids.empty() &&
      request_.learned_skill_ids.contains(RoomFilter::_primary_granted_skill_id(definition))) {
    node_fault(key, "room_id", "skill-special room grants an already learned skill");
  }
}

void FloorGate::check_room_counts() {
  const auto count_kind = [&](const char* kind) {
    return count_rooms([&](const Value& node) { return node.text("room_kind") == kind; });
  };
  const int64_t battles = count_kind("combat") + count_kind("elite");
  const int64_t benefits = count_rooms(
      [](const Value& node) { return node["definition_snapshot"].flag("benefit_room"); });
  const int64_t elites = count_rooms([](const Value& node) {
    return node.text("room_kind") == "elite" ||
           node["definition_snapshot"].flag("counts_toward_elite_cap");
  });
  if (battles < request_.minimum_combat_rooms) {
    fault("graph.nodes", "graph does not contain the required number of battle rooms");
  }
  if (strategy_ >= 2) {
    if (benefits > kMostBenefitRooms || benefits != graph_.integer("benefit_room_count", -1)) {
      fault("graph.benefit_room_count", "floor benefit budget does not match room instances");
    }
    if (!is_boss_floor_ && battles == 0) {
      fault("graph.nodes", "ordinary floors require at least one combat room");
    }
    if (is_boss_floor_ && benefits != kMostBenefitRooms) {
      fault("graph.nodes", "boss preparation and reward must occupy exactly two benefit nodes");
    }
  }
  if (count_kind("recovery") < request_.minimum_recovery_rooms) {
    fault("graph.nodes", "graph does not contain the required number of recovery rooms");
  }
  if (!request_.is_wilderness && request_.floor_index < FloorRules::BOSS_FLOOR_INDEX &&
      elites + request_.preboss_elite_count > kMostElites) {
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

void FloorGate::check_roles() {
  const auto count_role = [&](const char* role) {
    return count_rooms([&](const Value& node) { return node.text("role") == role; });
  };
  if (!is_node(graph_.text("entry_node_id"))) fault("graph.entry_node_id", "entry node is absent");
  if (!is_node(graph_.text("exit_node_id"))) fault("graph.exit_node_id", "exit node is absent");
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

void FloorGate::check_edges() {
  Value sound_edges = Value::array();
  Value edge_ids_seen = Value::array();
  for (size_t i = 0; i < edges_.size(); ++i) {
    const Value edge = edges_[i];
    const auto report = [&](const char* field, const char* message) {
      fault("graph.edges[" + std::to_string(i) + "]" + field, message);
    };
    if (!edge.is_object()) {
      report("", "edge must be an object");
      continue;
    }
    if (!is_stable_id(edge["edge_id"]) || edge_ids_seen.contains(edge["edge_id"])) {
      report(".edge_id", "edge ID is invalid or duplicated");
    }
    edge_ids_seen.push(edge["edge_id"]);
    const std::string& from = edge.text("from");
    const std::string& to = edge.text("to");
    if (from == to || !is_node(from) || !is_node(to)) {
      report("", "edge endpoints must be distinct existing nodes");
      continue;
    }
    if (std::any_of(sound_edges.begin(), sound_edges.end(),
                    [&](const Value& sound) { return joins(sound, from, to); })) {
      report("", "duplicate undirected edge");
      continue;
    }
    sound_edges.push(edge);
  }
  adjacency_ = FloorQueries::_build_adjacency(nodes_, sound_edges);
  for (const auto& [id, neighbours] : adjacency_.members()) {
    if (neighbours.empty()) fault("graph.adjacency." + id, "isolated node is forbidden");
    if (neighbours.size() > FloorRules::DEFAULT_MAX_DEGREE) {
      fault("graph.adjacency." + id, "node degree exceeds three");
    }
  }
}

void FloorGate::check_exit_points() {
  Value exit_points = Value::array();
  for (const Member* room : rooms_) {
    const auto& [key, node] = *room;
    if (node.text("room_kind") != "exit_point") continue;
    exit_points.push(key);
    if (node.text("role") != "exit_point") {
      node_fault(key, "", "exit-point node must use the exit_point role");
    }
    if (!node.text("room_id").empty()) {
      node_fault(key, "room_id", "independent exit-point node must not reference an authored room");
    }
    if (node["definition_snapshot"]["options"] != Value::array()) {
      node_fault(key, "definition_snapshot", "exit-point room must offer no choices");
    }
    if (!ExplorationExitRules::is_kind(node["exit_point"]["kind"])) {
      node_fault(key, "exit_point", "exit-point node must carry a valid exit kind");
    }
    const Value neighbours = adjacency_[key];
    const Value neighbour = nodes_[neighbours[0].as_text()];
    if (neighbours.size() != 1) {
      fault("graph.adjacency." + key, "exit-point node must be a degree-one leaf");
    } else if (neighbour.text("room_kind") == "boss" || neighbour.text("room_kind") == "entry") {
      fault("graph.adjacency." + key, "exit-point leaf must not attach to the entry or Boss");
    }
    if (graph_["main_path_node_ids"].contains(key) || graph_["branch_node_ids"].contains(key)) {
      node_fault(key, "", "exit-point leaf must not be claimed by the main path or branch lists");
    }
  }
  if (exit_points.size() > 1) {
    fault("graph.nodes", "a floor may contain at most one independent exit-point node");
  }
  if (RoomPools::_normalized_id_array(graph_["exit_point_node_ids"]) != exit_points) {
    fault("graph.exit_point_node_ids", "exit-point node list does not match the generated nodes");
  }
}

void FloorGate::check_ways() {
  const std::string& entry = graph_.text("entry_node_id");
  const std::string& exit = graph_.text("exit_node_id");
  if (strategy_ >= 3 && !is_boss_floor_ && FloorQueries::exit_guard_ids(graph_, exit).empty()) {
    fault("graph.exit_node_id", "exit has no ordinary battle room guard");
  }
  if (!is_node(entry)) return;
  if (FloorQueries::_reachable_ids(entry, adjacency_).size() < nodes_.size()) {
    fault("graph", "graph is not fully connected");
  }
  if (!is_node(exit)) return;
  const int64_t distance = FloorQueries::_shortest_distance(entry, exit, adjacency_);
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
    if (branch.index_of(branch[i]) < i || !is_node(branch[i].as_text())) {
      fault("graph.branch_node_ids", "branch IDs must be unique existing nodes");
    }
  }
}

void FloorGate::check_snapshots() {
  const Value adjacency = graph_["adjacency"];
  if (!adjacency.is_object()) {
    fault("graph.adjacency", "adjacency snapshot must be an object");
  } else if (adjacency != adjacency_) {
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
