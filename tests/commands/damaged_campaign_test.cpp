/*
 * Plays a campaign in a test game, breaks, removes or replaces its save files, and checks that the
 * run goes on from where it stood. The fixture keeps one game while players come and go: a
 * reopening drops the player, harms the files, restarts the game and initializes a new profile,
 * whose answer stays in opened. The tests use play_until to reach a certain state of the cycle, do
 * the harm there, and compare the run's day, id or generation with what was reached before.
 */
#include <gtest/gtest.h>

#include "commands/campaign_player.h"
#include "core/finish.h"
#include "core/host.h"
#include "core/succeed.h"
#include "services/saves/profile_commit.h"
#include "services/saves/profile_save_service.h"

namespace {

constexpr char kRun[] = "phase1/run_save.json";
constexpr char kProfile[] = "phase1/meta_save.json";

// A strong prince whose files come to harm.
class DamagedCampaignTest : public testing::Test {
 protected:
  DamagedCampaignTest() {
    game.save_with<ProfileSaveService>();
    open();
    // The snapshot comes after open(), so the levels are set in a document that initialize() has
    // already dealt with, and its other fields go into the commit as they were.
    Value meta = finish(player->profile.snapshot())["document"];
    for (const char* const direction : {"might", "constitution", "dexterity", "willpower"}) {
      meta.set("cycle", "levels", direction, 400);
    }
    succeed(finish(ProfileCommit::save(&game.saves(), meta)));
  }
  void open() {
    player = std::make_unique<CampaignPlayer>(game);
    opened = finish(player->profile.initialize());
  }
  // Closes the game, does something to its files and opens it again.
  void reopen_after(const std::function<void(Files&)>& harm) {
    // The player goes before the files are touched, and the restart comes after the harm, so the
    // next player starts from the harmed files.
    player.reset();
    harm(*host().user_files);
    game.restart();
    open();
  }
  static std::string stage(const Value& cycle) {
    return cycle["campaign_transition"].text("stage");
  }

  TestGame game{"tests/fixtures/campaign"};
  std::unique_ptr<CampaignPlayer> player;
  Value opened;
};

// The files begin anew then, but the journal knows how far the run had come.
TEST_F(DamagedCampaignTest, KeepsAVictoryWithoutTheRunsFiles) {
  succeed(player->play_until([](const Value& cycle) { return stage(cycle) == "choices_pending"; }));
  reopen_after([](Files& files) {
    // A lone brace is no complete JSON, so neither the save nor its backup can be parsed and the
    // run has to come back from the profile.
    files.write(kRun, "{");
    files.write(std::string(kRun) + ".bak", "{");
  });
  const Value cycle =
      player->play_until([](const Value& cycle) { return stage(cycle) == "committed"; });
  // Stops the test here, since a cycle that is not committed would make the comparisons below
  // meaningless.
  ASSERT_EQ(stage(cycle), "committed") << cycle.text("error");
  EXPECT_EQ(game.run()["chapter1"]["day"], 8);
  EXPECT_EQ(game.run()["save_generation"], cycle["campaign_transition"]["target_generation"]);
}

// The profile knows how often the run was saved when its chapter ended, and refuses older files.
TEST_F(DamagedCampaignTest, GoesOnWhenTheFilesGetLostInTheNextChapter) {
  // Both turns share one game, the first with broken files and the second with removed ones, so
  // the day is read anew in each.
  for (const bool is_removed : {false, true}) {
    succeed(player->play_until([](const Value& cycle) { return stage(cycle) == "committed"; }));
    const int64_t day = game.run()["chapter1"].integer("day");
    for (const std::string& path : {std::string(kRun), std::string(kRun) + ".bak"}) {
      if (is_removed) {
        host().user_files->remove(path);
      } else {
        host().user_files->write(path, "{");
      }
    }
    // The files were harmed under an open game, so these two days must be played and saved without
    // a reopening.
    succeed(player->days.play_to(day + 2));
    EXPECT_EQ(game.run()["chapter1"]["day"], day + 2);
    // Nothing is harmed this time: the reopening only shows that what was saved since is accepted
    // again.
    reopen_after([](Files&) {});
    EXPECT_EQ(game.run()["chapter1"]["day"], day + 2) << opened.text("error");
  }
}

// An older profile knows nothing of the days since.
TEST_F(DamagedCampaignTest, NeverThrowsARunBack) {
  const auto keep_profile = [](std::string& kept) {
    kept = host().user_files->read(kProfile).text.as_text();
  };
  std::string with_draft;
  std::string with_journal;
  succeed(player->play_until(
      [](const Value& cycle) { return cycle.text("lifecycle") == "start_draft"; }));
  const Value draft = player->cycle()["start_draft"];
  // Makes the selection fail halfway, so that the copy kept below still comes from before an
  // active run.
  player->profile.injected_failure = "activation_run";
  const Value selected = player->act(
      "select", Object{{"artifact_id", draft["candidate_ids"][0]}, {"offer_version", 0}});
  EXPECT_FALSE(selected.flag("ok"));
  keep_profile(with_draft);
  succeed(player->play_until([](const Value& cycle) {
    return stage(cycle) == "choices_pending" && cycle["campaign_transition"]["choice"].empty();
  }));
  keep_profile(with_journal);
  succeed(player->play_until([](const Value& cycle) { return stage(cycle) == "committed"; }));
  // Day 10 lies after both copies, so each of them is older than the run's own files, which stay
  // untouched.
  succeed(player->days.play_to(10));
  const auto put_back = [&](const std::string& profile) {
    reopen_after([&](Files& files) {
      files.write(kProfile, profile);
      // The backup has to go too, or a newer profile would still lie beside the old one.
      files.remove(std::string(kProfile) + ".bak");
    });
  };
  put_back(with_journal);
  const Value cycle =
      player->play_until([](const Value& cycle) { return stage(cycle) == "committed"; });
  EXPECT_EQ(stage(cycle), "committed") << cycle.text("error");
  EXPECT_EQ(game.run()["chapter1"]["day"], 10);
  put_back(with_draft);
  // No play comes between the reopening and this check, so initialize() alone must have found the
  // run.
  EXPECT_EQ(opened["cycle"]["lifecycle"], "active_run") << opened.text("error");
  EXPECT_EQ(game.run()["chapter1"]["day"], 10);
}

// Otherwise its backup would bring the run before this one back.
TEST_F(DamagedCampaignTest, KeepsTheFirstMorningOfASecondRun) {
  succeed(player->play_until(
      [](const Value& cycle) { return cycle.text("lifecycle") == "active_run"; }));
  succeed(player->act("abandon"));
  const Value second = player->play_until(
      [](const Value& cycle) { return cycle.text("lifecycle") == "active_run"; });
  // Only the main file is broken. A backup still holding the abandoned run would show here as
  // another run_id.
  reopen_after([](Files& files) { files.write(kRun, "{"); });
  EXPECT_EQ(game.run()["run_id"], second["active_run_id"]);
}

}  // namespace
