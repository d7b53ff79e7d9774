#include "sweep_weeks/week.h"

#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/testing/test_host.h"

namespace {

class WeekTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_EQ(ChosenContent::use("content", true), Value::array()); }

  static Value play(const Habit& habit) {
    return Week(KeptObject<ContentDB>::get(), habit, 1).play();
  }

  TestHost world_;
};

// Whoever travels comes deeper than the first floor on most days, and grows by it.
TEST_F(WeekTest, LeadsTheTravellerDownEachDay) {
  const Value week = play({"bleeding", "bleed"});
  EXPECT_FALSE(week.has("faults")) << week["faults"].names()[0];
  int64_t trips = 0;
  for (const auto& [floor, count] : week["floors"].members()) trips += count.as_int();
  EXPECT_GE(trips, 4);
  EXPECT_GT(week.integer("level"), 3);
  EXPECT_GT(week.integer("fights"), trips);
}

TEST_F(WeekTest, KeepsWhoeverStaysHomeOutOfTheDungeons) {
  const Value week = play({"at home", "physical", true, false});
  EXPECT_FALSE(week.has("faults")) << week["faults"].names()[0];
  EXPECT_FALSE(week.has("floors"));
  EXPECT_EQ(week.integer("won"), 0);
}

}  // namespace
