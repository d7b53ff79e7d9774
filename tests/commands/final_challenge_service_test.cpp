/*
 * Drives the last battle of a campaign on a stored run, and checks that a screen closed halfway
 * does not leave commands locked. The battles begin from a finished campaign that is edited before
 * it goes into the game; the results are read from the answer or from the stored run. The lock
 * test is a template, as the meta cycle service has to keep the same rule under its own code.
 */
#include "services/commands/final_challenge_service.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>

#include "console/testing/test_game.h"
#include "core/finish.h"
#include "services/commands/meta_cycle_service.h"

namespace {

// A screen is closed while its service waits for the files. The next one's can work at once.
template <class Service>
void expect_free_after_closing(TestGame& game, const char* busy,
                               const std::function<Task<Value>(Service&)>& command) {
  const TaskOwner files;
  // Started and not awaited: the write keeps the files occupied, so the command of closed is still
  // waiting when next asks.
  start(&files, game.saves().save("run", game.run(), "queue_pause"));
  auto closed = std::make_unique<Service>(&game.saves(), &game.content());
  Service next(&game.saves(), &game.content());
  const TaskOwner screen;
  start(&screen, command(*closed));
  EXPECT_EQ(finish(command(next)).text("code"), busy);
  closed.reset();
  // Another refusal would do here; what counts is that the destroyed service no longer holds the
  // lock.
  EXPECT_NE(finish(command(next)).text("code"), busy);
}

TEST(FinalChallengeServiceTest, IsFreeAgainWhenAScreenClosesDuringACommand) {
  TestGame game("tests/fixtures/campaign");
  game.begin(played::finished_campaign(4));
  expect_free_after_closing<FinalChallengeService>(
      game, "command_busy", [](FinalChallengeService& service) { return service.start(); });
  expect_free_after_closing<MetaCycleService>(
      game, "busy", [](MetaCycleService& service) { return service.command("start", Object{}); });
}

// His story has given the partner more health than he can have in this battle.
TEST(FinalChallengeServiceTest, FightsBesideAPartnerWhoHasGrown) {
  TestGame game("tests/fixtures/campaign");
  const std::string isaac = "unit_ch3_partner_isaac";
  const int64_t most = game.content().get_definition("units", isaac).integer("max_hp");
  Value run = played::finished_campaign(4);
  run.push("chapter3", "partner_profile_ids", "profile_isaac");
  run.set("chapter1", "party", "active_partner_id", isaac);
  run.set("chapter1", "party", "recruited_partners", isaac,
          Object{{"recruited", true}, {"current_hp", most + 10}, {"down_today", false}});
  game.begin(run);

  FinalChallengeService service(&game.saves(), &game.content());
  const Value fought = finish(service.start());
  ASSERT_TRUE(fought.flag("ok")) << fought.text("error");
  // Stays null when the partner is not among the units, so the comparison fails then too.
  Value health;
  for (const Value& unit : game.run()["battle_in_progress"]["input_snapshot"]["units"]) {
    if (unit["definition_id"] == isaac) health = unit["stats"]["hp"];
  }
  EXPECT_EQ(health, most);
}

// A potion can leave him with more health than he keeps afterwards, and the victory counts all the
// same.
TEST(FinalChallengeServiceTest, AVictorInTheBestOfHealthIsPaid) {
  constexpr int64_t kMost = 10;
  TestGame game("tests/fixtures/campaign");
  Value run = played::finished_campaign(4);
  for (const char* const attribute : {"might", "dexterity", "constitution"}) {
    run.set("chapter1", "prince", attribute, 400);
  }
  game.begin(run);
  FinalChallengeService service(&game.saves(), &game.content());
  ASSERT_TRUE(finish(service.start()).flag("ok"));
  // Read again after the start, since the older copy lacks the battle and saving it would lose
  // that.
  run = game.run();
  // Lowered after the start, so the battle was prepared with his earlier health and what is left
  // must be cut down to 10.
  run.set("chapter1", "prince", "max_hp", kMost);
  run.set("chapter1", "prince", "current_hp", kMost);
  ASSERT_TRUE(finish(game.saves().save("run", run)).flag("ok"));
  const Value won = finish(service.complete());
  EXPECT_TRUE(won.flag("ok")) << won.text("error");
  EXPECT_EQ(won["chapter1"]["prince"]["current_hp"], kMost);
  EXPECT_TRUE(won["document"]["campaign"].flag("final_complete"));
}

}  // namespace
