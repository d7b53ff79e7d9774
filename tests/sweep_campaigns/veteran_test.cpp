#include "sweep_campaigns/veteran.h"

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/testing/test_host.h"
#include "services/saves/testing/played.h"
#include "sweep_campaigns/campaign_tally.h"

namespace {

class VeteranTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(ChosenContent::use("content", true), Value::array()); }

  const ContentDB& content() { return KeptObject<ContentDB>::get(); }

  TestHost world_;
};

TEST_F(VeteranTest, PlaysAJourneyToItsEnd) {
  const Value tally = Veteran::play(content(), 0, 1);
  EXPECT_EQ(CampaignTally::faults(tally), "");
  EXPECT_EQ(tally["ways"]["physical"]["count"], 1);
  EXPECT_EQ(tally["cycles"]["1"]["count"], 1);
  EXPECT_EQ(tally["evenings"]["7"]["count"], 1);
  EXPECT_GT(tally["fights"]["1 to 3"].integer("won"), 0);
}

// He stops after the next pursuer, and other dice bring other days.
TEST_F(VeteranTest, TakesUpARunWithOtherDice) {
  const Value run = played::run_on_day(5);
  const Value one = Veteran::take_up(content(), 1, run);
  EXPECT_EQ(CampaignTally::faults(one), "");
  EXPECT_EQ(one["evenings"].names(), std::vector<std::string>{"7"});
  EXPECT_NE(one["fights"], Veteran::take_up(content(), 2, run)["fights"]);
}

}  // namespace
