/*
 * Tests how special and extra rooms are planned for an expedition and how stored schedules are
 * checked. The fixture builds a bare expedition; ensure_floor writes a plan into its
 * special_room_schedule, and later calls with a higher current_floor record what has been seen.
 * extra_source and current_record read the entry of the current floor, so the tests move
 * current_floor before asking. Validation gathers messages in an array, and an empty array means
 * that the schedule was accepted.
 */
#include "services/rooms/special_room_rules.h"

#include <gtest/gtest.h>

#include <functional>
#include <set>

#include "core/succeed.h"
#include "floors/floor_fixture.h"
#include "services/documents/exploration_state.h"

namespace {

class SpecialRoomRulesTest : public FloorFixture {
 protected:
  // The number has three digits up to run 899, which gives 32 characters: run 5 ends in 105.
  static std::string seed(int run) { return std::string(29, '0') + std::to_string(100 + run); }

  // The schedule starts as the empty one, so a test must call ensure_floor before there is a plan
  // to look at. No floor graph is set here.
  static Value expedition(const std::string& dungeon, const std::string& type, int64_t floor = 1) {
    return Object{{"exploration_id", "exploration/run-a1/0003"},
                  {"exploration_type", type},
                  {"dungeon_id", dungeon},
                  {"current_floor", floor},
                  {"special_room_schedule", ExplorationState::no_special_rooms()}};
  }
  // A fresh array per call keeps the messages of one check apart from those of another.
  static Value faults(const Value& exploration) {
    Value errors = Value::array();
    SpecialRoomRules::validate(exploration, errors);
    return errors;
  }
};

TEST_F(SpecialRoomRulesTest, PlansOneToThreeExtraRooms) {
  std::set<int64_t> counts;
  std::set<std::string> sources;
  // Even runs take the wilderness and odd ones the goblin camp, so both get 100 plans.
  for (int run = 0; run < 200; ++run) {
    const bool is_wild = run % 2 == 0;
    Value exploration = is_wild ? expedition("dungeon_ch1_wilderness_depths", "wilderness")
                                : expedition("dungeon_ch1_goblin_camp", "dungeon");
    RngService rng(seed(run));
    EXPECT_EQ(SpecialRoomRules::ensure_floor(content(), rng, exploration),
              (Object{{"ok", true}, {"changed", true}}));
    EXPECT_EQ(faults(exploration), Value::array());
    const Value schedule = exploration["special_room_schedule"];
    counts.insert(schedule.integer("extra_room_count"));
    for (const Value& record : schedule["floor_records"]) {
      const std::string& source = record.text("source_kind");
      sources.insert(source);
      // The first floor must stay without an extra room in both kinds of expedition. Floor 6 is
      // held free in the goblin camp alone; the wilderness is not held to that.
      if (record.integer("floor") == 1) EXPECT_EQ(source, "");
      if (!is_wild && record.integer("floor") == 6) EXPECT_EQ(source, "");
    }
    // Floor by floor the groups come to light; nothing is drawn again.
    const Value drawn = rng.export_state();
    for (int64_t floor = 2; floor <= 8; ++floor) {
      exploration.set("current_floor", floor);
      EXPECT_TRUE(SpecialRoomRules::ensure_floor(content(), rng, exploration).flag("changed"));
      EXPECT_EQ(faults(exploration), Value::array());
    }
    // By floor 8 the planned groups must have been recorded as seen. The unchanged generator state
    // shows that the plan was drawn completely by the first call, so entering a later floor cannot
    // shift other random results.
    EXPECT_EQ(exploration["special_room_schedule"]["seen_groups"], schedule["planned_groups"]);
    EXPECT_EQ(SpecialRoomRules::extra_source(exploration), "");
    EXPECT_EQ(rng.export_state(), drawn);
  }
  // Comparing whole sets asks for two things: no value outside the list, and each listed value met
  // at least once in 200 runs. A change to the odds or to the order of draws can fail here even if
  // the rules are still kept.
  EXPECT_EQ(counts, (std::set<int64_t>{1, 2, 3}));
  EXPECT_EQ(sources, (std::set<std::string>{"", "hidden_reward", "ordinary_reward", "special"}));
}

TEST_F(SpecialRoomRulesTest, LeavesOthersAlone) {
  RngService rng(seed(1));
  // This dungeon takes no part in the planning: the call reports no change, the source reads as
  // legacy, and validation still accepts the untouched schedule.
  Value lesson = expedition("dungeon_ch1_validation_hall", "dungeon");
  EXPECT_FALSE(SpecialRoomRules::ensure_floor(content(), rng, lesson).flag("changed"));
  EXPECT_EQ(SpecialRoomRules::extra_source(lesson), "legacy");
  EXPECT_EQ(faults(lesson), Value::array());

  // Below the boss there is nothing left to plan.
  Value late = expedition("dungeon_ch1_goblin_camp", "dungeon", 6);
  succeed(SpecialRoomRules::ensure_floor(content(), rng, late));
  // The default of -1 keeps a missing count from passing as zero.
  EXPECT_EQ(late["special_room_schedule"].integer("extra_room_count", -1), 0);
  EXPECT_EQ(faults(late), Value::array());

  late.set("dungeon_id", "dungeon_lost");
  late.erase("special_room_schedule");
  EXPECT_EQ(SpecialRoomRules::ensure_floor(content(), rng, late).text("code"),
            "special_room_schedule");
}

TEST_F(SpecialRoomRulesTest, HidesAnOrdinaryRewardThatFoundNoPlace) {
  Value exploration = expedition("dungeon_ch1_goblin_camp", "dungeon");
  // Searches for a seed whose plan puts an ordinary reward on floor 3. Each try plans from floor 1
  // and then moves current_floor, since extra_source reads the record of that floor. The limit of
  // 1000 ends the search if no plan fits.
  for (int run = 0; SpecialRoomRules::extra_source(exploration) != "ordinary_reward"; ++run) {
    ASSERT_LT(run, 1000);
    exploration = expedition("dungeon_ch1_goblin_camp", "dungeon");
    RngService rng(seed(run));
    succeed(SpecialRoomRules::ensure_floor(content(), rng, exploration));
    exploration.set("current_floor", 3);
  }
  const Value store = content().get_definition("rooms", "room_ch1_goblin_store");
  // The copy is made before the budget is resolved, so both start from the same plan. With a store
  // among the floor's nodes the ordinary reward has its place and stays; without one it becomes
  // hidden, while original_source_kind keeps what was planned.
  Value with_store = exploration;
  with_store.set("current_floor_graph", "nodes", "a", "definition_snapshot", store);
  SpecialRoomRules::resolve_floor_budget(with_store);
  EXPECT_EQ(SpecialRoomRules::extra_source(with_store), "ordinary_reward");
  SpecialRoomRules::resolve_floor_budget(exploration);
  EXPECT_EQ(SpecialRoomRules::extra_source(exploration), "hidden_reward");
  EXPECT_EQ(SpecialRoomRules::current_record(exploration).text("original_source_kind"),
            "ordinary_reward");
  EXPECT_EQ(faults(exploration), Value::array());
}

// A schedule of an older save: a special room on every second floor, the last two by necessity.
Value first_schedule() {
  Value schedule = ExplorationState::no_special_rooms();
  schedule.set("initialized", true);
  schedule.set("start_floor", 1);
  schedule.set("end_floor", 6);
  schedule.set("rng_context", "exploration/run-a1/0003/special");
  schedule.set("planned_groups", Value::array({"gamble", "reward"}));
  const char* const kGroups[] = {"", "", "", "gamble", "", "reward"};
  const char* const kKinds[] = {"", "", "", "abyss_well", "", "reward_room"};
  // Counts the floors since the last special room. It stands at 0, 1, 2 and 3 before floors 1 to
  // 4, so floor 4 has pity and its gamble room sets the count back to 0. Floor 5 raises it to 1,
  // and floor 6 spawns because it is forced. Floors 4 and 6 get an effective chance of 10000, the
  // others 5000.
  int64_t dry = 0;
  for (int64_t i = 0; i < 6; ++i) {
    const std::string group = kGroups[i];
    const bool pity = dry >= 3;
    const bool forced = i == 5;
    const int64_t dry_after = group.empty() ? dry + 1 : 0;
    schedule.push("floor_records", Object{{"floor", i + 1},
                                          {"spawned", !group.empty()},
                                          {"room_id", group.empty() ? "" : "room_" + group},
                                          {"group", group},
                                          {"definition_snapshot",
                                           group.empty() ? Object{}
                                                         : Object{{"id", "room_" + group},
                                                                  {"special_group", group},
                                                                  {"special_room_kind", kKinds[i]},
                                                                  {"special_schedule_only", true}}},
                                          {"base_chance_bp", 5000},
                                          {"effective_chance_bp", pity || forced ? 10000 : 5000},
                                          {"dry_before", dry},
                                          {"dry_after", dry_after},
                                          {"pity_applied", pity},
                                          {"minimum_forced", forced},
                                          {"rng_before", Object{}},
                                          {"rng_after", Object{}}});
    dry = dry_after;
  }
  return schedule;
}

TEST_F(SpecialRoomRulesTest, FindsFaultsInStoredSchedules) {
  Value planned = expedition("dungeon_ch1_goblin_camp", "dungeon");
  // Tries seeds until the plan has a single group, so that the search below finds the record of
  // that one special room. The index counts from 0 and is used in the damage paths.
  for (int run = 0; planned["special_room_schedule"]["planned_groups"].size() != 1; ++run) {
    planned = expedition("dungeon_ch1_goblin_camp", "dungeon");
    RngService rng(seed(run));
    succeed(SpecialRoomRules::ensure_floor(content(), rng, planned));
  }
  size_t special = 0;
  while (!planned["special_room_schedule"]["floor_records"][special].flag("spawned")) ++special;
  Value older = expedition("dungeon_ch1_goblin_camp", "dungeon");
  older.set("special_room_schedule", first_schedule());
  EXPECT_EQ(faults(older), Value::array());
  EXPECT_EQ(SpecialRoomRules::extra_source(older), "legacy");

  // The arguments are captured by copy, because the returned function runs later, when temporaries
  // such as Value::array have gone. The paths start at the schedule, not at the exploration.
  const auto set = [](const auto&... args) {
    return [=](Value& schedule) { schedule.set(args...); };
  };
  // Each entry changes one value of an accepted schedule. In the older one, record 2 has
  // dry_before 2, so 0 breaks the count, and record 0 has dry_after 1, so 2 does. Having observed
  // floor 2 or 3 is wrong because both expeditions stand on floor 1.
  const struct {
    const Value& exploration;
    std::function<void(Value&)> damage;
    const char* expected;
  } kCases[] = {
      {planned, set("schedule_only", false), "extra room budget header invalid"},
      {planned, set("start_floor", -1), "extra room budget integer invalid"},
      {planned, set("end_floor", 7), "extra room budget span invalid"},
      {planned, set("rng_context", "Nowhere"), "extra room budget RNG invalid"},
      {planned, set("floor_records", 0, 7), "extra room budget record invalid"},
      {planned, set("floor_records", 0, "floor", 9), "extra room budget identity invalid"},
      {planned, set("floor_records", 0, "rng_after", nullptr),
       "extra room budget record RNG invalid"},
      {planned, set("floor_records", 0, "room_id", "room_a"),
       "extra room budget empty slot invalid"},
      {planned, set("floor_records", special, "group", "trade group"),
       "extra room budget special invalid"},
      {planned, set("floor_records", special, "source_kind", "gift"),
       "extra room budget source invalid"},
      {planned, set("floor_records", 5, "source_kind", "hidden_reward"),
       "extra room budget reserved floor invalid"},
      {planned, set("extra_room_count", 4), "extra room budget count invalid"},
      {planned, set("observed_through_floor", 2), "extra room budget progress invalid"},
      {older, set("version", 3), "special_room_schedule version or schedule-only flag invalid"},
      {older, set("end_floor", nullptr), "special_room_schedule.end_floor invalid"},
      {older, set("initialized", false), "uninitialized special schedule contains records"},
      {older, set("floor_records", 2, "dry_before", 0),
       "special_room_schedule density/pity record mismatch"},
      {older, set("floor_records", 3, "definition_snapshot", "special_room_kind", "balance"),
       "special_room_schedule duplicate/invalid special group"},
      {older, set("floor_records", 0, "dry_after", 2), "special_room_schedule dry streak mismatch"},
      {older, set("planned_groups", Value::array({"gamble"})),
       "special_room_schedule planned groups/count mismatch"},
      {older, set("seen_groups", Value::array({"gamble"})),
       "special_room_schedule seen groups mismatch"},
      {older, set("observed_through_floor", 3), "special_room_schedule observed a future floor"},
  };
  for (const auto& [exploration, damage, expected] : kCases) {
    Value damaged = exploration;
    Value schedule = damaged["special_room_schedule"];
    damage(schedule);
    damaged.set("special_room_schedule", schedule);
    // Looks at the first message alone, as one damaged value may lead to several. The order of the
    // checks therefore matters to this table.
    EXPECT_EQ(faults(damaged)[0].as_text(), expected);
  }
  EXPECT_EQ(faults(Object{})[0].as_text(), "exploration.special_room_schedule must be an object");
}

}  // namespace
