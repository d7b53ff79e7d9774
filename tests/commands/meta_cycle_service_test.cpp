/*
 * Plays the meta cycle service through whole lives of a profile: first start, takeover of older
 * saves, lost and won campaigns, second tries and interruptions. One fixture sends commands by
 * hand with operation id and revision; elsewhere a CampaignPlayer acts until a condition on the
 * cycle holds, and the cycle is compared with the stored run. Where a prince has to win or lose,
 * the tests write strength into the profile or weakness into the run. The interrupted tests repeat
 * a stretch of play with the game ended at saves, and expect the same outcome.
 */
#include "services/commands/meta_cycle_service.h"

#include <gtest/gtest.h>

#include "commands/campaign_player.h"
#include "console/testing/test_game.h"
#include "core/finish.h"
#include "core/json.h"
#include "core/succeed.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/saves/profile_commit.h"
#include "services/saves/profile_save_service.h"
#include "services/saves/state_factory.h"

namespace {

// A player with his profile.
class MetaCycleServiceTest : public testing::Test {
 protected:
  MetaCycleServiceTest() {
    // Has to come before open, which hands the service the address of the game's saves.
    game.save_with<ProfileSaveService>();
    open();
  }

  void open() { service = std::make_unique<MetaCycleService>(&game.saves(), &game.content()); }
  void restart() {
    // The service points to the game's saves and content, so it goes before the game is restarted.
    service.reset();
    game.restart();
    open();
  }
  Value cycle() { return finish(service->snapshot())["cycle"]; }

  // Does something in the profile as the screen does.
  Value act(const std::string& action, Value arguments = Object{}) {
    // Reads the revision anew for each command, because a command that changes the profile makes
    // the old number stale. The id takes in profile, action and revision, so a start at revision 0
    // ends in "/start/0" and a later start is another operation.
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
  // Service and game are made ready anew, so equal values show that both the profile and the run
  // were written.
  restart();
  EXPECT_EQ(finish(service->initialize())["cycle"], begun["cycle"]);
  EXPECT_EQ(game.run(), run);
}

// A player from before there were profiles keeps what he has learned, and his run while it goes on.
TEST(OlderGameTest, IsTakenOver) {
  for (const bool has_ended : {false, true}) {
    SCOPED_TRACE(has_ended);
    TestGame game{"tests/fixtures/campaign"};
    game.save_with<ProfileSaveService>();
    Value run = played::run_on_day(7);
    // A run that is resolved on day 7 is over: it is left behind, while the profile is taken over
    // in both cases.
    if (has_ended) run.set("chapter1", "day7_pursuer_state", "resolved");
    Value meta = StateFactory::create_meta_state();
    // The 70 becomes the balance. Both levels given here, might at 3 and time at 1, turn up in
    // investment_repair.
    meta.set("permanent_state", "values",
             Object{{"attribute_levels", Object{{"might", 3}}}, {"time_level", 1}, {"will", 70}});
    // Writes without the profile service, under the name that initialize is given below.
    SaveService plain("older");
    for (const Value& document : {run, meta}) {
      const Value saved = finish(plain.save(document.text("state_kind"), document));
      ASSERT_TRUE(saved.flag("ok")) << saved.text("error");
    }
    MetaCycleService profile(&game.saves(), &game.content());
    const Value taken = finish(profile.initialize("older"));
    ASSERT_TRUE(taken.flag("ok")) << taken.text("error");
    const Value cycle = taken["cycle"];
    EXPECT_EQ(cycle["balance"], 70);
    EXPECT_EQ(cycle["levels"]["might"], 3);
    EXPECT_EQ(cycle["investment_repair"], Value::array({"might", "time"}));
    EXPECT_EQ(cycle["lifecycle"], has_ended ? "meta_ready" : "active_run");
    EXPECT_EQ(game.run()["run_id"], has_ended ? Value() : run["run_id"]);
  }
}

// Somebody who plays whole campaigns.
class CampaignTest : public testing::Test {
 protected:
  CampaignTest() {
    game.save_with<ProfileSaveService>();
    player = std::make_unique<CampaignPlayer>(game);
    succeed(finish(player->profile.initialize()));
  }

