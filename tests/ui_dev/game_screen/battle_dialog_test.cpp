/*
 * Plays sample battles in the game screen and checks what the player sees, hears told in words and
 * can press. A test opens a page, lets frames pass with steps, and reads the replay's cursor, the
 * labels or the last service command from sent(). The wording tests skip the playing: they put
 * events into replay.feedback and ask BattleWords for the report or caption. The order matters,
 * since feedback, language and speed stay as they were last set while a test goes on.
 */
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/battle_field.h"
#include "ui_dev/game_screen/battle_words.h"
#include "ui_dev/game_screen/game_screen_fixture.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

// One step is 34 frames, enough for the cursor to move by one at ordinary speed. The expected
// cursor values in the tests are counted in these steps.
class PaperBattleTest : public GameScreenFixture {
 protected:
  // Lets so many steps of the replay be shown.
  static void steps(int count) { frames(34 * count); }
  int64_t cursor() { return game().replay.playback.get_cursor(); }
  std::string text(const char* name) { return stage_.find<Label>(name)->text(); }
  // Whether the first cell of that place's ground, or of the bare floor, is seen anywhere.
  bool sees_ground(const std::string& place) {
    // A place without a picture gives null and so counts as not seen. The empty name stands for
    // the bare floor.
    const std::shared_ptr<Picture> ground = Phase8Art::battle_ground(place, 0);
    return ground && shows(game().dialogs, *ground);
  }
};

TEST_F(PaperBattleTest, ThePlayerSeesABattleToItsEndAndThenHasItsOutcome) {
  open("battle");
  const std::string unhurt = text("UnitHealth");
  // The label reads like "20 / 20". The part before " / " is compared with the part that starts
  // three characters later, so equal halves mean full health.
  EXPECT_EQ(unhurt.substr(0, unhurt.find(" / ")), unhurt.substr(unhurt.find(" / ") + 3));
  const std::string prince = text("PrinceHealth");
  EXPECT_TRUE(player_.press("2×"));
  steps(5);
  // At double speed five steps move the cursor by 10. After the second press one step adds just 1,
  // hence 11 below.
  EXPECT_EQ(cursor(), 10);
  EXPECT_TRUE(player_.press("2×"));
  steps(1);
  EXPECT_EQ(cursor(), 11) << "pressed again, it is shown as slowly as before";
  EXPECT_NE(text("PrinceHealth"), prince) << "the page beneath follows";

  EXPECT_TRUE(player_.press("6×"));
  // This loop has no limit of its own: a replay that never completes would keep the test running.
  const BattlePlaybackModel& playback = game().replay.playback;
  while (!playback.is_complete()) steps(1);
  EXPECT_EQ(text("BattleHeading"), "战斗：打完了");
  EXPECT_EQ(text("UnitHealth"), PlayerText::text("text_code_ui_battle_card_48f7bdb29413"));
  // Completion is reported to the service after a pause, not in the step that ends the replay. The
  // 50 frames that follow are enough for it.
  EXPECT_EQ(sent(), "") << "there is a moment to look at the end";
  frames(50);
  EXPECT_EQ(sent(), "Chapter1Service.complete_event_battle");
}

TEST_F(PaperBattleTest, OutsideOfDungeonsOnlyTheTradingCountryHasAGroundOfItsOwn) {
  open("battle_town");
  EXPECT_TRUE(sees_ground("map_ch2_town"));
  open("battle_gate");
  // The gate has no ground of its own on show, so the bare floor must be found instead. Both
  // checks are needed, as a dialog without any ground would pass the first.
  EXPECT_FALSE(sees_ground("map_ch3_gate"));
  EXPECT_TRUE(sees_ground(""));
}

TEST_F(PaperBattleTest, TheReportTellsWhatAilsSomebody) {
  open("battle");
  const Value change =
      Object{{"visual_kind", "status"}, {"target_unit_ids", Value::array({"hunter"})}};
  game().replay.feedback = Value::array({change, change});  // told once
  // The change says just who is affected. What is told comes from the snapshot: 2 layers and a
  // stun give two entries after the name, while 0 and false mean that the hunter has recovered.
  const auto report = [&](int64_t wounds, bool stunned) {
    const Value hunter = Object{{"instance_id", "hunter"},
                                {"definition_id", "unit_ch1_partner_hearn"},
                                {"bleed_layers", wounds},
                                {"stunned", stunned}};
    return BattleWords::report(game(), Object{{"units", Value::array({hunter})}});
  };
  const std::string hearn = PlayerText::text("text_unit_ch1_partner_hearn");
  EXPECT_EQ(report(2, true), hearn + "  流血2  眩晕");
  EXPECT_EQ(report(0, false), hearn + "  恢复正常");
}

