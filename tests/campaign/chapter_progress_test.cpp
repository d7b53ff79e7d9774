#include "services/campaign/chapter_progress.h"

#include <gtest/gtest.h>

#include "core/dotted_path.h"
#include "core/testing/changed.h"
#include "services/campaign/chapter3_state.h"
#include "services/documents/chapter_context.h"

namespace {

Value run_in(int64_t chapter) {
  Value campaign = ChapterContext::create_campaign("campaign");
  campaign.set("active_chapter", chapter);
  return Object{{"campaign", campaign},
                {"chapter1", Object{{"day", 7 * chapter - 6}, {"inventory", Object{}}}},
                {"chapter2", ChapterContext::create_chapter2()},
                {"chapter3", Chapter3State::create()}};
}

Value day(int64_t day, int64_t milestone = 0) {
  return Object{{"ok", true}, {"chapter1", Object{{"day", day}}}, {"milestone_day", milestone}};
}

TEST(ChapterProgress, GoesOnWithTheDays) {
  const struct {
    Value run;
    Value change;
    const char* place;
    Value expected;
  } kCases[] = {
      {run_in(2), day(8), "chapter2.abbey.unlocked", false},
      {run_in(2), day(9), "chapter2.abbey.unlocked", true},
      {run_in(2), day(14, 14), "chapter2.pursuer.state", "preparation"},
      {changed(run_in(2), "chapter2.pursuer.state", "battle"), day(14, 14),
       "chapter2.pursuer.state", "battle"},
      {run_in(3), day(15), "chapter3.archive.unlocked", false},
      {run_in(3), day(16), "chapter3.archive.unlocked", true},
      {run_in(3), day(19), "chapter3.pursuer.state", "noticed"},
      {changed(run_in(3), "chapter3.olivia", Object{{"state", "helped"}, {"helped_day", 16}}),
       day(17), "chapter3.olivia.state", "ready"},
      {changed(run_in(3), "chapter3.olivia.state", "ready"), day(21, 21), "chapter3.olivia.state",
       "expired"},
      {changed(run_in(3), "chapter3.gray.state", "failed"), day(21, 21), "chapter3.gray.state",
       "failed"},
      {changed(run_in(3), "campaign.mode", "demo7"), day(16), "chapter3.archive.unlocked", false},
  };
  for (const auto& test : kCases) {
    Value run = test.run;
    Value change = test.change;
    ChapterProgress::apply_day_result(run, change);
    EXPECT_EQ(DottedPath::get(run, test.place), test.expected) << test.place;
    EXPECT_EQ(change["chapter1"]["flags"].flag("chapter3_action_lock"),
              change.integer("milestone_day") == 21);
  }
}

TEST(ChapterProgress, CountsVictoriesOfWhoeverHasJoined) {
  const Value victory = Object{{"result", Object{{"code", "victory"}}}};
  const Value party =
      Object{{"player_partner_001",
              Object{{"kind", "partner"}, {"definition_id", "unit_ch2_partner_karl"}}}};
  const auto victories = [&](int64_t chapter, const char* state) {
    Value run = changed(run_in(chapter), "chapter2.karl.state", state);
    ChapterProgress::record_partner_victory(run, victory, party);
    ChapterProgress::record_partner_victory(run, Object{}, party);
    return run["chapter2"]["karl"].integer("victories");
  };
  EXPECT_EQ(victories(2, "joined"), 1);
  EXPECT_EQ(victories(2, "rescued"), 0);
  EXPECT_EQ(victories(3, "joined"), 0);
}

TEST(ChapterProgress, SettlesWhatTheAbbeyHeld) {
  const Value abbey =
      Object{{"dungeon_id", "dungeon_ch2_corrupted_abbey"}, {"exploration_id", "e"}};
  const Value with_sample =
      Object{{"inventory", Object{{"story_item_ids", Value::array({"story_ch2_abbey_sample"})}}}};
  const struct {
    const char* state;
    bool closed;
    Value chapter;
    const char* expected;
  } kCases[] = {{"accepted", true, with_sample, "sample_brought_out"},
                {"available", true, with_sample, "available"},
                {"available", true, Object{}, "failed"},
                {"accepted", false, Object{}, "accepted"}};
  for (const auto& test : kCases) {
    Value story = run_in(2)["chapter2"];
    story.set("magic", "state", test.state);
    story.set("abbey", "closed", test.closed);
    ChapterProgress::settle_exploration_story(story, test.chapter, abbey, true);
    EXPECT_EQ(story["magic"]["state"], test.expected);
  }
}

TEST(ChapterProgress, ClosesALateDungeonOnlyForThoseWhoComeHome) {
  const Value forge = Object{{"dungeon_id", "dungeon_ch3_forge"},
                             {"exploration_id", "exploration/run-a1/0009"},
                             {"dungeon_close_pending", true},
                             {"boss_defeated", true},
                             {"current_floor", 6}};
  const Value seal = Value::array({"story_ch3_cargo_seal"});
  const Value chapter = Object{{"day", 18}, {"inventory", Object{{"story_item_ids", seal}}}};
  Value story = run_in(3)["chapter3"];
  story.set("gray", "state", "accepted");
  const Value start = story;

  ChapterProgress::settle_exploration(story, chapter, forge, false, Value::array());
  EXPECT_FALSE(story["forge"].flag("closed"));
  EXPECT_EQ(story["gray"]["state"], "accepted");
  const Value once = story;
  ChapterProgress::settle_exploration(story, chapter, forge, true, seal);
  EXPECT_EQ(story, once);

  story = start;
  ChapterProgress::settle_exploration(story, chapter, forge, true, seal);
  EXPECT_EQ(story["forge"]["safe_clear_receipt"],
            (Object{{"exploration_id", "exploration/run-a1/0009"},
                    {"dungeon_id", "dungeon_ch3_forge"},
                    {"day", 18},
                    {"outcome", "withdrawn"}}));
  EXPECT_EQ(story["gray"]["state"], "brought_out");

  story = start;
  ChapterProgress::settle_exploration(story, Object{}, forge, true, Value::array());
  EXPECT_TRUE(story["forge"].flag("endpoint_complete"));
  EXPECT_EQ(story["gray"]["state"], "failed");
  EXPECT_EQ(Chapter3State::validate(story), Value::array());
}

TEST(ChapterProgress, KeepsEveryDungeonsRecordInItsPlace) {
  const Value record = Object{{"unlocked", true}, {"closed", true}, {"endpoint_complete", false}};
  Value run = run_in(1);
  for (const char* id :
       {"dungeon_ch1_goblin_camp", "dungeon_ch2_ogre_fortress", "dungeon_ch3_forge"}) {
    EXPECT_NE(ChapterProgress::dungeon_record(run, id), record);
    EXPECT_TRUE(ChapterProgress::set_dungeon_record(run, id, record));
    EXPECT_EQ(ChapterProgress::dungeon_record(run, id), record);
  }
  EXPECT_TRUE(run["chapter1"]["dungeons"].flag("goblin_closed"));
  EXPECT_FALSE(ChapterProgress::set_dungeon_record(run, "dungeon_ch1_wilderness_depths", record));
  EXPECT_EQ(ChapterProgress::dungeon_record(run, "dungeon_ch1_wilderness_depths"), Object{});
  run.set("chapter3", nullptr);
  EXPECT_FALSE(ChapterProgress::set_dungeon_record(run, "dungeon_ch3_forge", record));
}

}  // namespace
