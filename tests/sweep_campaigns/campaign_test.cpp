#include "sweep_campaigns/campaign.h"

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/testing/test_host.h"
#include "sweep_campaigns/campaign_tally.h"

namespace {

struct Sweep {
  const char* content;
  int64_t first_day;
  int64_t campaign;  // careless, careful and contrary by turns
};
class CampaignSweep : public testing::TestWithParam<Sweep> {};

// A few of the campaigns of tools/sweep-campaigns, where undefined behaviour shows too.
TEST_P(CampaignSweep, EndsWithoutAFault) {
  TestHost world;
  ASSERT_EQ(ChosenContent::use(GetParam().content, true), Value::array());
  const ContentDB& content = KeptObject<ContentDB>::get();
  const Value tally = Campaign(content, GetParam().campaign, GetParam().first_day).play(1);
  EXPECT_EQ(CampaignTally::faults(tally), "");
}
INSTANTIATE_TEST_SUITE_P(Sweep, CampaignSweep,
                         testing::Values(Sweep{"content", 0, 0}, Sweep{"content", 0, 1},
                                         Sweep{"content", 0, 2},
                                         Sweep{"tests/fixtures/campaign", 1, 0},
                                         Sweep{"tests/fixtures/campaign", 8, 2}));

// Whoever loses a day to a power cut lives the same day once more, also between two chapters.
TEST(CampaignTest, EndsTheSameWhenItIsBrokenOff) {
  TestHost world;
  ASSERT_EQ(ChosenContent::use("tests/fixtures/campaign", true), Value::array());
  const ContentDB& content = KeptObject<ContentDB>::get();
  const Value tally = Campaign::play_interrupted(content, 32, 15, 1);
  EXPECT_EQ(CampaignTally::faults(tally), "");
}

}  // namespace