TEST_F(PaperBattleTest, TheReportTellsOfEveryBlowAndOnceOfACall) {
  open("battle");
  const Value snapshot =
      Object{{"units", Value::array({Object{{"instance_id", "hunter"},
                                            {"definition_id", "unit_ch1_partner_hearn"}}})}};
  const auto report = [&](const char* kind, std::initializer_list<int64_t> amounts) {
    // Feedback is emptied first, so a report tells of this call's amounts and not of earlier ones.
    game().replay.feedback = Value::array();
    for (const int64_t amount : amounts) {
      game().replay.feedback.push(Object{{"visual_kind", kind},
                                         {"amount", amount},
                                         {"critical", amount == 7},
                                         {"target_unit_ids", Value::array({"hunter"})}});
    }
    return BattleWords::report(game(), snapshot);
  };
  const std::string blow = PlayerText::text("text_unit_ch1_partner_hearn") + "  −6";
  EXPECT_EQ(report("damage", {6, 6}), blow + "\n" + blow);
  // A blow of 0 leaves no entry and no empty line.
  EXPECT_EQ(report("damage", {6, 0}), blow);
  // Two blows share a line, four spaces apart, and the third starts a new one.
  const std::string row = blow + "    " + blow + "\n" + blow;
  EXPECT_EQ(report("damage", {6, 6, 6}), row);
  // An action brings nothing to report, so remember must leave the three blows in feedback instead
  // of replacing them with this batch.
  game().replay.remember(Value::array({Object{{"visual_kind", "action"}}}));
  EXPECT_EQ(BattleWords::report(game(), snapshot), row) << "it stands until the next blow";
  // Two summons give one sentence without a name, and the amounts 0 and 1 play no part in it.
  EXPECT_EQ(report("summon", {0, 1}), PlayerText::text("text_code_ui_battle_words_8454a62faed9"));
  DisplayLocale::set_language("en");
  EXPECT_EQ(PlayerText::resolve(report("damage", {6, 7, 7})),
            "Hearn  -6    Hearn  -7, critical hit!\nHearn  -7, critical hit!");
}

TEST_F(PaperBattleTest, NothingRisesOverWhoeverLostAndGainedNothing) {
  const auto caption = [](const char* kind, int64_t amount) {
    // The unit is an empty object here, so these captions must come from the event alone.
    return BattleWords::caption(Object{{"visual_kind", kind}, {"amount", amount}}, Object{});
  };
  // Captions use a plain hyphen, whereas the report's Chinese line has a true minus sign. The two
  // strings are not interchangeable in comparisons.
  EXPECT_EQ(caption("damage", 6), "-6");
  EXPECT_EQ(caption("damage", 0), "") << "the blow was caught";
  EXPECT_EQ(caption("healing", 6), "+6");
  EXPECT_EQ(caption("healing", 0), "");
}

