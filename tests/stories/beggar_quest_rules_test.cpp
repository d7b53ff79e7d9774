/*
 * Plays the beggars' quest by calling its rules in turn and handing the chapter that each returns
 * to the next. Gifts become a receipt, the receipt a right that is kept apart from the chapter,
 * and the right gold and a blessing in the following run. Between the steps the tests repeat calls
 * or make them at the wrong time, to see that these are told apart from the proper ones.
 */
#include "services/stories/beggar_quest_rules.h"

#include <gtest/gtest.h>

#include "services/saves/testing/played.h"

namespace {

constexpr char kRun[] = "run-00000000-00000000-00000000-00000001";
constexpr char kNextRun[] = "run-00000000-00000000-00000000-00000002";

TEST(BeggarQuestRulesTest, HasADayForEachBeggarWithoutRecordedOnes) {
  const Value progress = Object{{"source_run_id", kRun}};
  Value days = Value::array();
  for (const char* const id : {"beggar_ch1_1", "beggar_ch1_2", "beggar_ch2_1", "beggar_ch2_2",
                               "beggar_ch3_1", "beggar_ch3_2"}) {
    days.push(BeggarQuestRules::appearance_day(progress, id));
  }
  // The days do not always follow the ids: beggar_ch2_2 comes on day 12, before beggar_ch2_1 on
  // day 14.
  EXPECT_EQ(days, Value::array({5, 6, 14, 12, 17, 19}));
}

// From the first coin to the first morning of the next run.
TEST(BeggarQuestRulesTest, RewardsWhoeverPaysAllSix) {
  Value chapter = played::run_on_day(1)["chapter1"];
  // Without this, initialize would meet a chapter that may already hold a quest.
  chapter.erase("flags", BeggarQuestRules::QUEST_KEY);
  chapter = BeggarQuestRules::initialize(chapter, kRun, RngService(played::kRunSeed))["chapter1"];
  // Exactly enough for all six, as nothing is left after the loop.
  chapter.set("gold", 30);
  const Value quest = chapter["flags"][BeggarQuestRules::QUEST_KEY];
  EXPECT_EQ(BeggarQuestRules::donate(chapter, kRun, "beggar_ch3_2").text("code"),
            "beggar_not_here");
  Value given;
  for (const auto& [id, day] : quest["appearance_days"].members()) {
    // In "beggar_ch2_1" the character at 9 is "2", the key of the locations; the ending picks the
    // first or second of them.
    const std::string index = id.substr(9, 1);
    chapter.set("day", day);
    chapter.set("location_id", quest["locations"][index][id.ends_with("1") ? 0 : 1]);
    EXPECT_EQ(BeggarQuestRules::preview(chapter, kRun)["beggars"][0]["id"], id);
    // Asked before each gift, the sixth included, so a receipt cannot come early.
    EXPECT_TRUE(BeggarQuestRules::reward_receipt(chapter, kRun).empty());
    given = BeggarQuestRules::donate(chapter, kRun, id);
    ASSERT_TRUE(given.flag("ok")) << given.text("error");
    chapter = given["chapter1"];
  }
  EXPECT_TRUE(given.flag("became_god"));
  EXPECT_EQ(chapter["gold"], 0);
  EXPECT_EQ(BeggarQuestRules::donate(chapter, kRun, "beggar_ch1_1")["gold_spent"], 0);

  const Value receipt = BeggarQuestRules::reward_receipt(chapter, kRun);
  Value rights = BeggarQuestRules::queue_entitlement(Object{}, receipt)["rights"];
  EXPECT_TRUE(BeggarQuestRules::queue_entitlement(rights, receipt).flag("duplicate"));
  Value other = receipt;
  other.set("source_run_id", kNextRun);
  // The run's id is also part of source_id, so both change together and the refusal is about the
  // reward that is still waiting.
  other.set("source_id", std::string("beggar_quest/") + kNextRun + "/completed");
  EXPECT_EQ(BeggarQuestRules::queue_entitlement(rights, other).text("code"),
            "pending_beggar_reward_exists");

  const Value morning = played::run_on_day(1)["chapter1"];
  // The run that earned the reward may not spend it.
  EXPECT_EQ(BeggarQuestRules::apply_next_run(morning, kRun, rights).text("code"),
            "reward_requires_next_run");
  const Value begun = BeggarQuestRules::apply_next_run(morning, kNextRun, rights);
  ASSERT_TRUE(begun.flag("ok")) << begun.text("error");
  EXPECT_EQ(begun["chapter1"].integer("gold"), morning.integer("gold") + 100);
  EXPECT_TRUE(BeggarQuestRules::blessing_summon(begun["chapter1"], kNextRun).flag("active"));
  // Again after an interruption, with or without the profile's half of it.
  for (const Value& known : {rights, begun["rights"]}) {
    // The chapter is already paid here, while the first of the two rights still has the reward
    // waiting. Either way the outcome must be the same rights and an unchanged chapter, without
    // another 100 gold.
    const Value again = BeggarQuestRules::apply_next_run(begun["chapter1"], kNextRun, known);
    EXPECT_TRUE(again.flag("duplicate"));
    EXPECT_EQ(again["rights"], begun["rights"]);
    EXPECT_EQ(again["chapter1"], begun["chapter1"]);
  }
}

}  // namespace