  // Has the profile grown so much that its prince beats everybody, and come to a cycle.
  void grow(int64_t cycle_number = 1) {
    // Goes past the purchases: the levels are written straight into the document and committed.
    // The highest open cycle has to rise with the current one, or cycle 4 would lie beyond what is
    // unlocked.
    Value meta = finish(player->profile.snapshot())["document"];
    for (const char* const direction : {"might", "constitution", "dexterity", "willpower"}) {
      meta.set("cycle", "levels", direction, 400);
    }
    meta.set("cycle", "progression", "current_cycle", cycle_number);
    meta.set("cycle", "progression", "unlocked_max_cycle", cycle_number);
    const Value saved = finish(ProfileCommit::save(&game.saves(), meta));
    EXPECT_TRUE(saved.flag("ok")) << saved.text("error");
  }
  // The lambda keeps the bare pointer, so lifecycle has to outlive it; the callers here pass
  // literals.
  static CampaignPlayer::Moment comes_to(const char* lifecycle) {
    return [=](const Value& cycle) { return cycle.text("lifecycle") == lifecycle; };
  }

  TestGame game{"tests/fixtures/campaign"};
  std::unique_ptr<CampaignPlayer> player;
};

TEST_F(CampaignTest, PaysForALostRunAndOffersTheNext) {
  const Value lost = player->play_until(comes_to("settlement"));
  const Value settlement = lost["settlement"];
  EXPECT_EQ(settlement["days"], 7) << Json::write(lost).substr(0, 2000);
  EXPECT_EQ(settlement["victory"], false);
  EXPECT_EQ(settlement["base_reward"], settlement["breakdown"]["total"]);
  // Equal because the new profile had nothing in its balance before this first payment.
  EXPECT_EQ(lost["balance"], settlement["base_reward"]);
  EXPECT_EQ(lost["progression"]["pending_cycle"], 0);
  EXPECT_EQ(lost["run_count"], 1);
  const Value next = player->play_until(comes_to("active_run"));
  EXPECT_EQ(next["run_count"], 2);
  EXPECT_EQ(next["settlement"]["ad_status"], "forfeited");
  const Value flags = game.run()["chapter1"]["flags"];
  EXPECT_TRUE(flags.flag("has_lived_before"));
  EXPECT_TRUE(flags.flag("even_journey"));
  // A flag that does not apply is left out altogether instead of being false; this is the second
  // run, neither a fifth nor one after a victory.
  EXPECT_FALSE(flags.has("from_fifth_journey"));
  EXPECT_FALSE(flags.has("has_won_before"));
}

// In the fourth cycle another battle follows.
TEST_F(CampaignTest, ClearsOneCycleAfterTheOther) {
  grow();
  for (int64_t number = 1; number <= 4; ++number) {
    const Value cycle = player->play_until(comes_to("settlement"));
    ASSERT_EQ(cycle["settlement"]["days"], 21) << Json::write(cycle).substr(0, 3000);
    // Cycle 1 opens 2, and so on to cycle 4, which opens 5; a difficulty equal to the number shows
    // that prepare has really moved the player on.
    EXPECT_EQ(cycle["difficulty"], number);
    EXPECT_EQ(cycle["progression"]["pending_cycle"], number + 1);
    // Once the campaign is settled its run is gone from the saves and reads as null.
    EXPECT_EQ(game.run(), Value());
    succeed(player->act("prepare"));
  }
}

// He has come as far as the last battle, and then everything that made him strong is gone.
TEST_F(CampaignTest, EndsWithTheFinalBattleAlsoWhenItIsLost) {
  grow(4);
  const Value arrived = player->play_until([&](const Value& cycle) {
    // The lifecycle is asked first, since there may be no run to read while none is active.
    return cycle.text("lifecycle") == "active_run" && CycleProgressionRules::is_final(game.run());
  });
  ASSERT_EQ(arrived["lifecycle"], "active_run") << Json::write(arrived).substr(0, 2000);
  Value run = game.run();
  // The profile's levels have already gone into this run, so the strength has to be taken from the
  // run itself.
  run.set("chapter1", "prince", "legacy_growth", Chapter1State::NO_GROWTH);
  run.set("chapter1", "prince", "current_hp", 1);
  const Value weakened = finish(game.saves().save("run", run));
  ASSERT_TRUE(weakened.flag("ok")) << weakened.text("error");

  const Value lost = player->play_until(comes_to("terminal_choices"));
  EXPECT_EQ(lost["terminal_run"]["campaign"]["cycle_ending"]["kind"], "final_defeat")
      << Json::write(lost).substr(0, 2000);
  const Value settled = player->play_until(comes_to("settlement"));
  EXPECT_EQ(settled["settlement"]["days"], 21);
  // Measured from the balance on arrival, because the loss adds one base reward to it and nothing
  // else.
  EXPECT_EQ(settled["balance"].as_int(),
            arrived.integer("balance") + settled["settlement"].integer("base_reward"));
  EXPECT_EQ(settled["settlement"]["victory"], false);
  EXPECT_EQ(player->play_until(comes_to("meta_ready"))["balance"], settled["balance"]);
}

// Who watches an advertisement fights a lost battle once more, and goes on when he wins it: at the
// end of each chapter, and in the final battle.
TEST_F(CampaignTest, GoesOnAfterAVictoryAtTheSecondTry) {
  grow(4);
  // Each round is a campaign of its own that loses one battle; 4 stands for the final battle.
  for (const int64_t chapter : {1, 2, 3, 4}) {
    SCOPED_TRACE(chapter);
    const Value begun = player->play_until([&](const Value& cycle) {
      const Value journal = cycle["campaign_transition"];
      // While a transition is not committed the run may still change, so the weakening below waits
      // until it is.
      if (cycle.text("lifecycle") != "active_run" ||
          (journal.is_object() && journal.text("stage") != "committed")) {
        return false;
      }
      const Value run = game.run();
      return chapter == 4 ? CycleProgressionRules::is_final(run)
                          : ChapterContext::active_chapter(run) == chapter;
    });
    ASSERT_TRUE(begun.has("lifecycle")) << Json::write(begun).substr(0, 2000);
    Value run = player->days.play_to(22)["document"];
    // One point of health loses the battle at hand, while his growth is left alone and lets him
    // win the second try.
    run.set("chapter1", "prince", "current_hp", 1);
    const Value weakened = finish(game.saves().save("run", run));
    ASSERT_TRUE(weakened.flag("ok")) << weakened.text("error");
    succeed(player->play_until([&](const Value&) {
      return game.run()["battle_in_progress"].text("status") == "resolved";
    }));

    // The profile keeps the requests by id and outlives the four runs, so each chapter gets an id
    // of its own.
    const std::string ad = "ad-" + std::to_string(chapter);
    succeed(
        player->act("ad_request", Object{{"reward_type", "battle_revive"}, {"request_id", ad}}));
    succeed(player->act("ad_callback", Object{{"request_id", ad}, {"outcome", "success"}}));
    EXPECT_EQ(player->cycle()["ad_requests"][ad]["status"], "success");
    const Value settled = player->play_until(comes_to("settlement"));
    ASSERT_EQ(settled["settlement"]["days"], 21) << Json::write(settled).substr(0, 2000);
    EXPECT_EQ(settled["settlement"]["victory"], true);
    succeed(player->act("prepare"));
  }
}

// What a victory leaves in the run, and how it stands on the next morning.
TEST_F(CampaignTest, GoesOnAfterAVictory) {
  grow();
  const Value cycle = player->play_until(
      [](const Value& cycle) { return cycle["campaign_transition"].text("stage") == "committed"; });
  const Value journal = cycle["campaign_transition"];
  // Four steps of the transition and one for each reward picked, so three rewards would give 7.
  EXPECT_EQ(journal["revision"].as_int(),
            4 + static_cast<int64_t>(journal["selected_rewards"].size()));
  // The copy that was worked on is dropped by the time of the commit, as the run itself then holds
  // the result.
  EXPECT_FALSE(journal.has("working_run"));
  const Value run = game.run();
  EXPECT_EQ(run["chapter1"]["day"], 8);
  EXPECT_EQ(run["chapter1"]["location_id"], "map_ch2_relay");
  EXPECT_EQ(run["chapter1"]["prince"]["pursuer_trait_ids"], Value::array({"pursuer_boss_hunter"}));
  EXPECT_EQ(run["battle_rules_version"], 4);
  EXPECT_EQ(run["campaign"]["milestones"]["day7"]["result_hash"], journal["result_hash"]);
  // Committing day 8 a second time must hand back the run unchanged.
  EXPECT_EQ(finish(player->milestones.commit_day8())["document"], run);
  EXPECT_EQ(finish(player->milestones.prepare_day7())["error"], "frozen battle required before XP");
}

// Whoever is strong enough comes through the game's own content, and may go on to the next cycle.
TEST(OwnCampaignTest, EndsAfterTwentyOneDays) {
  TestGame game;
  game.save_with<ProfileSaveService>();
  CampaignPlayer player(game);
  succeed(finish(player.profile.initialize()));
  Value meta = finish(player.profile.snapshot())["document"];
  meta.set("cycle", "levels", "might", 400);
  meta.set("cycle", "levels", "constitution", 400);
  succeed(finish(ProfileCommit::save(&game.saves(), meta)));
  const Value cycle =
      player.play_until([](const Value& cycle) { return cycle.text("lifecycle") == "settlement"; });
  EXPECT_EQ(cycle["settlement"]["victory"], true) << Json::write(cycle).substr(0, 2000);
  EXPECT_EQ(cycle["settlement"]["days"], 21);
  EXPECT_EQ(cycle["progression"]["pending_cycle"], 2);
}

// What must be the same however often the game was ended on the way.
Value without_envelope(Value document) {
  // These three belong to the act of saving, so more saves on the way would make equal runs
  // differ.
  for (const char* const name : {"save_generation", "timestamp", "checksum"}) document.erase(name);
  return document;
}

bool has_passed(const Value& cycle, int64_t day) {
  // The day has to match too, as the journal of an earlier chapter can also be committed.
  const Value journal = cycle["campaign_transition"];
  return journal["milestone_day"] == day && journal.text("stage") == "committed";
}

// Whether the run has won the battle that ends a chapter, and nothing of it is settled yet.
bool has_won(const Value& cycle, int64_t day) {
  const Value journal = cycle["campaign_transition"];
  return journal["milestone_day"] == day && journal.text("stage") == "locked_result";
}

// A part of a campaign, in which one thing after the other is saved.
struct Stretch {
  const char* name;
  int64_t cycle_number;  // 0 for a prince who beats nobody
  CampaignPlayer::Moment from;
  CampaignPlayer::Moment to;
};

class InterruptedCampaignTest : public CampaignTest, public testing::WithParamInterface<Stretch> {};

TEST_P(InterruptedCampaignTest, ComesToTheSameEnd) {
  const Stretch stretch = GetParam();
  if (stretch.cycle_number > 0) grow(stretch.cycle_number);
  const Value begun = player->play_until(stretch.from);
  ASSERT_TRUE(begun.has("lifecycle")) << Json::write(begun).substr(0, 2000);
  // Each attempt makes its own player on the same game, so the fixture's has to be gone first.
  player.reset();
  const auto play = [&]() -> Value {
    CampaignPlayer player(game);
    const Value opened = finish(player.profile.initialize());
    if (!opened.flag("ok")) return opened;
    const Value cycle = player.play_until(stretch.to);
    return Object{{"cycle", cycle}, {"run", without_envelope(game.run())}};
  };
  const Value errors = game.interrupt(play, TestGame::EndAt::kSave);
  // The message is built only when the check fails, so errors[0] is not read from an empty list.
  EXPECT_TRUE(errors.empty()) << errors[0].as_text().substr(0, 3000);
}
// The names of the stretches become part of the test names, so they must be unique and free of
// spaces.
INSTANTIATE_TEST_SUITE_P(
    Campaign, InterruptedCampaignTest,
    testing::Values(
        Stretch{"Beginning", 0,
                [](const Value& cycle) { return cycle.text("lifecycle") == "meta_ready"; },
                [](const Value& cycle) { return cycle.text("lifecycle") == "active_run"; }},
        Stretch{"Defeat", 0,
                [](const Value& cycle) { return cycle.text("lifecycle") == "terminal_choices"; },
                [](const Value& cycle) { return cycle.text("lifecycle") == "meta_ready"; }},
        Stretch{"FirstChapter", 1, [](const Value& cycle) { return has_won(cycle, 7); },
                [](const Value& cycle) { return has_passed(cycle, 7); }},
        Stretch{"SecondChapter", 1, [](const Value& cycle) { return has_won(cycle, 14); },
                [](const Value& cycle) {
                  // A committed day 14 is not enough here: the stretch goes on until the journal
                  // has a kind as well.
                  return has_passed(cycle, 14) && cycle["campaign_transition"].has("kind");
                }},
        Stretch{"ThirdChapter", 1, [](const Value& cycle) { return has_won(cycle, 21); },
                [](const Value& cycle) { return cycle.text("lifecycle") == "meta_ready"; }},
        Stretch{"FinalBattle", 4, [](const Value& cycle) { return has_passed(cycle, 21); },
                [](const Value& cycle) { return cycle.text("lifecycle") == "meta_ready"; }}),
    [](const auto& stretch) { return stretch.param.name; });

}  // namespace
