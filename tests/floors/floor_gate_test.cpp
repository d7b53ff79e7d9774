/*
 * Damages sound floors bit by bit and compares what FloorGraphGenerator::validate_graph reports
 * with the exact text expected. The damages are small functions, built by helpers such as set, put
 * and join, that wait in a table; expect_faults generates one floor, applies each function to a
 * fresh copy, signs the copy again and reads the errors through faults. Signing has to come after
 * the change, or the hash would be reported along with the fault itself. The last test leaves the
 * signing out to show that the hash alone gives a change away.
 */
#include <functional>

#include "floors/floor_fixture.h"

namespace {

using Change = std::function<void(Value& graph)>;

// Builds an instance ID from the exploration and the floor number 2 that request asks for by
// default. An empty slot gives the bare prefix, which faults uses to shorten the errors. It fits
// no other floor, so the boss test has a helper of its own.
std::string room(const std::string& slot) {
  return "room-instance/exploration/run-a1/0003/floor-0002/" + slot;
}

// Writes one value into the graph.
template <class... Args>
Change set(const Args&... args) {
  // Copies the arguments into the function, because it runs later, in expect_faults, when
  // temporaries such as the result of room() are long gone.
  return [=](Value& graph) { graph.set(args...); };
}

// Writes one value into a room.
template <class... Args>
Change put(const std::string& slot, const Args&... args) {
  // With a single argument and no field name, the value takes the place of the whole room, as in
  // put("branch-01", nullptr).
  return [=](Value& graph) { graph.set("nodes", room(slot), args...); };
}

// Joins the rooms as the edges have it, after these were changed.
Change join(Change change) {
  // The adjacency is rebuilt after the change, from the edges as they are then. Without this a
  // case about, say, a node with too many neighbours would also report that the adjacency does not
  // match.
  return [=](Value& graph) {
    change(graph);
    graph.set("adjacency", FloorGraphGenerator::_build_adjacency(graph["nodes"], graph["edges"]));
  };
}

// Both ends are slots of floor 2, turned into full instance IDs here. They need not exist or
// differ, so faulty edges can be made too.
Value edge(const std::string& id, const std::string& from, const std::string& to) {
  return Object{{"edge_id", id}, {"from", room(from)}, {"to", room(to)}};
}

// The edge goes to the end of the list. The floor of the first test has six edges, so errors about
// the new one name edges[6].
Change add_edge(const std::string& from, const std::string& to) {
  return join([=](Value& graph) { graph.push("edges", edge("edge/new", from, to)); });
}

// What is done to a sound floor, and what the gate then says. "…" stands for all that follows from
// the faults before it.
struct Damage {
  Change change;
  // One error a line, as path, colon and message, with "~" for the room prefix. An empty text
  // means that the gate must accept the change.
  std::string faults;
};

class FloorGateTest : public FloorFixture {
 protected:
  // The gate's errors, a line each, with short names for the rooms.
  static std::string faults(const Value& graph, const Value& request) {
    const std::string rooms = room("");
    std::string text;
    // Keeps the errors in the order in which the gate gives them, so the expected texts depend on
    // that order as well.
    for (const Value& error : FloorGraphGenerator::validate_graph(graph, request)["errors"]) {
      text += error.text("path") + ": " + error.text("message") + "\n";
    }
    // Goes on until no prefix is left, and ends because "~" does not contain one.
    // "graph.nodes.room-instance/exploration/run-a1/0003/floor-0002/main-01.node_id" becomes
    // "graph.nodes.~main-01.node_id". IDs of another floor stay long.
    for (size_t at; (at = text.find(rooms)) != text.npos;) text.replace(at, rooms.size(), "~");
    return text;
  }

