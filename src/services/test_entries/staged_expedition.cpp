/*
 * Builds an exploration by hand, so that a run can begin in the middle of one. The constructor
 * makes a bare state, `make_floor` gives it a graph with the prince at the entry, and `stand_in`
 * or `enter_room` take him further. All of this gathers in `state` and `rng`; of the run, only
 * `enter_room` replaces the chapter. `put_into` comes last, because whatever changes afterwards
 * doesn't reach the run.
 */
#include "services/test_entries/staged_expedition.h"

#include "core/json.h"
#include "core/log.h"
#include "services/documents/expedition_skill_rules.h"
#include "services/documents/exploration_state.h"
#include "services/exploration/stamina_supplies.h"
#include "services/floors/floor_graph_generator.h"
#include "services/floors/hidden_room_plan.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/special_room_rules.h"

namespace {

constexpr char kWilderness[] = "dungeon_ch1_wilderness_depths";

}  // namespace

// Keeps a reference to `content`, which must outlive this object. The party comes from the run's
// chapter, so the run needs its chapter before this.
StagedExpedition::StagedExpedition(const ContentDB& content, const Value& run,
                                   const std::string& id, const std::string& dungeon_id,
                                   const std::string& seed)
    : state(ExplorationState::create(id, dungeon_id == kWilderness ? "wilderness" : "dungeon",
                                     dungeon_id, content.get_content_version(), 1,
                                     run.integer("battle_rules_version"), Object{},
                                     run["chapter1"]["party"])),
      rng(seed),
      content_(content) {}

bool StagedExpedition::make_floor(int64_t floor) {
  const Value request = Object{{"exploration_id", state["exploration_id"]},
                               {"exploration_type", state["exploration_type"]},
                               {"dungeon_id", state["dungeon_id"]},
                               {"floor_index", floor},
                               {"strength_stage", 0},
                               {"preboss_elite_count", 0},
                               {"generation_strategy_version", 3}};
  const Value made = FloorGraphGenerator::generate(content_, rng, request);
  // A failure leaves `state` with the floor it had, so a caller has to stop here and not go on
  // with `stand_in`.
  if (!made.flag("ok")) {
    Log::error("Feature UI fixture graph: " + Json::write(made));
    return false;
  }
  const Value graph = made["graph"];
  // Floor, graph and current room change together, since `stand_in` looks up its nodes in whatever
  // graph is current.
  state.set_all({{"current_floor", floor},
                 {"current_floor_graph", graph},
                 {"entry_node_id", graph["entry_node_id"]},
                 {"exit_node_id", graph["exit_node_id"]},
                 {"current_room_instance_id", graph["entry_node_id"]}});
  return true;
}

Value StagedExpedition::furnish(const ContentDB& content, RngService& rng, const Value& chapter,
                                Value& exploration) {
  exploration.set("exit_points", ExplorationState::no_exits());
  // The first failure is returned as it came, and `exploration` then keeps what the earlier steps
  // did to it.
  for (const auto initialize : {StaminaSupplies::initialize_floor, HiddenRoomPlan::initialize_floor,
                                ExplorationExitRules::initialize_floor}) {
    const Value done = initialize(content, rng, chapter, exploration);
    if (!done.flag("ok")) return done;
  }
  const Value scheduled = SpecialRoomRules::ensure_floor(content, rng, exploration);
  if (!scheduled.flag("ok")) return scheduled;
  const Value floor = exploration["current_floor"];
  exploration.change("special_rooms", [&](Value& special) {
    // A floor is listed once even when it is furnished twice: a second call for floor 1 finds 1 in
    // the list and adds nothing.
    if (!special["installed_floors"].contains(floor)) special.push("installed_floors", floor);
    special.set("active_node_id", "");
  });
  return ExpeditionSkillRules::initialize(exploration);
}

void StagedExpedition::stand_in(const std::string& room_id) {
  Value all = Value::array();
  Value others = Value::array();
  // With nodes a, b and c and the room b, a and c become resolved, while b keeps the status that
  // its graph gave it. b still counts as discovered and cleared, but not as resolved. `room_id`
  // has to be a node of this graph, or no room would be left open.
  for (const std::string& id : state["current_floor_graph"]["nodes"].names()) {
    all.push(id);
    if (id == room_id) continue;
    others.push(id);
    state.set("current_floor_graph", "nodes", id, "status", "resolved");
  }
  state.set_all({{"current_room_instance_id", room_id},
                 {"discovered_node_ids", all},
                 {"cleared_node_ids", all},
                 {"resolved_node_ids", others}});
}

bool StagedExpedition::enter_room(Value& run) {
  const Value entered = RoomResolver::begin(content_, run["chapter1"], state);
  if (!entered.flag("ok")) {
    Log::error(Json::write(entered));
    return false;
  }
  // The chapter that comes back holds the exploration as well, so both copies are taken from it
  // and stay in step. After a failure neither has changed.
  run.set("chapter1", entered["chapter1"]);
  state = entered["chapter1"]["exploration"];
  return true;
}

void StagedExpedition::put_into(Value& run) {
  // One export serves the exploration, its rewards and the run, so all three go on from the same
  // point. `state` gets its streams before it goes into the run.
  const Value streams = rng.export_state();
  state.set("exploration_rng_state", streams);
  state.set("reward_rng_state", streams);
  run.set("chapter1", "exploration", state);
  run.set("rng_streams", streams);
}
