/*
 * Judges a finished floor graph against the request it was made for, and gathers all faults found
 * on the way instead of stopping at the first. The checks share state: the rules are chosen first,
 * then the nodes and edges are read into a sorted list of rooms, and later checks work on that
 * list. The verdict is good only if the error list is still empty at the end. It also hands back
 * the hash, which is either the one given at construction or one worked out during the last check.
 */
#include "services/floors/floor_gate.h"

#include <algorithm>

#include "core/text_format.h"
#include "services/floors/floor_queries.h"
#include "services/floors/floor_rules.h"

namespace {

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
  // The order matters beyond the order of the errors: check_size needs the rules_ chosen by
  // check_rules and the rooms_ filled by read_graph, and check_snapshots compares against the
  // neighbours of those rooms, so it comes last.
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
  // node_count takes in exit points as well, unlike the count that check_size holds against the
  // legal range.
  return Object{{"ok", errors_.empty()},
                {"errors", errors_},
                {"computed_hash", hash_},
                {"node_count", rooms_.size()},
                {"edge_count", edges_.size()}};
}

void FloorGate::fault(const std::string& path, const std::string& message) {
  FloorRules::_add_error(errors_, path, message);
}

// The field may be empty: room "a" with field "role" gives graph.nodes.a.role, and without a field
// graph.nodes.a with no dot at its end.
void FloorGate::room_fault(const Room& room, const std::string& field, const std::string& message) {
  fault(TextFormat::concat({"graph.nodes.", room.id, field.empty() ? "" : ".", field}), message);
}

void FloorGate::adjacency_fault(const Room& room, const std::string& message) {
  fault(TextFormat::concat({"graph.adjacency.", room.id}), message);
}

// Finds a room by its id; null when there is none.
FloorGate::Room* FloorGate::find_room(const std::string& id) {
  // The pointer leads into rooms_ itself, so it holds only as long as that list is neither
  // extended nor sorted again.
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
    // A field that the request lacks is a fault even if the graph lacks it too, so two gaps never
    // count as a match.
    if (!asked || graph_[field] != *asked) {
      fault(std::string("graph.") + field, "graph does not match generation request");
    }
  }
  for (const char* field : {"minimum_combat_rooms", "minimum_recovery_rooms"}) {
    // A count missing from the graph reads as -1 and therefore differs from a request for 0 rooms.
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
    // A weight that is no integer falls back to -1 and is refused along with the negative ones; 0
    // is allowed.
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
  // The graph's own snapshot comes first. The request's rules are used only if that snapshot is
  // empty or no object, so a floor is normally judged by the rules stored with it.
  for (const Value& rules : {graph_["graph_rules_snapshot"], request_.document["graph_rules"]}) {
    if (rules_.empty() && rules.is_object()) rules_ = rules;
  }
  const Value structure = FloorRules::_validate_structural_rules(rules_);
  if (!structure.flag("ok")) {
    fault("graph.graph_rules_snapshot", text_or(structure, "invalid structural rules"));
  }
  // The rules may move the boss floor to another index; the constant serves only when they name
  // none. A wilderness has no boss floor at any index.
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
    // The fault is already noted; an empty array lets the later checks and the edge count go on.
    edges_ = Value::array();
  }
  rooms_.reserve(nodes_.size());
  positions_seen_.reserve(nodes_.size());
  for (const auto& [id, node] : nodes_.members()) {
    // Each room keeps a pointer to its node within nodes_, which must therefore stay unchanged
    // while rooms_ is in use. The neighbours start out empty.
    rooms_.push_back(
        {id, &node, node.text("room_kind"), node.text("role"), node["definition_snapshot"], {}});
  }
  // Sorting by id makes the order of rooms, and of faults found by walking them, independent of
  // the order in the graph. It has to happen before anything points to a room, since it moves
  // them.
  std::ranges::sort(rooms_, {}, &Room::id);
}

void FloorGate::check_size() {
  // With ten well-formed nodes of which two are exit points, 8 is held against the bounds, while
  // node_count further down must say 10.
  const int64_t count = count_rooms(
      [](const Room& room) { return room.node->is_object() && room.kind != "exit_point"; });
  const Value bounds = FloorRules::_node_count_bounds(
      request_.exploration_type, request_.dungeon_id, request_.floor_index, rules_);
  // Without valid bounds there is no range to test, so only the failure of the bounds is reported.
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

// Whether a list of ids by room says the same as the edges.
bool FloorGate::matches_edges(const Value& adjacency) const {
  // Equal sizes rule out entries for unknown rooms, since each known room is then looked up. The
  // order within a list counts: for neighbours b and c, "b, c" matches, while "c, b" or "b" alone
  // does not.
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
  // A hash given at construction spares the calculation and is taken as it stands, so the caller
  // must pass the one that belongs to this very graph.
  if (hash_.empty()) {
    const Value hashed = FloorQueries::_hash_graph(graph_);
    hash_ = hashed.text("hash");
    if (!hashed.flag("ok")) {
      // Leaves early, as a comparison with a hash that could not be made would only add a second
      // fault for the same cause.
      return fault("graph.graph_hash", text_or(hashed, "graph cannot be hashed"));
    }
  }
  if (graph_.text("graph_hash") != hash_) {
    fault("graph.graph_hash", "graph hash is missing or does not match canonical graph data");
  }
}