  // Signs each damaged floor anew, so that only what is wrong with the floor itself shows.
  static void expect_faults(const Value& request, const char* seed,
                            const std::vector<Damage>& damages) {
    const Value floor = generate(request, seed)["graph"];
    // The floor has to be sound before anything is done to it, or the errors found later could not
    // be put down to the damage.
    EXPECT_EQ(faults(floor, request), "");
    for (const auto& [change, expected] : damages) {
      // A fresh copy for each case, so that damages do not add up.
      Value graph = floor;
      change(graph);
      // Where a change puts a fraction into the graph, as with the position 2.5, signing cannot
      // help: the gate still reports that such values are forbidden.
      graph.set("graph_hash", FloorGraphGenerator::_hash_graph(graph)["hash"]);
      const std::string found = faults(graph, request);
      // Without "…" find gives npos, and substr(0, npos) keeps both texts whole, so they must be
      // equal to the last letter. With it both are cut at the same byte, and the errors that
      // follow do not count.
      const size_t end = expected.find("…");
      EXPECT_EQ(found.substr(0, end), expected.substr(0, end));
    }
  }
};

// entry - main-01 (recovery) - main-02 (teaches a skill) - main-03 (the guard) - exit
//            |
//        branch-01 - exit-point-01
TEST_F(FloorGateTest, FindsEveryFaultOfAFloor) {
  // The chance of 1.0 makes sure of the exit point. One skill room counted before and the one at
  // main-02 make two, which is the limit. The minimum of one recovery room is met by main-01
  // alone, so changing its kind breaks the rule. "skill_a" and "room_used" are there for the cases
  // that put a learned skill or an excluded room into the floor.
  const Value asked = request(Object{{"exit_point_chance", 1.0},
                                     {"skill_special_room_count", 1},
                                     {"minimum_combat_rooms", 1},
                                     {"minimum_recovery_rooms", 1},
                                     {"learned_skill_ids", Value::array({"skill_a"})},
                                     {"excluded_room_ids", Value::array({"room_used"})}});
  // The seed has to give the floor drawn above, since the cases name its slots and count its
  // edges. There are six, numbered 0 to 5: edge 3 joins the guard to the exit and edge 5 the
  // branch to the exit point. Three unresolved rooms lie between entry and exit, so a shortcut
  // from the entry to main-03 leaves one, below the two required. A change in the generator that
  // draws another floor from this seed upsets the whole table.
  expect_faults(
      asked, "00000000000000000000000000000016",
      {
          {set("graph_schema_version", 2),
           "graph.graph_schema_version: unsupported graph schema version\n"},
          {set("strength_stage", 1),
           "graph.strength_stage: graph does not match generation request\n"},
          {set("minimum_combat_rooms", 0),
           "graph.minimum_combat_rooms: graph does not match its required room count\n"},
          {set("excluded_room_ids_snapshot", Value::array()),
           "graph.excluded_room_ids_snapshot: excluded room IDs do not match generation request\n"},
          {set("excluded_once_per_exploration_room_ids_snapshot", nullptr),
           "graph.excluded_once_per_exploration_room_ids_snapshot: once-per-exploration room IDs "
           "do not match generation request\n"},
          {set("learned_skill_ids_snapshot", Value::array({"skill_b"})),
           "graph.learned_skill_ids_snapshot: learned skill IDs do not match generation "
           "request\n"},
          {set("room_category_weights_snapshot", Value::array()),
           "graph.room_category_weights_snapshot: room category weights must be snapshotted as an "
           "object\n"},
          {set("room_category_weights_snapshot", "combat", -1),
           "graph.room_category_weights_snapshot.combat: room category weight must be a "
           "non-negative integer\n"},
          {set("skill_special_room_count_before", 0),
           "graph.skill_special_room_count_before: skill-special count does not match generation "
           "request\n"},
          {set("skill_special_room_count_after", 1),
           "graph.skill_special_room_count_after: skill-special count does not match generated "
           "nodes\n"},
          {set("graph_rules_snapshot", "maximum_degree", 4),
           "graph.graph_rules_snapshot: structural graph rule violates the frozen Phase 5 "
           "bounds\n"},
          {set("graph_rules_snapshot", "budget_min_nodes", 7),
           "graph.nodes: node count is outside the legal floor range (independent exit-point nodes "
           "excluded)\n"},
          {set("node_count", 6), "graph.node_count: node_count does not match nodes object\n"},
          {put("main-01", "instance_id", "Other"),
           "graph.nodes.~main-01.instance_id: dictionary key must equal room instance ID\n"
           "graph.nodes.~main-01.instance_id: room instance ID is not stable/canonical\n"},
          {put("main-01", "node_id", "Main 1"),
           "graph.nodes.~main-01.node_id: node ID is not stable/canonical\n"},
          {[](Value& graph) {
             // The ID is read from the damaged graph itself, so a plain put, whose values are
             // fixed beforehand, would not do. The gate reports the second room that bears the ID.
             graph.set("nodes", room("main-02"), "node_id",
                       graph["nodes"][room("main-01")]["node_id"]);
           },
           "graph.nodes.~main-02.node_id: duplicate node ID\n"},
          {put("main-01", "position", "x", 2.5),
           "graph.nodes.~main-01.position: position must use integer x/y coordinates\n"
           "graph.graph_hash: floating-point values are forbidden in persistent state\n"},
          {put("main-02", "position", "x", 2),
           "graph.nodes.~main-02.position: node positions "
           "overlap\n"},
          {put("main-01", "encounter_id", 7),
           "graph.nodes.~main-01.encounter_id: field must be a string\n"},
          {put("branch-01", "definition_snapshot", nullptr),
           "graph.nodes.~branch-01.definition_snapshot: room definition must be snapshotted\n"},
          {put("main-01", "reward_selection", nullptr),
           "graph.nodes.~main-01.reward_selection: selection result must be snapshotted\n"},
          {put("branch-01", "room_id", "room_used"),
           "graph.nodes.~branch-01.room_id: excluded room was generated\n"},
          {[](Value& graph) {
             // Both rooms need the same room ID and the limit. The error names main-01 although
             // branch-01 is written last, because the gate comes to branch-01 first.
             for (const char* slot : {"main-01", "branch-01"}) {
               graph.set("nodes", room(slot), "room_id", "room_once");
               // The limit is read from the snapshot that the floor carries, so no definition in
               // the content has to change.
               graph.set("nodes", room(slot), "definition_snapshot", "once_per_run", true);
             }
           },
           "graph.nodes.~main-01.room_id: once-limited room is duplicated on the generated "
           "floor\n"},
          {put("branch-01", "room_selection", "selection_mode", "room_kind_then_definition_weight"),
           "graph.nodes.~branch-01.room_selection.room_kind_selection: category-first room "
           "selection must snapshot the room-kind roll\n"},
          {put("branch-01", "room_selection",
               Object{{"selection_mode", "room_kind_then_definition_weight"},
                      {"room_kind_selection", Object{{"selected_id", "event"}}}}),
           "graph.nodes.~branch-01.room_selection.room_kind_selection: selected room kind does not "
           "match the chosen category\n"},
          {put("main-02", "definition_snapshot", "learn_skill_id", "skill_a"),
           "graph.nodes.~main-02.room_id: skill-special room grants an already learned skill\n"},
          {put("branch-01", "definition_snapshot", "benefit_room", true),
           "graph.benefit_room_count: floor benefit budget does not match room instances\n"},
          {put("main-01", "room_kind", "event"),
           "graph.nodes: graph does not contain the required number of recovery rooms\n"},
          {put("branch-01", "definition_snapshot", "counts_toward_elite_cap", true), ""},
          {[](Value& graph) {
             // The request counts no elites from earlier floors, so these three exceed the limit
             // of two, while the single one in the case above passes.
             for (const char* slot : {"main-01", "main-03", "branch-01"}) {
               // Marks the rooms by this flag and leaves their room_kind alone. Another kind at
               // main-03 would also cost the exit its guard, and another at main-01 the floor its
               // recovery room.
               graph.set("nodes", room(slot), "definition_snapshot", "counts_toward_elite_cap",
                         true);
             }
           },
           "graph.nodes: floors one through five contain more than two cumulative elite rooms\n"},
          {[](Value& graph) {
             // One skill room from before, main-02 and now branch-01 make three, one more than an
             // exploration may have.
             graph.set("nodes", room("branch-01"), "room_kind", "skill_special");
             // The stored count has to follow, or the gate would also report that it does not
             // match the rooms.
             graph.set("skill_special_room_count_after", 3);
           },
           "graph.nodes: an exploration contains more than two cumulative skill-special rooms\n"},
          {put("main-03", "room_kind", "event"),
           "graph.nodes: graph does not contain the required number of battle rooms\n"
           "graph.nodes: ordinary floors require at least one combat room\n"
           "graph.exit_node_id: exit has no ordinary battle room guard\n"},
          {put("main-03", "room_kind", "elite"),
           "graph.exit_node_id: exit has no ordinary battle room guard\n"},
          {set("entry_node_id", "nowhere"), "graph.entry_node_id: entry node is absent\n"},
          {set("exit_node_id", "nowhere"),
           "graph.exit_node_id: exit node is absent\n"
           "graph.exit_node_id: exit has no ordinary battle room guard\n"},
          {put("main-01", "role", "entry"),
           "graph.nodes: graph must contain exactly one entry role\n"},
          {put("exit", "role", "main"),
           "graph.nodes: random floor must contain exactly one exit role\n"},
          {set("edges", 0, "edge_id", "Edge 1"),
           "graph.edges[0].edge_id: edge ID is invalid or duplicated\n"},
          {[](Value& graph) { graph.push("edges", 7); },
           "graph.edges[6]: edge must be an object\n"},
          {add_edge("main-01", "main-01"),
           "graph.edges[6]: edge endpoints must be distinct existing nodes\n"
           "graph.adjacency: adjacency snapshot does not match edges\n"},
          {add_edge("main-02", "main-01"),
           "graph.edges[6]: duplicate undirected edge\n"
           "graph.adjacency: adjacency snapshot does not match edges\n"},
          {add_edge("main-01", "main-03"), "graph.adjacency.~main-01: node degree exceeds three\n"},
          {add_edge("entry", "main-03"),
           "graph: entry-to-exit shortest path must contain two to four unresolved rooms\n"},
          {join([](Value& graph) { graph.erase("edges", 5); }),
           "graph.adjacency.~exit-point-01: isolated node is forbidden\n"
           "graph.adjacency.~exit-point-01: exit-point node must be a degree-one leaf\n"
           "graph: graph is not fully connected\n"},
          {join([](Value& graph) { graph.erase("edges", 3); }),
           "graph.adjacency.~exit: isolated node is forbidden\n"
           "graph.exit_node_id: exit has no ordinary battle room guard\n"
           "graph: graph is not fully connected\n"
           "graph.exit_node_id: exit is unreachable\n"},
          {put("exit-point-01", "role", "branch"),
           "graph.nodes.~exit-point-01: exit-point node must use the exit_point role\n"},
          {put("exit-point-01", "room_id", "room_a"),
           "graph.nodes.~exit-point-01.room_id: independent exit-point node must not reference an "
           "authored room\n"},
          {put("exit-point-01", "definition_snapshot", "options", Value::array({"stay"})),
           "graph.nodes.~exit-point-01.definition_snapshot: exit-point room must offer no "
           "choices\n"},
          {put("exit-point-01", "exit_point", "kind", "ladder"),
           "graph.nodes.~exit-point-01.exit_point: exit-point node must carry a valid exit kind\n"},
          {join(set("edges", 5, "from", room("entry"))),
           "graph.adjacency.~exit-point-01: exit-point leaf must not attach to the entry or "
           "Boss\n"},
          {[](Value& graph) { graph.push("branch_node_ids", room("exit-point-01")); },
           "graph.nodes.~exit-point-01: exit-point leaf must not be claimed by the main path or "
           "branch lists\n"},
          {set("exit_point_node_ids", Value::array()),
           "graph.exit_point_node_ids: exit-point node list does not match the generated nodes\n"},
          {[](Value& graph) {
             const Value exit_point = graph["nodes"][room("exit-point-01")];
             // The copy keeps its own instance ID, node ID and position, which explains the errors
             // about the key, the duplicate and the overlap. The place it takes has two neighbours
             // and stands in the branch list, neither of which is allowed for an exit point.
             graph.set("nodes", room("branch-01"), exit_point);
             // Both rooms are listed, so that the list agrees with the nodes and the error about
             // it stays away.
             graph.set("exit_point_node_ids",
                       Value::array({room("branch-01"), room("exit-point-01")}));
           },
           "graph.nodes.~branch-01.instance_id: dictionary key must equal room instance ID\n"
           "graph.nodes.~exit-point-01.node_id: duplicate node ID\n"
           "graph.nodes.~exit-point-01.position: node positions overlap\n"
           "graph.adjacency.~branch-01: exit-point node must be a degree-one leaf\n"
           "graph.nodes.~branch-01: exit-point leaf must not be claimed by the main path or branch "
           "lists\n"
           "graph.nodes: a floor may contain at most one independent exit-point node\n"},
          {set("branch_node_ids", "branch-01"),
           "graph.branch_node_ids: branch node IDs must be an array\n"
           "graph.branch_node_ids: random floor must have a one-to-three-room branch\n"},
          {[](Value& graph) { graph.push("branch_node_ids", room("branch-01")); },
           "graph.branch_node_ids: branch IDs must be unique existing nodes\n"},
          {set("adjacency", nullptr), "graph.adjacency: adjacency snapshot must be an object\n"},
          {set("adjacency", room("main-02"), Value::array({room("main-03"), room("main-01")})),
           "graph.adjacency: adjacency snapshot does not match edges\n"},
          {set("nodes", nullptr),
           "graph.nodes: nodes must be an object keyed by room instance ID\n…"},
          {set("edges", nullptr), "graph.edges: edges must be an array\n…"},
          {put("branch-01", nullptr), "graph.nodes.~branch-01: node must be an object\n"},
      });
}

// A boss floor is a fixed chain of entry, preparation and boss, and is held to rules of its own
// instead of those for branches and guards on ordinary floors.
TEST_F(FloorGateTest, FindsEveryFaultOfABossFloor) {
  const auto boss_room = [](const std::string& slot) {
    // Same form as room(), but with floor number 6, as the request below asks. faults does not
    // shorten this prefix, and none of the texts expected here names a room.
    return "room-instance/exploration/run-a1/0003/floor-0006/" + slot;
  };
  // Preparation and boss are the two benefit rooms. Taking the mark from one of them breaks both
  // the stored count and the rule that there be exactly two.
  expect_faults(
      request(Object{{"floor_index", 6}}), kSeed,
      {
          {set("nodes", boss_room("boss"), "definition_snapshot", "benefit_room", false),
           "graph.benefit_room_count: floor benefit budget does not match room instances\n"
           "graph.nodes: boss preparation and reward must occupy exactly two benefit nodes\n"},
          {set("nodes", boss_room("boss_preparation"), "role", "main"),
           "graph.nodes: Boss floor requires one preparation room and one Boss room\n"},
          {join([=](Value& graph) {
             // Written out because edge() would name rooms of floor 2. The shortcut makes a third
             // edge in a chain of two, and it shortens the way from entry to boss to a single
             // edge, so two rules break at once.
             graph.push("edges", Object{{"edge_id", "edge/new"},
                                        {"from", boss_room("entry")},
                                        {"to", boss_room("boss")}});
           }),
           "graph.edges: Boss floor must be the fixed three-node chain\n"
           "graph: Boss floor path must have two edges\n"},
          {set("branch_node_ids", Value::array({boss_room("boss")})),
           "graph.branch_node_ids: fixed Boss floor has no branch\n"},
      });
}

// Whatever changes in a stored floor shows, even where no rule is broken.
TEST_F(FloorGateTest, NoticesAnyChangeByTheHash) {
  const Value asked = request();
  Value graph = generate(asked)["graph"];
  // A room may well be resolved, so no rule objects. The graph is not signed again here, and the
  // old hash no longer fits.
  graph.set("nodes", room("main-01"), "status", "resolved");
  EXPECT_EQ(faults(graph, asked),
            "graph.graph_hash: graph hash is missing or does not match canonical graph data\n");
  // The other way round: the floor is untouched and its hash holds, but it was made for floor 2
  // and is checked against a request for floor 3.
  EXPECT_EQ(faults(generate(asked)["graph"], request(Object{{"floor_index", 3}})),
            "graph.floor_index: graph does not match generation request\n");
}

}  // namespace
