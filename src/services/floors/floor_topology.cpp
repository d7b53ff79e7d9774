/*
 * Builds a floor as a list of nodes and a list of index pairs that join them, either drawn at
 * random or as the fixed boss floor. Both kinds grow through `append`, which turns slot names into
 * ids and records the edge from an earlier node. Edges refer to places in `nodes`, and an exit
 * point is hung on whichever node came last, so the floor has to be laid out before its exit point
 * is drawn.
 */
#include "services/floors/floor_topology.h"

#include <algorithm>
#include <cmath>

#include "core/text_format.h"
#include "services/floors/floor_rules.h"
#include "services/rooms/exploration_exit_rules.h"

namespace {

constexpr int64_t kDefaultSpacing = 2;
constexpr size_t kMostNodes = 9;  // with an exit point

// Names the places of a path, as in "main-02".
std::string numbered(std::string_view kind, int64_t number) {
  return std::string(kind) + "-0" + std::to_string(number);
}

// The first of two names for a rule that is there, as long as it is an integer.
int64_t rule_or(const Value& rules, const char* name, const char* older_name, int64_t otherwise) {
  return rules.integer(rules.has(name) ? name : older_name, otherwise);
}

}  // namespace

// Draws the lengths of the way and of its branch, and where the branch begins.
FloorTopology FloorTopology::_random_topology(const FloorRequest& request, int64_t node_minimum,
                                              int64_t node_maximum, const Value& graph_rules,
                                              FloorStream& stream) {
  FloorTopology topology;
  const int64_t nodes = stream->next_int_closed(node_minimum, node_maximum);
  const int64_t inner = nodes - 2;  // without entry and exit
  const int64_t branch_minimum =
      graph_rules.integer("branch_length_minimum", FloorRules::DEFAULT_BRANCH_ROOM_MIN);
  const int64_t branch_maximum =
      graph_rules.integer("branch_length_maximum", FloorRules::DEFAULT_BRANCH_ROOM_MAX);
  // These bounds leave the branch a length within its own limits, since it gets whatever the main
  // path does not take. With 8 nodes, 6 are inner; a branch of 1 to 2 then allows a main path of 4
  // to 5, as far as the default limits permit it.
  int64_t main_minimum = std::max(FloorRules::DEFAULT_MAIN_ROOM_MIN, inner - branch_maximum);
  int64_t main_maximum = std::min(FloorRules::DEFAULT_MAIN_ROOM_MAX, inner - branch_minimum);
  // Rules for the main path can only narrow the range, because the larger minimum and the smaller
  // maximum win. A range left empty is reported below before anything more is drawn.
  main_minimum = std::max(main_minimum, rule_or(graph_rules, "main_path_unresolved_minimum",
                                                "main_room_min", main_minimum));
  main_maximum = std::min(main_maximum, rule_or(graph_rules, "main_path_unresolved_maximum",
                                                "main_room_max", main_maximum));
  if (main_minimum > main_maximum) {
    topology.failure =
        FloorRules::_failure("unsatisfiable_graph_rules", "graph_rules",
                             "node count cannot satisfy main-path and branch bounds");
    return topology;
  }
  const int64_t main_rooms = stream->next_int_closed(main_minimum, main_maximum);
  const int64_t branch_rooms = inner - main_rooms;
  // Main rooms stand in `nodes` right behind the entry, so main room number n is also at place n.
  // That is why the drawn number serves as an index for the branch below.
  const int64_t attachment = stream->next_int_closed(1, main_rooms);
  const int64_t side = stream->next_bounded(2) == 0 ? -1 : 1;

  const int64_t spacing = graph_rules.integer("coordinate_spacing", kDefaultSpacing);
  topology.append(request, {"entry", ROLE_ENTRY, 0, 0, 0}, 0);
  for (int64_t i = 1; i <= main_rooms; ++i) {
    topology.append(request, {numbered("main", i), ROLE_MAIN, i, i * spacing, 0},
                    topology.nodes.size() - 1);
  }
  topology.append(request, {"exit", ROLE_EXIT, main_rooms + 1, (main_rooms + 1) * spacing, 0},
                  topology.nodes.size() - 1);
  size_t from = static_cast<size_t>(attachment);
  topology.branch_attachment_id = topology.nodes[from].instance_id;
  // The branch runs in a straight line away from its main room: attached to room 2 with spacing 2
  // and side -1, its rooms lie at (4, -2) and (4, -4). Each hangs on the one before it.
  for (int64_t i = 1; i <= branch_rooms; ++i) {
    topology.append(
        request, {numbered("branch", i), ROLE_BRANCH, i, attachment * spacing, side * i * spacing},
        from);
    from = topology.nodes.size() - 1;
  }
  return topology;
}