// Each with its words in the report and over whom it befalls, in both languages.
TEST_F(PaperBattleTest, WhateverHappensInABattleHasWordsOfItsOwnOrNone) {
  // An empty report stands for the quiet sentence that is shown when there is nothing to tell; an
  // empty caption means that nothing rises. The two are independent: battle_finished has a report
  // but no caption.
  const struct {
    const char* type;
    const char* report;
    const char* caption;
    const char* english_report;
    const char* english_caption;
  } kEvents[] = {
      {"direct_damage", "赫恩  −3", "-3", "Hearn  -3", "-3"},
      {"status_damage", "赫恩  −3", "-3", "Hearn  -3", "-3"},
      {"shared_damage", "赫恩  −3", "-3", "Hearn  -3", "-3"},
      {"healed", "赫恩  生命恢复 3", "+3", "Hearn recovers 3 health", "+3"},
      {"shield_added", "赫恩  护盾 3", "护盾", "Hearn  Shield 3", "Shield"},
      {"shield_absorbed", "赫恩  护盾 −3", "护盾", "Hearn  Shield -3", "Shield"},
      {"status_removed", "赫恩  恢复正常", "恢复正常", "Hearn is back to normal", "Recovered"},
      {"bleed_layer_expired", "赫恩  恢复正常", "恢复正常", "Hearn is back to normal", "Recovered"},
      {"bleed_removed", "赫恩  恢复正常", "恢复正常", "Hearn is back to normal", "Recovered"},
      {"status_resisted", "赫恩  扛住了", "扛住", "Hearn resists", "Resisted"},
      {"status_immune", "赫恩  扛住了", "扛住", "Hearn resists", "Resisted"},
      {"status_ignored", "", "", "", ""},
      {"unit_died", "赫恩  倒下了", "倒下", "Hearn is down", "Down"},
      {"unit_summoned", "有帮手应声赶来。", "召唤", "The call is answered.", "Summoned"},
      {"summon_resolved", "", "", "", ""},
      {"summon_forced_removed", "赫恩  不见了", "不见了", "Hearn is gone", "Gone"},
      {"phase_changed", "对面动了真格，更快，也更狠。", "动真格",
       "Now they mean it: faster, and harder.", "In earnest"},
      {"battle_finished", "胜负已分。", "", "It is decided.", ""},
      {"skill_started", "", "", "", ""},
      {"action_bar_gained", "", "", "", ""}};
  open("battle");
  // It isn't const because the last checks mark the hunter as dead. The lambda below holds it by
  // reference and so sees that change.
  Value hunter =
      Object{{"instance_id", "hunter"}, {"definition_id", "unit_ch1_partner_hearn"}, {"hp", 20}};
  const auto told = [&](const char* type) {
    // The raw event passes through classify_event first, so the test covers the mapping from type
    // to words as a whole. The hunter is given as both target_unit and unit_id, whichever of them
    // a type goes by.
    const Value event = game().replay.playback.classify_event(
        Object{{"type", type}, {"target_unit", "hunter"}, {"unit_id", "hunter"}, {"amount", 3}});
    game().replay.feedback = Value::array({event});
    const std::string report =
        BattleWords::report(game(), Object{{"units", Value::array({hunter})}});
    return std::pair(report, BattleWords::caption(event, hunter));
  };
  const std::string quiet = "text_code_ui_battle_words_74e8c75fa7be";
  for (const char* const language : {"zh", "en"}) {
    DisplayLocale::set_language(language);
    const bool is_english = DisplayLocale::is_english();
    for (const auto& event : kEvents) {
      const std::string report = is_english ? event.english_report : event.report;
      const auto [line, caption] = told(event.type);
      // Both sides are resolved in the current language, so the quiet sentence can be compared by
      // its key and needs no column in the table.
      EXPECT_EQ(PlayerText::resolve(line), report.empty() ? PlayerText::resolve(quiet) : report);
      EXPECT_EQ(PlayerText::resolve(caption), is_english ? event.english_caption : event.caption)
          << event.type;
    }
  }
  hunter.set("alive", false);
  EXPECT_EQ(told("status_removed").second, "") << "the dead don't recover";
  // With nothing else to tell, the report falls back to the quiet sentence too.
  EXPECT_EQ(PlayerText::resolve(told("status_removed").first), PlayerText::resolve(quiet));
}

TEST_F(PaperBattleTest, WhatAilsSomebodyRisesOnceAndEachBlowByItself) {
  open("battle");
  // The unit is taken from the battle on show, so that the animation has somebody to rise over.
  const Value someone = game().replay.playback.presentation_snapshot()["units"][0]["instance_id"];
  const auto rising = [&](const char* kind) {
    const Value event =
        Object{{"visual_kind", kind}, {"amount", 6}, {"target_unit_ids", Value::array({someone})}};
    // Every call gets a new area, so the count of children comes from these three events alone.
    auto& above = game().dialogs.add<Area>();
    animate_battle(game(), Value::array({event, event, event}), above);
    return above.children().size();
  };
  EXPECT_EQ(rising("status"), 1u);
  EXPECT_EQ(rising("damage"), 3u);
}

TEST_F(PaperBattleTest, ABattleRestsWhileTheTitleIsShown) {
  open("battle");
  steps(3);
  EXPECT_TRUE(player_.press(kMenu));
  steps(5);
  // With the menu open five steps pass without effect. The cursor goes from 3 to 4 after closing
  // it, so the missed time isn't made up.
  EXPECT_EQ(cursor(), 3);
  game().open_shell("");
  wait();
  steps(1);
  EXPECT_EQ(cursor(), 4);
}

