#include "sweep_campaigns/growth_sense.h"

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/testing/test_host.h"

namespace {

// A profile whose last run was played in the third cycle, with the fourth open from before.
Value profile_after(bool has_cleared) {
  const Value receipt = Object{{"cycle_number", 3}, {"next_cycle_number", 4}};
  return Object{
      {"levels", Object{{"might", 1}, {"critical_rate", 1}}},
      {"settlement", Object{{"run_id", "run-3"}}},
      {"progression", Object{{"current_cycle", 3},
                             {"unlocked_max_cycle", 4},
                             {"receipts", Object{{has_cleared ? "run-3" : "run-2", receipt}}}}}};
}

class GrowthSenseTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(ChosenContent::use("content", true), Value::array()); }

  // The one of some values of an argument that he likes best.
  static Value best(const Value& cycle, const char* action, const char* name, const Value& values,
                    decltype(GrowthSense::worth)& worth_of = GrowthSense::worth) {
    Value best;
    int64_t most = -1;
    for (const Value& value : values) {
      const Value step = Object{{"args", Value::array({action, Object{{name, value}}})}};
      const int64_t worth = worth_of(KeptObject<ContentDB>::get(), cycle, step);
      if (worth > most) best = value;
      most = std::max(most, worth);
    }
    return best;
  }

  TestHost world_;
};

TEST_F(GrowthSenseTest, GoesBackACycleWhenOneWasTooHard) {
  const Value cycles = Value::array({4, 3, 2, 1});
  EXPECT_EQ(best(profile_after(true), "start", "cycle_number", cycles), 4);
  EXPECT_EQ(best(profile_after(false), "start", "cycle_number", cycles), 2);
}

TEST_F(GrowthSenseTest, GrowsEvenlyWhereItHelps) {
  const Value directions = Value::array({"critical_rate", "might", "constitution"});
  EXPECT_EQ(best(profile_after(true), "purchase", "direction", directions), "constitution");
}

TEST_F(GrowthSenseTest, BuysLongerDaysFirstWhenHeHasAPlan) {
  const Value directions = Value::array({"critical_rate", "might", "constitution", "time"});
  const auto buys = [&](const Value& levels) {
    return best(Object{{"levels", levels}}, "purchase", "direction", directions,
                GrowthSense::planned_worth);
  };
  EXPECT_EQ(buys(Object{{"time", 4}}), "time");
  EXPECT_EQ(buys(Object{{"time", 5}, {"might", 1}}), "constitution");
}

}  // namespace
