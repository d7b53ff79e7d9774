/*
 * Lays out dungeon floors and fills them, each test starting from a topology whose coordinates are
 * known. Layouts are drawn at random until the wanted one turns up; that topology is then given an
 * exit point, handed to the benefit budget, or used to settle special rooms and reserved kinds.
 * Topologies and plans are boiled down to one line of text, so that a single comparison covers
 * places and contents together. The random services start from a fixed seed, which lets the
 * expected texts be written out in full.
 */
#include "core/json.h"
#include "floors/floor_fixture.h"
#include "services/floors/floor_benefit_budget.h"
#include "services/floors/floor_topology.h"
#include "services/floors/special_overrides.h"

namespace {

class FloorPlanTest : public FloorFixture {
 protected:
  // Draws layouts until one has rooms at just these places: "main-03 6,0" ends that list.
  static FloorTopology find_topology(const FloorRequest& floor, int64_t nodes, const Value& rules,
                                     const std::string& places) {
    // The service starts from the same seed on each try, so only the stream's name, "try/0" to
    // "try/999", makes the layouts differ. The search therefore ends at the same layout each time,
    // and a change in how layouts are drawn may need more tries or find none.
    for (int i = 0; i < 1000; ++i) {
      RngService rng(kSeed);
      FloorStream stream(rng, FloorStream::STREAM_LAYOUT_PREFERRED, "try/" + std::to_string(i));
      FloorTopology found = FloorTopology::_random_topology(floor, nodes, nodes, rules, stream);
      // Holds for the layouts that are thrown away, too: each has to take at least four raw draws
      // from its stream.
      EXPECT_GE(stream->get_raw_draw_count(), 4);
      if (describe(found) == places) return found;
    }
    // This marks the test as failed but does not stop it, so the caller goes on with an empty
    // topology.
    ADD_FAILURE() << "no layout has " << places;
    return {};
  }

  static std::string describe(const FloorTopology& topology) {
    std::string text;
    // Nodes are told in the order in which the topology holds them, so a comparison fixes that
    // order as well as the places. The space after the last node is part of the text, and expected
    // strings need it.
    for (const TopologyNode& node : topology.nodes) {
      text += node.slot_id + " " + std::to_string(node.x) + "," + std::to_string(node.y) + " ";
    }
    return text;
  }

  // What a plan puts into each slot, in short.
  static std::string describe(const Value& plan) {
    std::string text;
    std::vector<std::string> slots = plan.names();
    // Sorting makes the text independent of the order in which the plan was filled: branch slots
    // come first, then entry, then main.
    std::ranges::sort(slots);
    for (const std::string& slot : slots) {
      const std::string& id = plan[slot].text("room_id");
      const Value room = content().get_definition("rooms", id);
      const std::string& kind = room.text("room_kind");
      // Which reward was drawn does not matter here, so benefit rooms share one word. Recovery
      // rooms keep their own kind even when they are flagged as a benefit, because the plans count
      // them apart.
      const bool is_reward = room.flag("benefit_room") && kind != "recovery";
      text += slot + " " + (is_reward ? "reward" : kind) + " ";
    }
    return text;
  }

