/*
 * Checks the topic a character offers each day and the text that foretells what training does. The
 * first test feeds a small topic file through the host's resources and has to load the campaign
 * again before that file goes out of scope. The second compares Chinese text, so the language
 * chosen in the first must not outlive it.
 */
#include "core/host.h"
#include "core/memory_files.h"
#include "services/text/display_locale.h"
#include "services/world/daily_chatter.h"
#include "services/world/journey_guide.h"
#include "world/world_fixture.h"

namespace {

class GuidanceTest : public WorldFixture {
 protected:
  // Runs after each test, even a failed one, because the language is shared beyond the fixture.
  ~GuidanceTest() override { DisplayLocale::forget_language(); }
};

TEST_F(GuidanceTest, EverybodyHasATopicForEachDayInAnOrderOfTheRun) {
  DisplayLocale::set_language("en");
  MemoryFiles files;
  files.make_folder("content/text");
  files.write("content/text/daily_chatter.json",
              R"({"aliases": {"unit_hearn": "hearn"}, "characters": {"hearn": {"topics": [
                   {"id": "t1", "question": "?"}, {"id": "t2"}, {"id": "t3"}, {"id": "t4"},
                   {"id": "t5", "locations": ["map_b"]}]}}})");
  host().resources = &files;
  host().number = Host::latest_number++;

  const auto topics = [](const std::string& run, const std::string& actor) {
    std::string ids;
    for (int64_t day = 0; day <= 6; ++day) {
      ids += DailyChatter::topic(run, day, actor, "map_a").text("id");
    }
    return ids;
  };
  // t5 belongs to map_b and stays out at map_a, which leaves four topics that repeat: day 4 gives
  // t1 again, as 4 mod 4 is 0.
  EXPECT_EQ(topics("run-a", "hearn"), "t1t2t3t4t1t2t3");
  EXPECT_EQ(topics("run-a", "unit_hearn"), topics("run-a", "hearn"));
  EXPECT_NE(topics("run-b", "hearn"), topics("run-a", "hearn"));
  EXPECT_EQ(topics("run-a", "ailin"), "");
  EXPECT_EQ(DailyChatter::topic("run-a", 4, "hearn", "map_a")["question"], "?");
  // Before the files are gone.
  EXPECT_EQ(ChosenContent::use("tests/fixtures/campaign", true), Value::array());
}

TEST_F(GuidanceTest, TellsWhatMoreTrainingWouldChange) {
  const auto preview = [](const char* attribute) {
    return JourneyGuide::training_preview(content(), chapter(), attribute);
  };
  EXPECT_EQ(preview("attack"), "");
  EXPECT_TRUE(preview("might").starts_with("武勇 ")) << preview("might");
  EXPECT_TRUE(preview("constitution").ends_with("，当前生命不恢复")) << preview("constitution");
  EXPECT_TRUE(preview("dexterity").ends_with("\n提高王子的行动速度")) << preview("dexterity");
  EXPECT_TRUE(preview("willpower").ends_with("\n增强采用意志加成的魔法、治疗与召唤战技"));
}

}  // namespace
