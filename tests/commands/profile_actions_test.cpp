/*
 * Checks the rules under which a profile accepts commands: which action is allowed in which state,
 * how repeated, late and unknown commands are answered, and what growth costs. The fixture plays
 * with a CampaignPlayer up to a wanted lifecycle, or writes single fields of the cycle into the
 * stored profile to set up a state directly. Commands then go to the profile, and the tests read
 * the lifecycle, the code or the balance afterwards. The price test needs no game and brings
 * settings of its own.
 */
#include "services/profile/profile_action.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <set>

#include "commands/campaign_player.h"
#include "core/finish.h"
#include "core/host.h"
#include "core/json.h"
#include "core/succeed.h"
#include "services/profile/growth_prices.h"
#include "services/saves/profile_commit.h"
#include "services/saves/profile_save_service.h"

namespace {

class ProfileActionsTest : public testing::Test {
 protected:
  ProfileActionsTest() {
    game.save_with<ProfileSaveService>();
    player = std::make_unique<CampaignPlayer>(game);
    succeed(finish(player->profile.initialize()));
  }
  // A failed ASSERT leaves this helper and not the test that called it, which goes on with
  // whatever state there is; the same holds for the two helpers below.
  void come_to(const std::string& lifecycle) {
    const Value cycle = player->play_until(
        [&](const Value& cycle) { return cycle.text("lifecycle") == lifecycle; });
    ASSERT_EQ(cycle["lifecycle"], lifecycle) << cycle.text("error");
  }
  void save_cycle(const char* name, const Value& value) {
    Value meta = finish(player->profile.snapshot())["document"];
    meta.set("cycle", name, value);
    ASSERT_TRUE(finish(ProfileCommit::save(&game.saves(), meta)).flag("ok"));
  }
  // Has every action refused that the state does not allow.
  void expect_refusals(const std::string& lifecycle) {
    const Value before = player->cycle();
    ASSERT_EQ(before["lifecycle"], lifecycle);
    for (const ProfileAction& action : ProfileAction::all()) {
      if (std::ranges::count(action.states, lifecycle) > 0) continue;
      // No arguments are given, so the state has to be checked before them, or another code would
      // come back.
      EXPECT_EQ(player->act(std::string(action.name))["code"], action.code)
          << action.name << " in " << lifecycle;
    }
    // Equal in its revision too: a refused command must not make the next one stale.
    EXPECT_EQ(player->cycle(), before);
  }
  std::string lifecycle_after(const std::string& action, const Value& arguments = Object{}) {
    const Value answer = player->act(action, arguments);
    return answer.flag("ok") ? answer["cycle"].text("lifecycle") : answer.text("code");
  }

