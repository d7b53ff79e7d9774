/*
 * Plays a prince's visit to the goblins' camp in a test game, and checks which commands of the
 * exploration service are taken, refused or held back. The fixture puts a prepared run into the
 * game; the service answers with a code or with the changed document, and the tests compare that
 * with what they asked for. A test that needs another state edits the local run and begins the
 * game with it again before its next command.
 */
#include "services/commands/exploration_service.h"

#include <gtest/gtest.h>

#include "console/testing/test_game.h"
#include "core/finish.h"
#include "services/builds/level_up_service.h"
#include "services/documents/interaction_feedback.h"

namespace {

// A prince who has just come into the goblins' camp.
class ExplorationServiceTest : public testing::Test {
 protected:
  ExplorationServiceTest() { game.begin(run); }

  // The service works on what the game has stored, so an edit of run counts for nothing until
  // begin is called with it.
  void change_exploration(const char* field, const Value& value) {
    run.set("chapter1", "exploration", field, value);
    game.begin(run);
  }

  // Declared first because the two members below are built from its saves and content.
  TestGame game;
  ExplorationService service{&game.saves(), &game.content()};
  Value run =
      played::with_expedition(played::run_on_day(3), game.content(), "dungeon_ch1_goblin_camp", 1);
};

TEST_F(ExplorationServiceTest, ReadiesOneToThreeLearnedSkillsInASafeRoom) {
  const Value learned = run["chapter1"]["prince"]["learned_skill_ids"];
  // The order is turned round, so that the comparison also proves that the chosen order is kept.
  const Value chosen = Value::array({learned[1], learned[0]});
  const Value answer = finish(service.set_equipped_skills(chosen));
  ASSERT_TRUE(answer.flag("ok")) << answer.text("error");
  EXPECT_EQ(answer["chapter1"]["prince"]["equipped_skill_ids"], chosen);
  EXPECT_EQ(answer["document"], game.run());

  // No skill, four, one twice, and one never learned: after each the list chosen before still
  // stands.
  for (const Value& wrong :
       {Value::array(), Value::array({"a", "b", "c", "d"}), Value::array({learned[0], learned[0]}),
        Value::array({learned[0], "skill_nobody_has_taught_him"})}) {
    const Value refused = finish(service.set_equipped_skills(wrong));
    EXPECT_EQ(refused.text("code"), "invalid_skills");
    EXPECT_EQ(refused["document"]["chapter1"]["prince"]["equipped_skill_ids"], chosen);
  }
  change_exploration("current_room_instance_id", "");
  EXPECT_EQ(finish(service.set_equipped_skills(chosen)).text("code"), "skills_blocked");
}

TEST_F(ExplorationServiceTest, GivesThePassiveThatWasChosenFromAHiddenRoom) {
  const Value offered =
      LevelUpService::bonus_passive_candidates(game.content(), run["chapter1"])["candidates"];
  ASSERT_FALSE(offered.empty());
  const std::string upgrade = offered[0].text("id");
  change_exploration("blocking_choice", Object{{"schema_version", 1},
                                               {"type", "hidden_passive"},
                                               {"choice_id", "hidden/1"},
                                               {"candidate_ids", Value::array({upgrade})}});

  // One half of each pair is wrong, first the choice, then the upgrade. Neither may use up the
  // choice, for the right pair must still work below.
  for (const auto& [choice_id, upgrade_id] :
       {std::pair("hidden/0", upgrade), std::pair("hidden/1", std::string("upgrade_other"))}) {
    const Value stale = finish(service.choose_hidden_passive(choice_id, upgrade_id));
    EXPECT_EQ(stale.text("code"), "hidden_choice_stale");
  }
  const Value answer = finish(service.choose_hidden_passive("hidden/1", upgrade));
  ASSERT_TRUE(answer.flag("ok")) << answer.text("error");
  EXPECT_EQ(answer["chapter1"]["prince"]["upgrade_levels"][upgrade], 1);
  EXPECT_TRUE(answer["exploration"]["blocking_choice"].is_null());
  const Value receipt = InteractionFeedback::pending(answer["chapter1"]);
  EXPECT_EQ(receipt["selection"], upgrade);
  EXPECT_FALSE(receipt["before"]["upgrades"].has(upgrade));

  // Nothing more can be done until he has seen what it brought him.
  const Value skills = answer["chapter1"]["prince"]["equipped_skill_ids"];
  EXPECT_EQ(finish(service.set_equipped_skills(skills)).text("code"), "result_confirmation");
  EXPECT_TRUE(finish(service.snapshot()).flag("ok"));
}

}  // namespace
