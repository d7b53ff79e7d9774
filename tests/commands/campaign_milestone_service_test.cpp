/*
 * Checks what is laid out after the battles of day 14 and day 21, depending on the dungeons
 * cleared and the artifacts already owned. Each row saves a run whose pursuer is beaten and lets a
 * CampaignPlayer go on from there. It is stopped twice: at the choice, to count the candidates,
 * and once the transition is committed, to see where the reward came from.
 */
#include "services/commands/campaign_milestone_service.h"

#include <gtest/gtest.h>

#include "commands/campaign_player.h"
#include "core/finish.h"
#include "core/json.h"
#include "services/campaign/chapter_progress.h"
#include "services/saves/profile_save_service.h"

namespace {

constexpr char kForge[] = "dungeon_ch3_forge";
constexpr char kArchive[] = "dungeon_ch3_archive";

// What the prince has done before the last battle of a chapter, and what is laid out for him after
// it.
struct Spoils {
  // Becomes part of the test's name, so it has to be unique and made of letters, digits or
  // underscores.
  std::string name;
  int64_t day;
  bool cleared_both;
  // Artifact ids that he has before the choice, which lower the number of candidates.
  Value owned;
  const char* source_code;
  size_t offered;
};

// Has both dungeons of the chapter cleared.
void clear_dungeons(Value& run, int64_t day) {
  // For day 14 two flags are enough. The third chapter has its dungeons settled by the progress
  // rules, one finished trip for each.
  if (day == 14) {
    run.set("chapter2", "fortress", "endpoint_complete", true);
    run.set("chapter2", "abbey", "endpoint_complete", true);
    return;
  }
  for (const char* const dungeon : {kForge, kArchive}) {
    // Differs per dungeon, so that the two count as separate trips.
    const std::string exploration = std::string("trip-to-") + dungeon;
    run.change("chapter3", [&](Value& chapter3) {
      ChapterProgress::settle_exploration(chapter3, run["chapter1"],
                                          Object{{"dungeon_id", dungeon},
                                                 {"exploration_id", exploration},
                                                 {"dungeon_close_pending", true},
                                                 {"boss_defeated", true},
                                                 {"current_floor", 6}},
                                          true, Value::array());
    });
  }
}

class SpoilsTest : public testing::TestWithParam<Spoils> {};

TEST_P(SpoilsTest, AreWhatThePrinceHasEarned) {
  const Spoils spoils = GetParam();
  TestGame game{"tests/fixtures/campaign"};
  game.save_with<ProfileSaveService>();
  Value run = played::with_pursuer("victory", spoils.day);
  if (spoils.cleared_both) clear_dungeons(run, spoils.day);
  for (const Value& id : spoils.owned) run.push("chapter1", "inventory", "artifact_ids", id);
  // A plain run is begun first, and the won one is then saved over it under the same generation,
  // as the next state of a stored game.
  game.begin(played::run_on_day(spoils.day));
  run.set("save_generation", game.run()["save_generation"]);
  const Value won = finish(game.saves().save("run", run));
  ASSERT_TRUE(won.flag("ok")) << won.text("error");

  CampaignPlayer player(game);
  // A level-up may have to be chosen first. It doesn't count, and the player deals with it and
  // goes on.
  const Value last = player.play_until([](const Value& cycle) {
    const Value choice = cycle["campaign_transition"]["choice"];
    return choice.is_object() && choice.text("type") != "level_up";
  });
  const Value journal = last["campaign_transition"];
  // The player hands back a refusal instead of a cycle when it gets stuck. That has no journal,
  // and its beginning is printed here.
  ASSERT_TRUE(journal.is_object()) << Json::write(last).substr(0, 2000);
  // Even where 0 are offered there must be a choice to stop at, only with an empty list.
  EXPECT_EQ(journal["choice"]["candidate_ids"].size(), spoils.offered);
  const Value ended = player.play_until(
      [](const Value& cycle) { return cycle["campaign_transition"].text("stage") == "committed"; });
  const Value rewards = ended["campaign_transition"]["selected_rewards"];
  ASSERT_FALSE(rewards.empty()) << Json::write(ended).substr(0, 2000);
  // Other rewards may come before it, so the last one is checked.
  EXPECT_EQ(rewards[rewards.size() - 1]["source_code"], spoils.source_code);
}
// With both dungeons cleared, day 21 offers 2 from CH3_FINAL_S. Owning one leaves 1, and owning
// both falls back to 3 from CH3_FINAL_A. Day 14 has no such fallback: its last cleared row stays
// with CH2_FINAL_S and offers 0.
INSTANTIATE_TEST_SUITE_P(
    Milestones, SpoilsTest,
    testing::Values(
        Spoils{"SecondChapter", 14, false, Value::array(), "CH2_FINAL_A", 3},
        Spoils{"SecondChapterCleared", 14, true, Value::array(), "CH2_FINAL_S", 2},
        Spoils{"SecondChapterHardlyAnyLeft", 14, true,
               Value::array({"artifact_ch1_legion_pact", "artifact_ch1_sanguine_crown",
                             "artifact_ch2_final_bleedmark"}),
               "CH2_FINAL_S", 1},
        Spoils{"SecondChapterNothingLeft", 14, true,
               Value::array({"artifact_ch1_legion_pact", "artifact_ch1_sanguine_crown",
                             "artifact_ch2_final_bleedmark", "artifact_ch2_final_stoneoath"}),
               "CH2_FINAL_S", 0},
        Spoils{"ThirdChapter", 21, false, Value::array(), "CH3_FINAL_A", 3},
        Spoils{"ThirdChapterCleared", 21, true, Value::array(), "CH3_FINAL_S", 2},
        Spoils{"OneLeftOfTheBest", 21, true, Value::array({"artifact_ch3_red_oath_seal"}),
               "CH3_FINAL_S", 1},
        Spoils{"NoneLeftOfTheBest", 21, true,
               Value::array({"artifact_ch3_page_timewheel", "artifact_ch3_red_oath_seal"}),
               "CH3_FINAL_A", 3},
        Spoils{"NothingLeft", 21, false,
               Value::array({"artifact_ch1_blood_covenant", "artifact_ch1_time_sand_fragment",
                             "artifact_ch3_armor_medal", "artifact_ch3_bloodweave_wrap",
                             "artifact_ch3_silent_lampshade", "artifact_ch3_twin_feather_knot"}),
               "CH3_FINAL_GOLD", 0}),
    [](const auto& spoils) { return spoils.param.name; });

}  // namespace