  TestGame game{"tests/fixtures/campaign"};
  std::unique_ptr<CampaignPlayer> player;
};

TEST_F(ProfileActionsTest, LeadFromStateToState) {
  expect_refusals("meta_ready");
  save_cycle("balance", 1000);
  EXPECT_EQ(lifecycle_after("purchase", Object{{"direction", "might"}}), "meta_ready");
  EXPECT_EQ(lifecycle_after("reset"), "meta_ready");
  // Buying might and resetting costs 40 in all, so a reset does not give back the full price.
  EXPECT_EQ(player->cycle()["balance"], 960);
  EXPECT_EQ(lifecycle_after("prepare"), "meta_ready");
  EXPECT_EQ(lifecycle_after("start", Object{{"cycle_number", 2}}), "cycle_locked");

  EXPECT_EQ(lifecycle_after("start"), "start_draft");
  expect_refusals("start_draft");
  const Value first = player->cycle()["start_draft"];
  // The first offer has version 0 and the reroll makes it 1. That is why the same request is
  // refused next, and why the pick below names 1.
  EXPECT_EQ(lifecycle_after("reroll", Object{{"offer_version", 0}}), "start_draft");
  const Value draft = player->cycle()["start_draft"];
  EXPECT_NE(draft["candidate_ids"], first["candidate_ids"]);
  EXPECT_EQ(lifecycle_after("reroll", Object{{"offer_version", 0}}), "offer_changed");

  // The run cannot be written at first.
  player->profile.injected_failure = "activation_run";
  const Value pick = Object{{"artifact_id", draft["candidate_ids"][0]}, {"offer_version", 1}};
  // The pick is kept although writing the run failed: the profile waits in activating until
  // recover brings the run into play.
  EXPECT_FALSE(player->act("select", pick).flag("ok"));
  expect_refusals("activating");
  EXPECT_EQ(finish(player->profile.recover())["cycle"]["lifecycle"], "active_run");
  expect_refusals("active_run");
  EXPECT_EQ(lifecycle_after("abandon"), "meta_ready");
  EXPECT_TRUE(player->cycle()["settlements"].empty());

  come_to("terminal_choices");
  expect_refusals("terminal_choices");
  EXPECT_EQ(lifecycle_after("settle"), "playback_pending");
  come_to("settlement");
  expect_refusals("settlement");
  EXPECT_EQ(lifecycle_after("prepare"), "meta_ready");
}

// A damaged profile can say that any number of cycles is open.
TEST_F(ProfileActionsTest, BeginARunHoweverManyCyclesAreOpen) {
  Value progression = player->cycle()["progression"];
  // 2 to the power of 52 is more than four thousand million million; the list of difficulties has
  // to stop at 1000 instead of following it.
  progression.set("unlocked_max_cycle", int64_t{1} << 52);
  save_cycle("progression", progression);
  come_to("active_run");
  EXPECT_EQ(player->cycle()["unlocked_difficulties"].size(), 1000u);
}

TEST_F(ProfileActionsTest, CountOnceEach) {
  save_cycle("balance", 1000);
  const Value bought =
      player->act("purchase", Object{{"direction", "time"}, {"operation_id", "a"}});
  ASSERT_TRUE(bought.flag("ok")) << bought.text("error");
  const auto repeat = [&](const char* action, const char* operation, int64_t revision) {
    return finish(player->profile.command(action, Object{{"direction", "time"},
                                                         {"operation_id", operation},
                                                         {"expected_revision", revision}}));
  };
  // A known operation is answered before the revision is looked at: revision 0 is out of date
  // here, as the refusal of b shows.
  const Value repeated = repeat("purchase", "a", 0);
  EXPECT_TRUE(repeated.flag("duplicate"));
  EXPECT_EQ(repeated["cycle"], bought["cycle"]);
  EXPECT_EQ(repeat("reset", "a", 0)["code"], "operation_conflict");
  EXPECT_EQ(repeat("purchase", "b", 0)["code"], "stale_revision");
  EXPECT_EQ(repeat("purchase", "", 0)["code"], "operation_missing");
  EXPECT_EQ(repeat("fly", "c", bought["cycle"].integer("revision"))["code"], "unknown_action");
}

// The seed that a developer chooses can be played again, and is paid for again.
TEST_F(ProfileActionsTest, SettleEachRunOfOneSeed) {
  host().tags = {"debug"};
  const Value seed =
      Object{{"development_seed", "0123456789abcdeffedcba9876543210"}, {"forfeit_ad", true}};
  for (size_t runs = 1; runs <= 3; ++runs) {
    ASSERT_EQ(lifecycle_after("start", seed), "start_draft");
    come_to("settlement");
    // Three runs of the same seed leave 1, 2 and then 3 entries, so the seed alone cannot tell
    // settlements apart.
    EXPECT_EQ(player->cycle()["settlements"].size(), runs);
    EXPECT_EQ(lifecycle_after("prepare"), "meta_ready");
  }
}

// A lost battle is fought again, once in a run.
TEST_F(ProfileActionsTest, GiveALostBattleBackForAnAdvertisement) {
  come_to("terminal_choices");
  const Value request = Object{{"reward_type", "battle_revive"}, {"request_id", "ad-1"}};
  EXPECT_EQ(lifecycle_after("ad_request", request), "terminal_choices");
  const Value outcome = Object{{"request_id", "ad-1"}, {"outcome", "success"}};
  EXPECT_EQ(lifecycle_after("ad_callback", outcome), "active_run");
  EXPECT_EQ(game.run()["battle_in_progress"]["status"], "prepared");
  EXPECT_TRUE(player->act("ad_callback", outcome).flag("duplicate_callback"));
  come_to("terminal_choices");
  // A fresh request id does not help, as the limit belongs to the run.
  EXPECT_EQ(lifecycle_after("ad_request",
                            Object{{"reward_type", "battle_revive"}, {"request_id", "ad-2"}}),
            "ad_used");

  come_to("settlement");
  const Value settled = player->cycle();
  succeed(player->act("ad_request",
                      Object{{"reward_type", "settlement_double"}, {"request_id", "ad-3"}}));
  const Value doubled =
      player->act("ad_callback", Object{{"request_id", "ad-3"}, {"outcome", "success"}})["cycle"];
  EXPECT_EQ(doubled["settlement"]["ad_status"], "used");
  // Twice the whole balance, which works because this settlement is all that has been paid so far:
  // 30 would become 60.
  EXPECT_EQ(doubled["balance"], 2 * settled.integer("balance"));
}

// A run that no file holds any more must not keep the player from the next one.
TEST_F(ProfileActionsTest, LetALostRunBeAbandoned) {
  come_to("active_run");
  player.reset();
  for (const std::string& file : host().user_files->list("phase1")) {
    // Takes all files beginning with run, so that no copy is left to load; the other files stay,
    // and with them the profile that still counts the run as active.
    if (file.starts_with("run")) host().user_files->remove("phase1/" + file);
  }
  game.restart();
  player = std::make_unique<CampaignPlayer>(game);
  EXPECT_EQ(lifecycle_after("abandon"), "meta_ready");
}

// After an update the player goes on with his draft, or gets back what he has paid for it.
TEST_F(ProfileActionsTest, CarryADraftOverToNewContent) {
  save_cycle("balance", 100);
  EXPECT_EQ(lifecycle_after("start"), "start_draft");
  EXPECT_EQ(lifecycle_after("reroll", Object{{"offer_version", 0}}), "start_draft");
  Value draft = player->cycle()["start_draft"];
  // No longer the hash of the content in use, while the artifacts in the pool are still known, so
  // the draft is kept and gets the present hash.
  draft.set("content_hash", std::string(64, 'a'));
  save_cycle("start_draft", draft);
  EXPECT_EQ(player->cycle()["start_draft"]["content_hash"], game.content().get_content_hash());

  // Now the pool names an artifact that the content lacks. The draft is dropped, and the balance
  // is 100 again with the price of the reroll returned.
  draft.set("pool", 0, "id", "artifact_ch1_gone");
  save_cycle("start_draft", draft);
  const Value dropped = player->cycle();
  EXPECT_EQ(dropped["lifecycle"], "meta_ready");
  EXPECT_EQ(dropped["balance"], 100);
}

// An update can come between the last pick and the first morning, and give days another length.
TEST_F(ProfileActionsTest, BeginARunFromBeforeAnUpdate) {
  come_to("start_draft");
  player->profile.injected_failure = "activation_run";
  const Value draft = player->cycle()["start_draft"];
  const Value selected = player->act(
      "select", Object{{"artifact_id", draft["candidate_ids"][0]}, {"offer_version", 0}});
  EXPECT_FALSE(selected.flag("ok"));
  Value interrupted = player->cycle()["start_draft"];
  // The run that was about to begin is stored in the draft; another day length in it must not stop
  // recover from putting it into play.
  interrupted.set("activation_run", "chapter1", "time_max", 31);
  interrupted.set("activation_run", "chapter1", "time_current", 31);
  save_cycle("start_draft", interrupted);
  const Value begun = finish(player->profile.recover());
  EXPECT_EQ(begun["cycle"]["lifecycle"], "active_run") << begun.text("error");
}

TEST(GrowthPrices, RiseWithTheLevel) {
  const Value settings = Object{{"attribute_price_base", 100},
                                {"attribute_price_numerator", 3},
                                {"attribute_price_denominator", 2},
                                {"candidate_prices", Value::array({150, 450})},
                                {"candidate_max_level", 2}};
  const struct {
    const char* direction;
    int64_t level;
    // Might at level 3 costs 100 * 1.5^3 = 337.5, which becomes 338. The price at level 96 still
    // fits into int64_t, while level 97 would come to about 1.2 * 10^19 and gives -1, as do a
    // direction at its highest level and one that does not exist.
    int64_t price;
  } cases[] = {{"might", 0, 100},
               {"might", 3, 338},
               {"might", 7, 1709},
               {"might", 96, 8030838074769683702},
               {"might", 97, -1},
               {"starting_candidates", 1, 450},
               {"starting_candidates", 2, -1},
               {"critical_rate", 0, 120},
               {"critical_rate", 19, 4490},
               {"critical_rate", 20, -1},
               {"flight", 0, -1}};
  for (const auto& [direction, level, price] : cases) {
    EXPECT_EQ(GrowthPrices::price(settings, direction, level), price) << direction << level;
  }
}

}  // namespace
