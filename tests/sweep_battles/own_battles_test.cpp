/*
 * Fights sample battles with the game's own content, to find what the simulator cannot take and
 * what upsets the balance. The first three tests put one encounter, possession or upgrade at a
 * time into a battle and ask only that it be decided. The last two gather many battles in a
 * BattleTally and judge the sums. All rest on the fixture, which chooses the content before each
 * test.
 */
#include <gtest/gtest.h>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/text_format.h"
#include "sweep_battles/battle_tally.h"
#include "sweep_battles/sample_battle.h"
#include "sweep_battles/sample_company.h"

namespace {

constexpr int64_t kHighestStage = 8;
// Indexed by chapter - 1, so the second chapter may reach 250 and no more.
constexpr int64_t kLongestBattle[] = {120, 250, 400};  // princes of the later chapters can heal

class OwnBattles : public testing::Test {
 protected:
  // Anything but an empty list is a failure, and a fatal one here keeps the test's body from
  // running.
  void SetUp() override { ASSERT_EQ(ChosenContent::use("content", false), Value::array()); }

  // Lets the prince fight and wants a result; `what` tells which battle has none.
  void fight(const std::string& what, const Value& chapter, const std::string& encounter_id,
             int64_t stage = 0) {
    const Value encounter = content_.get_definition("encounters", encounter_id);
    // The last argument is the same for all, so battles differ only by chapter, encounter and
    // stage, and a failure comes back in the next run.
    const Value answer = SampleBattle::fight(content_, chapter, encounter, stage,
                                             "00000000-00000000-00000000-00000001");
    const std::string& outcome = answer["result"].text("code");
    // Who wins does not matter. EXPECT lets the loops go on, so one run names every battle without
    // a result.
    EXPECT_TRUE(outcome == "victory" || outcome == "defeat")
        << what << ": " << answer.text("error") << answer["result"].text("error");
  }

  // A prince who could meet that, or have it.
  static Value prince_for(const Value& definition) {
    return SampleCompany::first_morning(SampleCompany::chapter_of(definition));
  }

  const ContentDB& content_ = KeptObject<ContentDB>::get();
  const std::string usual_encounter_ = "encounter_ch1_goblin_front_door";
};

TEST_F(OwnBattles, TakeEveryEncounterAtEveryStrength) {
  for (const Value& encounter : content_.get_definitions("encounters")) {
    // Stage 0 counts too, which makes nine battles for each encounter.
    for (int64_t stage = 0; stage <= kHighestStage; ++stage) {
      const std::string& id = encounter.text("id");
      fight(id + " at stage " + std::to_string(stage), prince_for(encounter), id, stage);
    }
  }
}

TEST_F(OwnBattles, TakeEveryThingThatThePrinceCanHave) {
  for (const Value& piece : content_.get_definitions("equipment")) {
    Value chapter = prince_for(piece);
    // The piece itself names its slot, and takes the place of whatever the prince wore there.
    chapter.set("prince", "equipment", piece.text("equipment_slot"), piece["id"]);
    fight(piece.text("id"), chapter, usual_encounter_);
  }
  for (const Value& artifact : content_.get_definitions("artifacts")) {
    Value chapter = prince_for(artifact);
    chapter.push("inventory", "artifact_ids", artifact["id"]);
    fight(artifact.text("id"), chapter, usual_encounter_);
  }
  for (const Value& skill : content_.get_definitions("skills")) {
    if (skill.text("source_kind") != "learnable_skill") continue;
    Value chapter = prince_for(skill);
    // Replaces the whole list, so this is the only skill he has equipped, whereas an artifact is
    // added to those he carries.
    chapter.set("prince", "equipped_skill_ids", Value::array({skill["id"]}));
    fight(skill.text("id"), chapter, usual_encounter_);
  }
}

TEST_F(OwnBattles, TakeEveryUpgradeAtEveryLevel) {
  for (const Value& upgrade : content_.get_definitions("upgrades")) {
    const std::string& kind = upgrade.text("source_kind");
    for (int64_t level = 1; level <= upgrade.integer("max_level"); ++level) {
      Value chapter = prince_for(upgrade);
      // Only this kind is stored with a level. The others are held by id alone, in one of two
      // lists, and for them the level shows just in the message.
      if (kind == "level_upgrade") {
        chapter.set("prince", "upgrade_levels", upgrade.text("id"), level);
      } else {
        const bool is_blessing = kind == "demon_blessing";
        chapter.push("prince", is_blessing ? "demon_blessing_ids" : "endpoint_passive_ids",
                     upgrade["id"]);
      }
      fight(upgrade.text("id") + " at level " + std::to_string(level), chapter, usual_encounter_);
    }
  }
}

TEST_F(OwnBattles, GrowHarderWithTheCycleAndEasierWithTheProfile) {
  const auto wins = [&](int64_t cycle, int64_t growth) {
    BattleTally tally(content_, 1, cycle, growth);
    // Each tally gets the same numbers, 0 to 149, so the compared sides differ only in cycle or
    // growth.
    for (int64_t battle = 0; battle < 150; ++battle) tally.add_battle(battle);
    return tally.won();
  };
  EXPECT_GT(wins(1, 0), wins(3, 0));
  // Growth is tried in the third cycle, against the same princes without it.
  EXPECT_GT(wins(3, 8), wins(3, 0));
}

// tools/sweep-battles does the same with many more.
TEST_F(OwnBattles, EndInTimeAndLeaveNobodyIdle) {
  for (const int64_t chapter : {1, 2, 3}) {
    BattleTally tally(content_, chapter);
    // A chapter without opponents has nothing to fight and is passed over.
    if (!tally.has_opponents()) continue;
    for (int64_t battle = 0; battle < 1500; ++battle) tally.add_battle(battle);
    // Each check brings the tally's whole report along, since a sum alone would not tell which
    // battles were at fault.
    EXPECT_TRUE(tally.failures().empty()) << tally.report();
    EXPECT_LE(tally.longest(), kLongestBattle[chapter - 1]) << tally.report();
    EXPECT_TRUE(tally.silent().empty()) << tally.report();
  }
}

}  // namespace
