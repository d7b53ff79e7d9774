/*
 * Furnishes freshly made floors with hidden and special rooms and checks that the result still
 * holds together. Each floor first gets its hidden room plan, then the special rooms are installed
 * on top, and the validators read the finished exploration. One test does this for 120 seeded runs
 * and compares graph, records and flags with each other; the others look at the frozen preview of
 * the boss floor, the limit on disguised beds and the place given to an annex. The random service
 * is passed along by reference, so the order of these steps decides what is drawn.
 */
#include <set>

#include "core/succeed.h"
#include "rooms/room_fixture.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/special_room_runtime.h"
#include "services/floors/boss_floor_preview.h"
#include "services/floors/floor_queries.h"
#include "services/floors/hidden_room_plan.h"
#include "services/floors/special_room_installation.h"
#include "services/rooms/special_room_rules.h"

namespace {

// New floors of the small campaign, with all that is hidden and special on them.
class FurnishedFloor : public RoomFixture {
 protected:
  // Both validators add to the same list, so an empty one means that neither found fault.
  static Value faults(const Value& exploration) {
    Value errors = Value::array();
    HiddenRoomRules::validate(exploration, errors);
    SpecialRoomRuntime::validate(exploration, errors);
    return errors;
  }
  static Value plain_floor(const std::string& dungeon, int64_t floor, int run) {
    // The random state goes in before the expedition starts, so that the floor itself depends on
    // the run and not just its furnishing.
    Value document = played::run_on_day(3);
    document.set("rng_streams", RngService(seed(run)).export_state());
    return played::with_expedition(document, content(), dungeon, floor)["chapter1"];
  }
  // Seeds are 32 characters long: 29 zeros and three digits, so run 7 ends in 107. Runs from 0 to
  // 899 keep that length.
  static std::string seed(int run) { return std::string(29, '0') + std::to_string(100 + run); }
  static void furnish(Value& chapter, RngService& rng) {
    chapter.change("exploration", [&](Value& exploration) {
      // The planner reads its chapter from a fresh run of the third day while the exploration of
      // this one is being changed.
      const Value planned = HiddenRoomPlan::initialize_floor(
          content(), rng, played::run_on_day(3)["chapter1"], exploration);
      EXPECT_TRUE(planned.flag("ok")) << planned.text("error");
    });
    // Copied only now, so that it contains the hidden room plan. Installing works on this copy and
    // on the chapter, whose flags count the disguises, so the copy has to be put back afterwards
    // or the rooms would be lost.
    Value exploration = chapter["exploration"];
    const Value installed =
        SpecialRoomInstallation::install_floor(content(), rng, chapter, exploration);
    EXPECT_TRUE(installed.flag("ok")) << installed.text("error");
    chapter.set("exploration", exploration);
  }
};

TEST_F(FurnishedFloor, IsSoundAndHoldsWhatWasPlanned) {
  std::set<std::string> kinds;
  std::set<std::string> outcomes;
  int disguises = 0;
  // Floors 2 to 5 come in turn, and odd runs go to the goblin camp: run 5 makes its floor 3. The
  // camp thus gets floors 3 and 5, the empty dungeon id 2 and 4.
  for (int run = 0; run < 120; ++run) {
    const std::string dungeon = run % 2 ? "dungeon_ch1_goblin_camp" : "";
    const Value plain = plain_floor(dungeon, 2 + run % 4, run);
    Value chapter = plain;
    RngService rng(seed(run));
    furnish(chapter, rng);
    const Value exploration = chapter["exploration"];
    const Value graph = exploration["current_floor_graph"];
    ASSERT_EQ(faults(exploration), Value::array()) << run;
    // Furnishing changes the graph, so its hash has to be taken anew, while the hash of the bare
    // floor is kept beside it. The untouched copy in plain supplies that older value.
    EXPECT_EQ(FloorQueries::_hash_graph(graph)["hash"], graph["graph_hash"]);
    EXPECT_EQ(graph["special_base_graph_hash"],
              plain["exploration"]["current_floor_graph"]["graph_hash"]);
    EXPECT_EQ(graph["node_count"], graph["nodes"].size());
    // Added rooms must be joined to the rest: as many nodes can be reached from the entry as the
    // graph has.
    EXPECT_EQ(
        FloorQueries::_reachable_ids(exploration.text("entry_node_id"), graph["adjacency"]).size(),
        graph["nodes"].size());
    outcomes.insert(exploration["hidden_room"].text("outcome"));

    int special = 0;
    int beds = 0;
    int traps = 0;
    for (const auto& [id, node] : graph["nodes"].members()) {
      if (node.has("special_room_kind")) {
        ++special;
        kinds.insert(node.text("special_room_kind"));
        EXPECT_FALSE(node["definition_snapshot"].flag("special_schedule_only"));
      }
      beds += node.text("room_kind") == "recovery";
      traps += node.has("disguised_rest");
    }
    // The flag counts as 0 or 1, so a floor has at most one special room, and has it exactly when
    // the record says so.
    EXPECT_EQ(special, SpecialRoomRules::current_record(exploration).flag("spawned"));
    // A floor with a disguised rest needs at least two nodes of the recovery kind.
    EXPECT_TRUE(traps == 0 || beds > 1) << run;
    // Rolls are kept under the floor's number written as text, such as "3".
    const Value roll =
        exploration["special_rooms"]["disguise_rolls"][exploration["current_floor"].to_text()];
    for (const auto& [id, node] : graph["nodes"].members()) {
      if (!id.ends_with("/quiet-rest")) continue;
      EXPECT_EQ(node["status"], graph["nodes"][roll.text("node_id")]["status"]) << "it is a copy";
    }
    // Each run starts from a fresh chapter, so its count covers this floor alone.
    EXPECT_EQ(traps, chapter["flags"].integer("special_disguise_count"));
    disguises += traps;

    // A floor is furnished once.
    const Value state = rng.export_state();
    Value again = exploration;
    succeed(SpecialRoomInstallation::install_floor(content(), rng, chapter, again));
    EXPECT_EQ(again, exploration);
    // Equal states show that the second call drew nothing, not merely that it changed nothing on
    // the floor.
    EXPECT_EQ(rng.export_state(), state);
  }
  // Lower bounds over the 120 runs. They make sure that the checks in the loop met real variety
  // and did not pass on floors without anything special.
  EXPECT_GT(disguises, 2);
  EXPECT_GT(kinds.size(), 4u);
  EXPECT_GE(outcomes.size(), 4u);
}

TEST_F(FurnishedFloor, KeepsTheBossFloorAsItWasMade) {
  Value chapter = plain_floor("dungeon_ch1_goblin_camp", 3, 1);
  Value exploration = chapter["exploration"];
  const Value request = Object{{"exploration_id", exploration["exploration_id"]},
                               {"exploration_type", "dungeon"},
                               {"dungeon_id", "dungeon_ch1_goblin_camp"},
                               {"floor_index", 4},
                               {"strength_stage", 0},
                               {"preboss_elite_count", 0},
                               {"generation_strategy_version", 3},
                               {"survivor_boon_due", true}};
  RngService rng(seed(1));
  // Succeeds even when there is nothing to freeze yet; whether a preview was made shows only in
  // the exploration.
  const auto freeze = [&] {
    EXPECT_EQ(BossFloorPreview::freeze(content(), rng, chapter, exploration, request),
              (Object{{"ok", true}}));
    return exploration["boss_floor_preview"];
  };
  // The exploration still stands on floor 3, which is too early. On floor 4 the preview is made,
  // with a graph for floor 6 although the request says 4.
  EXPECT_EQ(freeze(), Object{});
  exploration.set("current_floor", 4);
  const Value preview = freeze();
  EXPECT_EQ(preview["graph"]["floor_index"], 6);
  EXPECT_FALSE(preview["disguise_roll"].empty());
  EXPECT_EQ(exploration["current_floor"], 4);
  Value errors = Value::array();
  BossFloorPreview::validate(exploration, errors);
  EXPECT_EQ(errors, Value::array());
  exploration.set("current_floor", 5);
  // The service has moved on since floor 4, so an equal preview on floor 5 shows that the first
  // one was kept.
  EXPECT_EQ(freeze(), preview);
}

TEST_F(FurnishedFloor, DisguisesOnlyTwoBedsInARun) {
  for (int run = 0; run < 60; ++run) {
    Value chapter = plain_floor("dungeon_ch1_goblin_camp", 2, run);
    // Starts as if two beds had been disguised before. The roll for this floor is still recorded,
    // but it names no node, and the count stays at 2.
    chapter.set("flags", "special_disguise_count", 2);
    RngService rng(seed(run));
    furnish(chapter, rng);
    const Value roll = chapter["exploration"]["special_rooms"]["disguise_rolls"]["2"];
    EXPECT_EQ(roll["node_id"], "");
    EXPECT_EQ(chapter["flags"]["special_disguise_count"], 2);
  }
}

TEST(AnnexPosition, IsTheNearestFreeOne) {
  Value nodes = Object{};
  // Fills the column x = 3 from y = -2 to 1. Starting at y = 0, side 1 finds 1 taken and settles
  // on 2, while side -1 passes -1 and -2 and settles on -3.
  for (int64_t y = -2; y <= 1; ++y) {
    nodes.set("room" + std::to_string(y), "position", Object{{"x", 3}, {"y", y}});
  }
  const auto place = [&](int64_t side) {
    return SpecialRoomInstallation::_annex_position(nodes, Object{{"x", 3}, {"y", 0}}, side);
  };
  EXPECT_EQ(place(1), (Object{{"x", 3}, {"y", 2}}));
  EXPECT_EQ(place(-1), (Object{{"x", 3}, {"y", -3}}));
}

}  // namespace
