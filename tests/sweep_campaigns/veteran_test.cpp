#include "sweep_campaigns/veteran.h"

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/testing/test_host.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/saves/testing/played.h"
#include "sweep_campaigns/campaign_tally.h"

namespace {

class VeteranTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(ChosenContent::use("content", true), Value::array()); }

  const ContentDB& content() { return KeptObject<ContentDB>::get(); }

  TestHost world_;
};

// What he has bought after the first would make all others look easy.
TEST_F(VeteranTest, TellsOfTheDangerInHisFirstJourney) {
  const Value first = Veteran::play(content(), 0, 1);
  const Value both = Veteran::play(content(), 0, 2);
  EXPECT_EQ(CampaignTally::faults(both), "");
  EXPECT_EQ(first["ways"]["physical"]["count"], 1);
  EXPECT_GT(first["fights"]["1 to 3"].integer("won"), 0);
  for (const char* danger : {"ways", "fights", "evenings"}) {
    EXPECT_EQ(both[danger], first[danger]) << danger;
  }
  EXPECT_NE(both["cycles"], first["cycles"]);
}

// He stops after the next pursuer, in each cycle, and other dice bring other days.
TEST_F(VeteranTest, TakesUpARunWithOtherDice) {
  Value run = played::run_on_day(5);
  run.set("cycle_number", 2);
  run.set("cycle_difficulty", CycleProgressionRules::difficulty_profile(2));
  const Value one = Veteran::take_up(content(), 1, run);
  EXPECT_EQ(CampaignTally::faults(one), "");
  EXPECT_EQ(one["evenings"].names(), std::vector<std::string>{"7"});
  EXPECT_NE(one["fights"], Veteran::take_up(content(), 2, run)["fights"]);
}

// The command to fight is the same in each room.
TEST_F(VeteranTest, TiresOfNoFightThatIsNew) {
  Delver delver(content(), {"veteran", "physical"}, 0);
  Value run =
      played::with_expedition(played::run_on_day(3), content(), "dungeon_ch1_goblin_camp", 1);
  const Value fight =
      Object{{"call", "ExplorationService.start_room_battle"}, {"args", Value::array()}};
  const Value swap =
      Object{{"call", "ExplorationService.equip_item"}, {"args", Value::array({""})}};
  for (const auto& [room, node] :
       run["chapter1"]["exploration"]["current_floor_graph"]["nodes"].members()) {
    run.set("chapter1", "exploration", "current_room_instance_id", room);
    EXPECT_EQ(delver.pick(run, Object{}, Value::array({swap, fight})), fight) << room;
  }
}

}  // namespace
