#include "sweep_campaigns/campaign.h"

#include <gtest/gtest.h>

#include <utility>
#include <vector>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/succeed.h"
#include "core/testing/test_host.h"
#include "sweep_campaigns/campaign_tally.h"

namespace {

struct Sweep {
  const char* content;
  Campaign::Start start;
  int64_t campaign;  // careless, careful and contrary by turns
};
class CampaignSweep : public testing::TestWithParam<Sweep> {};

// A few of the campaigns of tools/sweep-campaigns, where undefined behaviour shows too.
TEST_P(CampaignSweep, EndsWithoutAFault) {
  TestHost world;
  ASSERT_EQ(ChosenContent::use(GetParam().content, true), Value::array());
  const ContentDB& content = KeptObject<ContentDB>::get();
  const Value tally = Campaign(content, GetParam().campaign, GetParam().start).play(1);
  EXPECT_EQ(CampaignTally::faults(tally), "");
}
INSTANTIATE_TEST_SUITE_P(Sweep, CampaignSweep,
                         testing::Values(Sweep{"content", {0, 0}, 0}, Sweep{"content", {0, 0}, 1},
                                         Sweep{"content", {0, 0}, 2},
                                         Sweep{"tests/fixtures/campaign", {1, 0}, 0},
                                         Sweep{"tests/fixtures/campaign", {8, 0}, 2}));

// Whoever loses a day to a power cut lives the same day once more, also between two chapters.
TEST(CampaignTest, EndsTheSameWhenItIsBrokenOff) {
  TestHost world;
  ASSERT_EQ(ChosenContent::use("tests/fixtures/campaign", true), Value::array());
  const ContentDB& content = KeptObject<ContentDB>::get();
  const Value tally = Campaign::play_interrupted(content, 32, {15, 0}, 1);
  EXPECT_EQ(CampaignTally::faults(tally), "");
}

// The run and the profile, but for what tells when and how often they were saved.
Value state_of(const PlayedGame& game) {
  Value state = Value::array({game.run(), game.cycle()});
  for (size_t i = 0; i < state.size(); ++i) {
    for (const char* const mark : {"save_generation", "timestamp", "checksum", "terminal_run"}) {
      state.erase(i, mark);
    }
  }
  return state;
}

// A disk that refuses now and then costs the player a second press, and nothing else.
TEST(CampaignTest, GoesOnWhereTheDiskHasRefused) {
  constexpr int64_t kPlayer = 1;
  constexpr size_t kSteps = 80;
  TestHost world;
  ASSERT_EQ(ChosenContent::use("content", true), Value::array());
  std::vector<std::pair<Value, Value>> played;  // each step, and what came of it
  {
    PlayedGame game(kPlayer);
    Traveller traveller(KeptObject<ContentDB>::get(), Traveller::Temper::kCareful, kPlayer);
    ASSERT_TRUE(game.begin().flag("ok"));
    while (played.size() < kSteps) {
      const Value step = traveller.pick(game.run(), game.cycle(), game.steps());
      ASSERT_TRUE(game.take(step).flag("ok"));
      played.emplace_back(step, state_of(game));
    }
  }
  PlayedGame game(kPlayer);
  ASSERT_TRUE(game.begin().flag("ok"));
  int operation = 0;
  for (const auto& [step, after] : played) {
    const Value before = state_of(game);
    operation = operation % 20 + 1;
    ASSERT_TRUE(game.stumble(step, operation).flag("ok"));
    // What was begun goes on with the first thing on offer.
    for (int press = 0; press < 3 && state_of(game) != after; ++press) {
      succeed(game.take(state_of(game) == before ? step : game.steps()[0]));
    }
    ASSERT_EQ(state_of(game), after) << step.text("call") << " after operation " << operation;
  }
}

}  // namespace
