#include "core/succeed.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/cycle_progression_rules.h"
#include "ui_dev/gallery/sample_pages.h"
#include "ui_dev/game_screen/game_screen_fixture.h"

namespace {

// What the player presses while something else goes on, or after it went wrong.
class PaperSecondPressTest : public GameScreenFixture {
 protected:
  void press(const char* button) { EXPECT_TRUE(player_.press(button)) << player_.read(); }
};

TEST_F(PaperSecondPressTest, ABattleIsSettledAlthoughTheTitleOpens) {
  open("battle");
  succeed(game().replay.playback.set_speed(6));
  while (!game().replay.playback.is_complete()) frames(34);
  sent();
  frames(23);
  press(kMenu);  // on its way when the battle would be settled
  frames(100);
  EXPECT_EQ(sent(), "Chapter1Service.complete_event_battle");
}

// The second of two quick taps is meant for what stood there, unless the same stands there again.
TEST_F(PaperSecondPressTest, WhatAppearsUnderAFingerWaitsForAPressOfItsOwn) {
  open("intro", [](SampleServices& services) {
    Value woken = services.run;
    woken.set("chapter1", "intro_seen", true);
    services.answers["Chapter1Service.complete_intro"] = Object{{"ok", true}, {"document", woken}};
  });
  const Vec2 skip = player_.find("跳过")->stage_rect().center();
  const auto tap = [&](Vec2 place) {
    player_.finger_down(place);
    player_.finger_up(place);
  };
  tap(skip);
  frames(10);
  EXPECT_FALSE(game().dialog()) << player_.read();
  for (const char* const beneath : {"莱昂", "地图", "日志", "睡觉"}) {
    const Control* const button = player_.find(beneath);
    if (button && button->stage_rect().contains(skip)) tap(skip);
  }
  frames(5);
  EXPECT_EQ(game().state.page, "");
  frames(40);
  tap(skip);
  frames(5);
  EXPECT_NE(game().state.page, "") << "later it counts";
}

// Tab goes round in the dialog, and comes back to the same button after a change.
TEST_F(PaperSecondPressTest, KeysStayInTheDialog) {
  open("character_skills");
  for (int i = 0; i < 40; ++i) {
    player_.press_key(Key::kTab);
    ASSERT_TRUE(stage_.focused()->is_below(&game().dialogs)) << i;
  }
  Control* const tab = player_.find("状态");
  stage_.set_focused(tab);
  player_.press_key(Key::kEnter);
  wait();
  EXPECT_EQ(stage_.focused(), player_.find("状态"));
  player_.mouse_down({540, 4});  // beside the paper
  player_.mouse_up({540, 4});
  player_.press_key(Key::kTab);
  EXPECT_TRUE(stage_.focused()->is_below(&game().dialogs));
}

// Neither the cycle that he chose for one journey nor the hirelings that he was shown follow him
// into the next.
TEST_F(PaperSecondPressTest, ANewJourneyBeginsWithoutTheOldOnesChoices) {
  open("hirelings", [](SampleServices& services) { services.state.selected_cycle = 1; });
  services_->cycle.set("active_run_id", "run/next");
  game().retry_profile();
  wait();
  EXPECT_EQ(game().state.selected_cycle, 0);
  EXPECT_FALSE(game().state.hire_menu);
}

TEST_F(PaperSecondPressTest, ALostBattleRestsWhileItsRevivalIsOffered) {
  open("battle", [](SampleServices& services) { services.state.revive_offer = true; });
  EXPECT_FALSE(game().replay.loaded);
  press(kLetItFall);
  EXPECT_TRUE(sent().starts_with("MetaCycleService.command \"revive_decline\""));
}

// The very last battle ends no chapter, so its run is not over when it is lost.
TEST_F(PaperSecondPressTest, WhoeverAcceptsHisLastDefeatSeesItOnce) {
  open("battle", [](SampleServices& services) {
    Value& run = services.run;
    run.set("chapter1", "day", 21);
    run.set("cycle_number", 4);
    run.set("campaign", "mode", "campaign");
    run.set("campaign", "active_chapter", 3);
    show_battle(services, CycleProgressionRules::FINAL_ENCOUNTER_ID);
    run.erase("chapter1", "event_battle_context");
    run.set("campaign", "final_challenge",
            Object{{"state", "resolved"}, {"battle_id", run["battle_in_progress"]["battle_id"]}});
    services.cycle.set("active_run_id", run["run_id"]);
  });
  ASSERT_TRUE(BattleReviveRules::is_defeat(services_->run));
  ASSERT_TRUE(game().replay.loaded) << player_.read();
  succeed(game().replay.playback.set_speed(6));
  while (!game().replay.playback.is_complete()) frames(34);
  frames(100);
  services_->cycle.set("revive_declined", BattleReviveRules::fingerprint(services_->run));
  sent();
  press(kLetItFall);
  const std::string commands = sent();
  EXPECT_TRUE(commands.ends_with("FinalChallengeService.complete")) << commands;
}

TEST_F(PaperSecondPressTest, WhoeverGoesOnTwiceIsPaidOnce) {
  open("terminal_end", [](SampleServices& services) { services.state.shell_page = "main"; });
  press(kPlayOn);
  player_.press(kPlayOn);
  const std::string commands = sent();
  EXPECT_TRUE(commands.starts_with("MetaCycleService.command \"settle\"")) << commands;
  EXPECT_EQ(commands.find('\n'), commands.npos) << commands;
}

TEST_F(PaperSecondPressTest, OnlyItsOwnButtonClosesASettlement) {
  open("settlement", [](SampleServices& services) { services.state.shell_page = "main"; });
  for (const auto& [page, back] :
       {std::pair{kSettings, kCancelSettings}, {kGrowth, kBack}, {kExit, kBack}}) {
    press(page);
    wait();
    press(back);
    wait();
  }
  EXPECT_EQ(sent(), "");
  UiMotion::reduced_motion = true;  // the settings were shown with their own
  press(kPlayOn);
  wait();
  press(kGoOn);
  EXPECT_TRUE(sent().starts_with("MetaCycleService.command \"prepare\""));
  EXPECT_EQ(game().state.shell_page, "main");
}

TEST_F(PaperSecondPressTest, AnErrorIsToldWhereItHappensUntilSomethingWorks) {
  constexpr char kCommand[] = "CampaignMilestoneService.continue_day15";
  constexpr char kFailed[] = "text_code_ui_game_screen_commands_4f6aac6e3a27";
  open("chapter2_complete", [&](SampleServices& services) {
    services.answers[kCommand] = Object{{"ok", false}};
  });
  game().send({kCommand});
  wait();
  EXPECT_TRUE(player_.sees(kFailed)) << player_.read();
  services_->answers.clear();
  game().send({kCommand});
  wait();
  EXPECT_FALSE(player_.sees(kFailed)) << player_.read();
}

// The title was there before the player has cleared his first cycle, and offers the second after
// it.
TEST_F(PaperSecondPressTest, WhoeverHasOpenedACycleBeginsInIt) {
  open("main_new_journey", [](SampleServices& services) {
    services.cycle.set("progression", Object{{"current_cycle", 1}, {"pending_cycle", 0}});
  });
  game().cycle.set("progression", "pending_cycle", 2);
  game().redraw();
  wait();
  press(kStart);
  const std::string commands = sent();
  EXPECT_NE(commands.find("\"cycle_number\":2"), commands.npos) << commands;
}

// Where nothing is kept, one may also decide not to play.
TEST_F(PaperSecondPressTest, WhoeverDoesNotPlayStaysAtTheTitle) {
  host().tags = {"web"};
  open("main_new_journey");
  press(kStart);
  wait();
  EXPECT_TRUE(player_.sees(kPlayAnyway));
  press(kBack);
  wait();
  game().state.selected_cycle = 1;
  game().redraw();
  EXPECT_EQ(sent(), "");
  EXPECT_TRUE(player_.sees(kStart)) << player_.read();
}

TEST_F(PaperSecondPressTest, NobodyIsWarnedWhereThePortalKeepsTheSaves) {
  host().tags = {"web", "crazygames"};
  open("main_new_journey");
  press(kStart);
  EXPECT_TRUE(sent().starts_with("MetaCycleService.command \"start\"")) << sent();
}

}  // namespace
