/*
 * Checks how a day's time is spent, how a pending evening is ended and what a night restores.
 * Spending the last time marks the day's end as pending, finalizing needs that mark and clears it,
 * and the recovery for a new day is also tested by itself. Results come back as new values, so the
 * chapter passed in can be used again.
 */
#include "services/economy/day_time_service.h"

#include "builds/build_fixture.h"
#include "core/testing/changed.h"

namespace {

class DayTimeServiceTest : public BuildFixture {
 protected:
  static Value evening(int64_t day) {
    return changed(changed(chapter(), "day", day), "pending_day_end", true);
  }
};

TEST_F(DayTimeServiceTest, SpendsWhatThereIs) {
  const Value five = changed(chapter(), "time_current", 5);
  EXPECT_EQ(DayTimeService::spend_time(five, 6).text("code"), "insufficient_time");
  // Five are there and six are asked for, so one is missing.
  EXPECT_EQ(DayTimeService::spend_time(five, 6).text("error"), "missing 1 time");
  EXPECT_EQ(DayTimeService::spend_time(five, -1).text("code"), "invalid_cost");
  const Value spent = DayTimeService::spend_time(five, 5)["chapter1"];
  EXPECT_TRUE(spent["time_current"] == 0 && spent.flag("pending_day_end"));
  const Value none = changed(five, "time_current", 0);
  // Spending nothing doesn't end the day, even when no time is left.
  EXPECT_FALSE(DayTimeService::spend_time(none, 0)["chapter1"].flag("pending_day_end"));
}

TEST_F(DayTimeServiceTest, KeepsThePlayerOnTheDayOfAPursuer) {
  for (const int64_t day : {7, 14, 21}) {
    const Value ended = DayTimeService::finalize_pending_day(evening(day));
    EXPECT_TRUE(ended.flag("entered_pursuer_preparation"));
    // Day 7 has a state of its own in the chapter and gives a null milestone, while 14 and 21 are
    // named as milestones.
    EXPECT_EQ(ended["milestone_day"], day == 7 ? Value() : Value(day));
    EXPECT_EQ(ended["chapter1"]["day"], day);
    EXPECT_EQ(ended["chapter1"]["day7_pursuer_state"], day == 7 ? "preparation" : "inactive");
    // The first call cleared the pending mark and kept the day, so a second call has nothing to
    // end.
    EXPECT_EQ(DayTimeService::finalize_pending_day(ended["chapter1"]).text("code"),
              "day_end_not_pending");
  }
  EXPECT_EQ(DayTimeService::finalize_pending_day(evening(22)).text("code"), "chapter_unavailable");
}

TEST_F(DayTimeServiceTest, LetsStoriesGoOnOvernight) {
  const auto next = [](const Value& chapter) {
    return DayTimeService::finalize_pending_day(chapter)["chapter1"];
  };
  for (const int64_t day : {4, 5, 6}) {
    // The evening of day 4 is the last that leaves the series open; from day 5 on it counts as
    // missed.
    EXPECT_EQ(next(evening(day))["series"]["gray_wolf"]["status"],
              day == 4 ? "inactive" : "missed");
    EXPECT_EQ(next(evening(day))["dungeons"].flag("bone_unlock_guaranteed"), day == 4);
  }
  // Nothing is guaranteed once the dungeon is already unlocked.
  const Value open = changed(evening(4), "dungeons.bone_unlocked", true);
  EXPECT_FALSE(next(open)["dungeons"].flag("bone_unlock_guaranteed"));
}

TEST_F(DayTimeServiceTest, HealsThePrinceALittleAndTheOthersWholly) {
  const struct {
    int64_t max_hp;
    int64_t hp;
    bool is_warm;
    // A night heals 15 percent of max_hp, or 20 with the warm stone: 50 + 15 = 65 and 50 + 20 =
    // 70. 95 + 15 stops at 100, and 15 percent of 7 is 1.05, which heals 1.
    int64_t healed;
  } kCases[] = {{100, 50, false, 65}, {100, 50, true, 70}, {100, 95, false, 100}, {7, 0, false, 1}};
  for (const auto& test : kCases) {
    Value night = evening(2);
    night.set("prince", "max_hp", test.max_hp);
    night.set("prince", "current_hp", test.hp);
    if (test.is_warm) night.push("inventory", "artifact_ids", "artifact_ch1_warm_stone");
    const Value morning = DayTimeService::reset_and_recover_for_day(night, 3);
    EXPECT_EQ(morning["prince"]["current_hp"], test.healed);
  }
  Value night = evening(2);
  const Value down =
      Object{{"recruited", true}, {"max_hp", 60}, {"current_hp", 0}, {"down_today", true}};
  night.set("party", "recruited_partners", "friend", down);
  night.set("party", "recruited_partners", "stranger", changed(down, "recruited", false));
  night.set("party", "hireling", down);
  night.set("daily_service_usage", "bath", 1);
  night.set("time_current", 0);
  const Value morning = DayTimeService::reset_and_recover_for_day(night, 3);
  const Value party = morning["party"];
  EXPECT_EQ(party["recruited_partners"]["friend"]["current_hp"], 60);
  // The default is true, so the flag has to be there and be false.
  EXPECT_FALSE(party["hireling"].flag("down_today", true));
  // Whoever isn't recruited is left as they were.
  EXPECT_TRUE(party["recruited_partners"]["stranger"].flag("down_today"));
  EXPECT_TRUE(morning["daily_service_usage"].empty());
  EXPECT_EQ(morning["time_current"], morning["time_max"]);
}

}  // namespace