// Lays out the one floor that is always the same.
FloorTopology FloorTopology::_boss_topology(const FloorRequest& request) {
  FloorTopology topology;
  topology.append(request, {"entry", ROLE_ENTRY, 0, 0, 0}, 0);
  topology.append(request, {"boss_preparation", ROLE_BOSS_PREPARATION, 1, kDefaultSpacing, 0}, 0);
  topology.append(request, {"boss", ROLE_BOSS, 2, 2 * kDefaultSpacing, 0}, 1);
  return topology;
}

// Draws whether the prince may leave from here, and how.
Value FloorTopology::_maybe_append_exit_point_topology(RngService& rng, const FloorRequest& request,
                                                       const Value& graph_rules, bool is_boss_floor,
                                                       Value& stream_records) {
  const double chance = std::clamp(request.document["exit_point_chance"].as_real(), 0.0, 1.0);
  // In ten-thousandths, so that 0.25 becomes 2500. The roll runs from 0 to 9999 and wins below the
  // gate, hence a gate of 10000 always wins; a chance that rounds to 0 ends here without a draw.
  const int64_t gate = std::lround(chance * 10000);
  Value record = Object{{"generated", false}, {"kind", ""}, {"chance_bp", gate}};
  if (is_boss_floor || gate <= 0) return record;

  // The same for every attempt at this floor, since it does not depend on how strong the enemies
  // are.
  const std::string context =
      TextFormat::fill("%s/floor/%d/exit-points", {request.exploration_id, request.floor_index});
  FloorStream stream(rng, FloorStream::STREAM_ROOM_PREFERRED, context);
  if (!stream.is_available()) {
    return FloorRules::_failure("rng_unavailable", "rng.exit_point",
                                "exit-point RNG stream is unavailable");
  }
  const int64_t roll = stream->next_bounded(10000);
  record.set("gate", gate);
  record.set("roll", roll);
  record.set("stable_context_id", context);
  if (roll < gate) {
    const auto& kinds = ExplorationExitRules::KINDS;
    const std::string_view kind = kinds[stream->next_bounded(kinds.size())];
    // A copy, because `append` may move the nodes to new storage and the id is read afterwards.
    // The exit point goes one spacing further from the main path: a tip at (4, -4) with spacing 2
    // gives (4, -6).
    const TopologyNode tip = nodes.back();
    const int64_t spacing =
        std::max<int64_t>(1, graph_rules.integer("coordinate_spacing", kDefaultSpacing));
    append(request,
           {EXIT_POINT_SLOT, ROLE_EXIT_POINT, 900 + tip.path_index, tip.x,
            tip.y + (tip.y >= 0 ? spacing : -spacing)},
           nodes.size() - 1);
    record.set("generated", true);
    record.set("kind", kind);
    record.set("title", ExplorationExitRules::title(kind));
    record.set("slot_id", EXIT_POINT_SLOT);
    record.set("parent_node_id", tip.node_id);
  }
  stream_records.push(stream._stream_record());
  return record;
}

void FloorTopology::append(const FloorRequest& request, TopologyNode node, size_t from) {
  node.node_id = request.id("node", node.slot_id);
  node.instance_id = request.id("room-instance", node.slot_id);
  if (nodes.empty()) nodes.reserve(kMostNodes);
  // Has to run before the push, while the size is still the place that the new node is about to
  // take. The first node gets no edge, and its `from` is ignored.
  if (!nodes.empty()) edges.emplace_back(from, nodes.size());
  nodes.push_back(std::move(node));
}
