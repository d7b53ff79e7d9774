#include "services/commands/meta_cycle_service.h"

#include <gtest/gtest.h>

#include "commands/campaign_player.h"
#include "console/testing/test_game.h"
#include "core/finish.h"
#include "core/json.h"
#include "services/saves/profile_commit.h"
#include "services/saves/profile_save_service.h"

namespace {

// A player with his profile.
class MetaCycleServiceTest : public testing::Test {
 protected:
  MetaCycleServiceTest() {
    game.save_with<ProfileSaveService>();
    open();
  }

  void open() { service = std::make_unique<MetaCycleService>(&game.saves(), &game.content()); }
  void restart() {
    service.reset();
    game.restart();
    open();
  }
  Value cycle() { return finish(service->snapshot())["cycle"]; }

  // Does something in the profile as the screen does.
  Value act(const std::string& action, Value arguments = Object{}) {
    const Value seen = cycle();
    const std::string revision = std::to_string(seen.integer("revision"));
    arguments.set("operation_id", seen.text("profile_id") + "/" + action + "/" + revision);
    arguments.set("expected_revision", seen["revision"]);
    return finish(service->command(action, arguments));
  }
  Value pick() {
    const Value draft = cycle()["start_draft"];
    return act("select", Object{{"artifact_id", draft["candidate_ids"][0]},
                                {"offer_version", draft["offer_version"]}});
  }

  TestGame game{"tests/fixtures/campaign"};
  std::unique_ptr<MetaCycleService> service;
};

TEST_F(MetaCycleServiceTest, LeadsANewPlayerIntoHisFirstMorning) {
  const Value profile = finish(service->initialize())["cycle"];
  EXPECT_EQ(profile["lifecycle"], "meta_ready");
  EXPECT_EQ(profile["revision"], 0);
  EXPECT_EQ(profile["progression"]["current_cycle"], 1);

  ASSERT_EQ(act("start")["cycle"]["lifecycle"], "start_draft");
  const Value draft = cycle()["start_draft"];
  EXPECT_EQ(draft["candidate_ids"].size(), 3u);
  const Value begun = pick();
  ASSERT_EQ(begun["cycle"]["lifecycle"], "active_run") << begun.text("error");

  const Value run = game.run();
  EXPECT_EQ(run["run_id"], draft["run_id"]);
  EXPECT_EQ(run["campaign"]["mode"], "campaign");
  EXPECT_EQ(run["chapter1"]["inventory"]["artifact_ids"],
            Value::array({draft["candidate_ids"][0]}));
  EXPECT_EQ(run["legacy_progress"]["artifacts_acquired"], 1);
  restart();
  EXPECT_EQ(finish(service->initialize())["cycle"], begun["cycle"]);
  EXPECT_EQ(game.run(), run);
}

// A profile that has grown so much that its prince beats everybody.
Value strong(Value meta) {
  for (const char* const direction : {"might", "constitution", "dexterity", "willpower"}) {
    meta.set("cycle", "levels", direction, 400);
  }
  return meta;
}

class CampaignTest : public testing::Test {
 protected:
  CampaignTest() {
    game.save_with<ProfileSaveService>();
    open();
    finish(player->profile.initialize());
  }
  void open() { player = std::make_unique<CampaignPlayer>(game); }
  void grow() {
    finish(
        ProfileCommit::save(&game.saves(), strong(finish(game.saves().load("meta"))["document"])));
  }
  static bool is_settled(const Value& cycle) { return cycle.text("lifecycle") == "settlement"; }

  TestGame game{"tests/fixtures/campaign"};
  std::unique_ptr<CampaignPlayer> player;
};

TEST_F(CampaignTest, PaysForALostRunAndOffersTheNext) {
  const Value cycle = player->play_until(is_settled);
  EXPECT_EQ(cycle["settlement"]["days"], 7) << Json::write(cycle);
  EXPECT_EQ(cycle["settlement"]["victory"], false);
}

TEST_F(CampaignTest, IsClearedFromChapterToChapter) {
  grow();
  const Value cycle = player->play_until(is_settled);
  EXPECT_EQ(cycle["settlement"]["days"], 21) << Json::write(cycle).substr(0, 3000);
  EXPECT_EQ(cycle["progression"]["pending_cycle"], 2);
}

// In the later cycles the campaign ends with another battle.
TEST_F(CampaignTest, EndsWithTheFinalBattleFromTheFourthCycleOn) {
  grow();
  for (int64_t number = 1; number <= 4; ++number) {
    const Value cycle = player->play_until(is_settled);
    ASSERT_EQ(cycle["settlement"]["days"], 21) << Json::write(cycle).substr(0, 3000);
    EXPECT_EQ(cycle["difficulty"], number);
    EXPECT_EQ(cycle["progression"]["pending_cycle"], number + 1);
    EXPECT_EQ(player->act("prepare")["cycle"]["lifecycle"], "meta_ready");
  }
}

}  // namespace