  // Plans a floor without elite rooms, which are rewards and battles in one.
  static Value reserve(Value asked, const FloorTopology& topology,
                       const Value& scheduled = Object{}) {
    asked.set("reserved_quest_elites", 2);
    // A new service for each plan keeps the cases independent: none of them starts where the draws
    // of an earlier one ended.
    RngService rng(kSeed);
    Value records = Value::array();
    const FloorRequest floor(asked);
    return FloorBenefitBudget::reserve(content(), rng,
                                       content().get_definition("dungeons", floor.dungeon_id),
                                       floor, topology, scheduled, floor.base_context(), records);
  }
};

TEST_F(FloorPlanTest, LaysOutAWayWithOneBranchAndAnExitAtItsTip) {
  const FloorRequest floor(request(Object{{"exit_point_chance", 1.0}}));
  const Value rules = Object{{"coordinate_spacing", 3}};
  // Seven nodes are the entry, three main rooms, the exit and two branch rooms. The spacing of 3
  // shows in both directions: main rooms are 3 apart in x, and the branch leaves main-02 at 6,0 in
  // steps of 3 in y.
  FloorTopology topology = find_topology(floor, 7, rules,
                                         "entry 0,0 main-01 3,0 main-02 6,0 main-03 9,0 exit 12,0 "
                                         "branch-01 6,-3 branch-02 6,-6 ");
  EXPECT_EQ(topology.branch_attachment_id.as_text(), floor.id("room-instance", "main-02"));

  RngService rng(kSeed);
  Value records = Value::array();
  const Value record =
      topology._maybe_append_exit_point_topology(rng, floor, rules, false, records);
  // A reference into the topology's own list, so it has to be read before the topology is replaced
  // by the boss floor further down.
  const TopologyNode& leaf = topology.nodes.back();
  EXPECT_EQ(leaf.slot_id, "exit-point-01");
  EXPECT_EQ(leaf.path_index, 902);
  // One more step of 3 beyond the tip of the branch: branch-02 stands at 6,-6, so the leaf comes
  // to 6,-9.
  EXPECT_EQ(std::pair(leaf.x, leaf.y), std::pair(int64_t{6}, int64_t{-9}));
  EXPECT_EQ(record.text("parent_node_id"), floor.id("node", "branch-02"));
  EXPECT_EQ(records[0]["after"].integer("raw_draw_count"), 2);

  // The boss floor has none, and nothing is drawn for it.
  topology = FloorTopology::_boss_topology(floor);
  // The chance of 1.0 is still reported, as 10000, although nothing is generated. The list of
  // records is the one used above and must keep its single entry.
  EXPECT_EQ(topology._maybe_append_exit_point_topology(rng, floor, rules, true, records),
            (Object{{"generated", false}, {"kind", ""}, {"chance_bp", 10000}}));
  EXPECT_EQ(records.size(), 1);
  EXPECT_EQ(describe(topology), "entry 0,0 boss_preparation 2,0 boss 4,0 ");
}

TEST_F(FloorPlanTest, BalancesBattlesRestAndRewards) {
  // Content without rooms that teach, so that the second benefit is an ordinary one.
  change_definition("dungeons", "dungeon_ch1_goblin_camp", Object{{"special_rooms", Object{}}});
  // Eight nodes give six slots to fill, three on the main path and three on the branch. Without a
  // spacing rule the rooms stand 2 apart. The cases below plan on this same layout, whatever their
  // request says.
  const FloorTopology large =
      find_topology(FloorRequest(request()), 8, Object{},
                    "entry 0,0 main-01 2,0 main-02 4,0 main-03 6,0 exit 8,0 branch-01 2,2 "
                    "branch-02 2,4 branch-03 2,6 ");
  const Value plan = reserve(request(), large);
  // Three battles, one recovery, one reward and one room left empty make up the six slots.
  EXPECT_EQ(describe(plan["overrides"]),
            "branch-01 combat branch-02 combat branch-03 empty main-01 recovery "
            "main-02 reward main-03 combat ");
  // The battle in main-03, the last room before the exit, is the one marked as its guard.
  EXPECT_TRUE(plan["overrides"]["main-03"]["room_fields"].flag("exit_guard"));

  // Each case names the fields handed to the request, the rooms scheduled beforehand and the plan
  // that must result. Compare with the plan above: asking for four battles turns branch-03 from
  // empty to combat and costs the reward in main-02, while the older strategy keeps three battles
  // but moves the one from main-03 to branch-03.
  const struct {
    Value asked;
    Value scheduled;
    const char* expected;
  } kCases[] = {
      // The older strategy has no guard.
      {Object{{"generation_strategy_version", 2}}, Object{},
       "branch-01 combat branch-02 combat branch-03 combat main-01 recovery main-02 reward "
       "main-03 empty "},
      // More battles are due, or nothing extra.
      {Object{{"minimum_combat_rooms", 4}, {"extra_reward_source", "special"}}, Object{},
       "branch-01 combat branch-02 combat branch-03 combat main-01 recovery main-02 empty "
       "main-03 combat "},
      // On the first floor the prince grows.
      {Object{{"floor_index", 1}, {"extra_reward_source", ""}}, Object{},
       "branch-01 combat branch-02 combat branch-03 empty main-01 recovery main-02 reward "
       "main-03 combat "},
      // What the survivors left counts as the second benefit.
      {Object{{"survivor_boon_due", true}}, Object{},
       "branch-01 combat branch-02 combat branch-03 empty entry entry main-01 recovery main-02 "
       "empty main-03 combat "},
      // A quest room makes way for the recovery; a second one that does good has to wait.
      {Object{},
       Object{{"main-01", Object{{"room_id", "room_ch1_wilderness_hunter_camp"}}},
              {"branch-01", Object{{"room_id", "room_ch1_goblin_store"}}}},
       "branch-01 combat branch-02 reward branch-03 combat main-01 recovery main-02 empty "
       "main-03 combat "},
  };
  for (const auto& [asked, scheduled, expected] : kCases) {
    const Value answer = reserve(request(asked), large, scheduled);
    EXPECT_EQ(describe(answer["overrides"]), expected);
    // Only the last case schedules anything, and of its two rooms just the store is put off. The
    // other cases must defer nothing.
    EXPECT_EQ(answer["deferred_special_ids"],
              scheduled.empty() ? Value::array() : Value::array({"room_ch1_goblin_store"}));
  }
}

TEST_F(FloorPlanTest, FindsPlacesForScheduledRooms) {
  // Six nodes with entry and exit taken off leave four places, two main and two branch. The
  // capacity errors below rest on that number.
  const FloorTopology topology =
      find_topology(FloorRequest(request()), 6, Object{},
                    "entry 0,0 main-01 2,0 main-02 4,0 exit 6,0 branch-01 2,2 branch-02 2,4 ");
  // The name is used as slot and as room id alike, so the result shows which wish ended up in
  // which node. Names such as "quest" match no node, which leaves the choice to the placement.
  const auto place = [](const char* slot, const char* wish) {
    return Object{{"slot", slot}, {"placement", wish}, {"room_id", slot}};
  };
  const auto settle = [&](const Value& rules, const Value& asked) {
    return SpecialOverrides::_resolve_special_overrides(
        Object{{"special_overrides", rules}}, Object{{"special_overrides", asked}}, topology.nodes);
  };
  const Value pinned = Object{{"branch-01", Object{{"room_id", "pinned"}, {"status", "safe"}}}};
  // A free branch node is taken before a main one for "any": with branch-01 pinned, a gets
  // branch-02, and b, who wished for a branch, falls back to main-01. A placement also outweighs
  // the key of an entry, so the room under main-02 moves to main-01. Five wishes for four nodes
  // are an error.
  const struct {
    Value rules;
    Value asked;
    const char* expected;
  } kCases[] = {
      {nullptr, Value::array({place("quest", "branch")}), "branch-01=quest "},
      {pinned, Value::array({place("quest", "branch")}), "branch-01=pinned branch-02=quest "},
      {pinned, Value::array({place("a", "any"), place("b", "branch")}),
       "branch-01=pinned branch-02=a main-01=b "},
      {pinned, Object{{"branch-01", Object{{"room_id", "asked"}}}}, "branch-01=asked "},
      {Object{{"main-02", Object{{"placement", "main"}, {"room_id", "moved"}}}}, nullptr,
       "main-01=moved "},
      {nullptr, Object{{"placements", Value::array({place("quest", "main")})}}, "main-01=quest "},
      {nullptr, Value::array({Object{{"slot", "quest"}}}),
       "placement must be main, branch, or any"},
      {nullptr, Value::array({Object{{"placement", "any"}}}), "override slot must be non-empty"},
      {nullptr, Value::array({7}), "override must be an object"},
      {Object{{"main-01", 7}}, nullptr, "override payload must be an object"},
      {7, nullptr, "overrides must be an object or array"},
      {nullptr,
       Value::array({place("a", "any"), place("b", "any"), place("c", "any"), place("d", "any"),
                     place("e", "any")}),
       "floor has no free content node for a scheduled special room"},
  };
  for (const auto& [rules, asked, expected] : kCases) {
    const Value answer = settle(rules, asked);
    // Error and assignments share one text, so a case that fails must also leave no overrides
    // behind, and one that succeeds must carry no error.
    std::string found = answer.text("error");
    for (const auto& [slot, special] : answer["overrides"].members()) {
      found += slot + "=" + special.text("room_id") + " ";
    }
    EXPECT_EQ(found, expected);
  }
  // Fields that the later one lacks survive.
  EXPECT_EQ(settle(pinned, Object{{"branch-01", Object{{"room_id", "asked"}}}})["overrides"],
            (Object{{"branch-01", Object{{"room_id", "asked"}, {"status", "safe"}}}}));

  // Battles and rest take the main path first, whatever stood there.
  const Value reserved = SpecialOverrides::_reserve_required_room_kinds(
      topology.nodes, Object{{"branch-01", Object{{"room_id", "quest"}}}}, 2, 1);
  // Two battles and one rest were asked for. The battles fill main-01 and main-02, so the rest,
  // third in the list, lands on branch-01 and names the quest room it pushed out.
  EXPECT_EQ(reserved["reservations"][2], (Object{{"slot_id", "branch-01"},
                                                 {"required_room_kind", "recovery"},
                                                 {"replaced_special_room_id", "quest"}}));
  // Four battles and one rest need five places where there are four, which is answered with an
  // error code.
  EXPECT_EQ(
      SpecialOverrides::_reserve_required_room_kinds(topology.nodes, Object{}, 4, 1).text("code"),
      "required_room_capacity");
}

}  // namespace