TEST_F(PaperBattleTest, AllOfItIsInSightAlsoAfterThePhoneWasTurned) {
  open("battle_party");
  // The page stays open while it goes from wide to tall and back to a narrower wide, so each
  // layout has to replace the one before it.
  for (const Vec2 size : {Vec2{2133, 960}, Vec2{1080, 2340}, Vec2{1706, 960}}) {
    stage_.resize(size);
    wait();
    const Dialog& dialog = *game().dialog();
    // An offset of 0 or less means that there is nothing to scroll. The footer's right and bottom
    // edges are checked apart from that.
    EXPECT_LE(dialog.scroll.most_offset(), 0) << size.y;
    EXPECT_LE(dialog.footer.stage_rect().end().x, size.x);
    EXPECT_LE(dialog.footer.stage_rect().end().y, size.y);
  }
}

// Where it takes an advertisement, the battle waits until the player has watched or declined it.
TEST_F(PaperBattleTest, TheFastestSpeedCanBeEarned) {
  host().tags = {"debug", "ad_mock"};
  open("battle");
  steps(2);
  EXPECT_TRUE(player_.press("6×"));
  // With these tags the press asks for an advertisement instead of changing the speed, and the
  // cursor stays at 2 through the next three steps.
  EXPECT_TRUE(sent().starts_with("MetaCycleService.command \"ad_request\""));
  steps(3);
  EXPECT_EQ(cursor(), 2);
  // From here the service refuses the command, so watching earns nothing, and the battle must
  // still go on: one ordinary step takes it from 2 to 3.
  services_->answers["MetaCycleService.command"] = Object{{"ok", false}};
  EXPECT_TRUE(player_.press(kWatched)) << player_.read();
  wait();
  EXPECT_TRUE(player_.press(kBackToBattle)) << "whoever can't be paid need not wait";
  wait();
  steps(1);
  EXPECT_EQ(cursor(), 3);
  services_->answers.clear();
  EXPECT_TRUE(player_.press("6×"));
  wait();
  // The right is entered for this run before saving is tried again, so the retry finds it and the
  // speed becomes 6.
  services_->cycle.set("ad_rights", "run-sample", "unlock_battle_speed", true);
  EXPECT_TRUE(player_.press(kSaveAgain)) << player_.read();
  wait();
  EXPECT_EQ(game().replay.playback.get_speed(), 6);
  steps(1);
  // An ordinary step would lead from 3 to 4, so a cursor beyond 4 shows that the new speed is
  // really at work.
  EXPECT_GT(cursor(), 4);
  EXPECT_FALSE(player_.press("text_code_ui_battle_dialog_453775df3855"));
}

TEST_F(PaperBattleTest, ABattleThatCannotBeShownHasAWayOut) {
  open("battle", [](SampleServices& services) {
    // A changed hash keeps the battle from being shown, and going on completes it. With the code
    // simulation_failed below, the same button asks for a retry instead.
    services.run.set("battle_in_progress", "event_hash", "changed");
  });
  EXPECT_TRUE(player_.press(kGoOn));
  EXPECT_EQ(sent(), "Chapter1Service.complete_event_battle");
  open("battle", [](SampleServices& services) {
    services.run.set("battle_in_progress", "result", "code", "simulation_failed");
  });
  EXPECT_TRUE(player_.press(kGoOn));
  EXPECT_EQ(sent(), "Chapter1Service.retry_failed_battle");
  EXPECT_TRUE(player_.press(kMenu)) << "it may come to nothing each time";
  wait();
  EXPECT_TRUE(player_.press(kLeaveRun));
  wait();
  EXPECT_TRUE(player_.press(kYesLeaveRun));
  const std::string left = sent();
  EXPECT_TRUE(left.starts_with("MetaCycleService.command \"prepare\"")) << left;
}

TEST_F(PaperBattleTest, ThePreviewShowsWhoStandsWhereAndWhatTheyCanDo) {
  open("map");
  // The map's own content is cleared away, so whatever is read afterwards comes from the preview.
  game().column.clear();
  add_enemy_preview(game(), game().column, "encounter_ch1_goblin_boss", "boss");
  wait();
  const auto name = [](const char* text) { return PlayerText::text(text); };
  EXPECT_TRUE(player_.sees(name("text_unit_ch1_goblin_boss") + "\n[Boss]")) << player_.read();
  // The unit's name, the words for "will use" and the skill's name must stand together in one
  // text, which ties the skill to its owner.
  EXPECT_TRUE(player_.sees(name("text_unit_ch1_goblin_shieldbearer") + "会用：" +
                           name("text_skill_ch1_goblin_door_cover")))
      << player_.read();
}

}  // namespace
