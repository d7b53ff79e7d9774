/*
 * Checks what FloorGraphGenerator::generate makes of a request: the same floor from the same
 * random state, rooms and skills that do not come twice, elites within their limit, and clear
 * errors for content that no floor can be built from. Apart from the checkpoint test, the requests
 * go through free_request, which asks for the older strategy. Tests that need special content
 * change it through the fixture before they generate.
 */
#include "core/json.h"
#include "floors/floor_fixture.h"

namespace {

constexpr char kCamp[] = "dungeon_ch1_goblin_camp";

class FloorGenerationTest : public FloorFixture {
 protected:
  // Fits floor 2 of the exploration in the default request, as the prefix is fixed.
  static Value room(const Value& graph, const std::string& slot) {
    return graph["nodes"]["room-instance/exploration/run-a1/0003/floor-0002/" + slot];
  }
  // The older strategy, which draws most rooms freely.
  static Value free_request(Value fields = Object{}) {
    // Written last, so it wins over a version that the caller may have put into the fields.
    fields.set("generation_strategy_version", 1);
    return request(fields);
  }
};

TEST_F(FloorGenerationTest, RepeatsAFloorFromACheckpoint) {
  RngService rng(kSeed);
  // Draws one number under another key first, so that the checkpoint holds a state that is already
  // in use and not just a fresh seed.
  rng.get_stream("exploration_layout", "something/else")->next_u32();
  const Value checkpoint = rng.export_state();
  const Value first = FloorGraphGenerator::generate(content(), rng, request());
  RngService again;
  // The second service has no seed of its own here; all it knows comes from the checkpoint.
  again.import_state(checkpoint);
  EXPECT_EQ(FloorGraphGenerator::generate(content(), again, request()), first);
  // Equal floors are not enough: both services must also end in the same state, or whatever is
  // drawn next would differ.
  EXPECT_EQ(rng.export_state(), again.export_state());
}

TEST_F(FloorGenerationTest, DrawsAnotherRoomOfTheKindWhenOneIsUsedUp) {
  const Value kennel = Object{{"room_id", "room_ch1_goblin_kennel"}};
  change_definition("rooms", "room_ch1_goblin_kennel", Object{{"once_per_exploration", true}});
  // Both slots ask for the same room, which may now appear once. main-01 gets it, and branch-01
  // has to make do with another but still records what was asked for.
  Value asked = free_request(
      Object{{"special_overrides", Object{{"main-01", kennel}, {"branch-01", kennel}}}});
  Value graph = generate(asked)["graph"];
  EXPECT_EQ(room(graph, "main-01").text("room_id"), "room_ch1_goblin_kennel");
  EXPECT_EQ(room(graph, "branch-01").text("room_id"), "room_ch1_goblin_guard_post");
  EXPECT_EQ(room(graph, "branch-01")["special_override"], kennel);
  EXPECT_NE(log.find("filtered_room_override_fallback: "), log.npos);

  // One that was used up on an earlier floor leaves its place to chance.
  asked.set("excluded_room_ids", Value::array({"room_ch1_goblin_kennel"}));
  // With the kennel excluded from the start, the wish itself is dropped, and main-01 records an
  // empty override.
  graph = generate(asked)["graph"];
  EXPECT_NE(room(graph, "main-01").text("room_id"), "room_ch1_goblin_kennel");
  EXPECT_EQ(room(graph, "main-01")["special_override"], Object{});
}

TEST_F(FloorGenerationTest, TeachesNoSkillTwice) {
  for (int run = 0; run < 20; ++run) {
    // Thirty zeros and two digits make 32 characters, as long as kSeed. Starting at 10 keeps the
    // number at two digits, here 10 to 29.
    const std::string seed = std::string(30, '0') + std::to_string(10 + run);
    const Value graph = generate(free_request(), seed.c_str())["graph"];
    EXPECT_GE(graph.integer("skill_special_room_count_after"), 1);
    // The same seed and request but for the learned skill, so the missing skill room can be put
    // down to that alone.
    const Value learned =
        generate(free_request(Object{{"learned_skill_ids", Value::array({"skill_ch1_feint"})}}),
                 seed.c_str())["graph"];
    EXPECT_EQ(learned.integer("skill_special_room_count_after"), 0);
    EXPECT_FALSE(learned["generation"]["skill_special_injection"].flag("attempted"));
  }
}

TEST_F(FloorGenerationTest, KeepsElitesWithinTheirLimit) {
  // Overrides may be a list of entries with a slot, as here, or an object keyed by slot, as in the
  // test of the kennel.
  const Value elite =
      Value::array({Object{{"slot", "main-01"}, {"room_id", "room_ch1_goblin_champion_pit"}}});
  const Value full = Object{{"preboss_elite_count", 2}, {"special_overrides", elite}};
  // Two elites are already counted, so a third that is expressly asked for is refused and not
  // quietly replaced. Without the override, the seeds below must all give a floor that has no
  // elite.
  EXPECT_EQ(generate(free_request(full)).text("code"), "elite_cap_exceeded");
  for (int run = 10; run < 40; ++run) {
    const std::string seed = std::string(30, '0') + std::to_string(run);
    const Value answer = generate(free_request(Object{{"preboss_elite_count", 2}}), seed.c_str());
    EXPECT_TRUE(answer.flag("ok")) << answer.text("error");
    for (const auto& [id, node] : answer["graph"]["nodes"].members()) {
      EXPECT_NE(node.text("room_kind"), "elite");
    }
  }
}

// Content that a floor cannot be made of, and what the author reads.
TEST_F(FloorGenerationTest, TellsWhatIsWrongWithTheContent) {
  // Replaces the pool for depth 2, the floor that is asked for, and empties the special rooms, so
  // that these do not add candidates of their own.
  const auto pool = [](const Value& entries) {
    return Object{{"room_pools_by_depth", Object{{"2", entries}}}, {"special_rooms", Object{}}};
  };
  const char* const kKennel = "room_ch1_goblin_kennel";
  // Each case overwrites fields of one definition and names the first error as path and message.
  // The gate is the entry room, so its faults show even when no pool draws it. "encounter_late"
  // needs stage 3 while the request has strength stage 0, which leaves no candidate with weight.
  // The weight of 0.5 is not refused as a weight but as a fraction in the finished graph.
  const struct {
    const char* category;
    const char* id;
    Value fields;
    const char* expected;
  } kCases[] = {
      {"dungeons", kCamp, pool(Value::array()),
       "room_pool: no room pool is configured for this floor"},
      {"dungeons", kCamp, pool(Value::array({7})),
       "room_pool[0]: room pool entries must be strings or objects"},
      {"dungeons", kCamp, pool(Value::array({kKennel, kKennel})),
       "room_pool[1]: room IDs must be unique stable IDs"},
      {"dungeons", kCamp, pool(Value::array({"room_lost"})),
       "room_pool[0]: room definition does not exist"},
      {"dungeons", kCamp, pool(Value::array({Object{{"id", kKennel}, {"weight", -1}}})),
       "room_pool[0].weight: room weight cannot be negative"},
      {"dungeons", kCamp, pool(Value::array({"room_ch1_goblin_gate"})),
       "room_category_weights: no positively weighted room category has an eligible definition"},
      {"dungeons", kCamp, Object{{"room_category_weights", 7}},
       "dungeon.room_category_weights: room category weights must be an object"},
      {"dungeons", kCamp, Object{{"room_category_weights", Object{}}},
       "dungeon.room_category_weights.direct: room category profile must contain positive total "
       "weight"},
      {"dungeons", kCamp, Object{{"room_category_weights", Object{{"floors_3_5", Object{}}}}},
       "dungeon.room_category_weights.floors_1_2: required room category profile is missing"},
      {"dungeons", kCamp,
       Object{{"special_rooms", Object{{"skill_room_ids", Value::array({kKennel})}}}},
       "dungeon.special_rooms.skill_room_ids[0]: skill special pool may contain only skill_special "
       "rooms"},
      {"dungeons", kCamp, Object{{"graph_rules", Object{{"exit_room_id", "room_lost"}}}},
       "special_overrides.exit.room_id: overridden room definition does not exist"},
      {"dungeons", kCamp, Object{{"graph_rules", Object{{"main_path_unresolved_minimum", 5}}}},
       "graph_rules.main_path_unresolved_minimum: structural graph rule violates the frozen Phase "
       "5 "
       "bounds"},
      {"rooms", "room_ch1_goblin_gate", Object{{"room_kind", ""}},
       "rooms.entry.kind: room kind cannot be empty"},
      {"rooms", "room_ch1_goblin_gate", Object{{"encounter_pool", "wolves"}},
       "encounter_id: candidate pool must be an array"},
      {"rooms", "room_ch1_goblin_gate", Object{{"reward_pool", Value::array({"a", "a"})}},
       "reward_id[1]: candidate ID/weight is invalid or duplicated"},
      {"rooms", "room_ch1_goblin_gate",
       Object{{"encounter_pool",
               Value::array({Object{{"encounter_id", "encounter_late"}, {"stage_minimum", 3}}})}},
       "encounter_id: candidate pool has no positive weight"},
      {"rooms", "room_ch1_goblin_gate", Object{{"weight", 0.5}},
       "graph: floating-point values are forbidden in persistent state"},
  };
  // Exported before the first case and loaded again after each one, so that a fault does not carry
  // over into the next.
  const Value bundle = content().export_bundle();
  for (const auto& [category, id, fields, expected] : kCases) {
    change_definition(category, id, fields);
    const Value answer = generate(free_request());
    EXPECT_FALSE(answer.flag("ok")) << expected;
    const Value error = answer["errors"][0];
    EXPECT_EQ(error.text("path") + ": " + error.text("message"), expected);
    // The answer's own error text repeats the message of the first entry in the list.
    EXPECT_EQ(error["message"], answer["error"]);
    KeptObject<ContentDB>::get().load_unchecked(bundle);
  }
}

}  // namespace
