#include <string>
#include <tuple>

#include "core/json.h"
#include "core/log.h"
#include "services/diagnostics/battle_coverage.h"
#include "ui_dev/diagnostics/diagnostic_list.h"
#include "ui_dev/diagnostics/phase2_diagnostics.h"
#include "ui_dev/paper_fixture.h"

namespace {

class DiagnosticsTest : public PaperFixture {
 protected:
  DiagnosticsTest() {
    Log::redirect([this](Log::Level, const std::string& line) {
      if (line.starts_with("PHASE")) console_ = line;
    });
  }
  ~DiagnosticsTest() override { Log::redirect({}); }

  // Starts anew, opens a screen from the list, waits until it has told its outcome, and gives what
  // it told to the console.
  Value open(const char* screen) {
    console_.clear();
    stage_.change_scene(std::make_unique<DiagnosticList>());
    frames(50);  // the list fades in
    EXPECT_TRUE(player_.press(screen));
    EXPECT_TRUE(loop().run_until([this] { return !console_.empty(); }, 10));
    return Json::parse(console_.substr(console_.find('=') + 1)).value;
  }
  bool shows(const std::string& text) { return player_.read().find(text) != std::string::npos; }
  // How often the page was told something.
  auto scripts_with(const std::string& text) const {
    return std::ranges::count_if(world_.page.scripts, [&](const std::string& script) {
      return script.find(text) != std::string::npos;
    });
  }

  std::string console_;
};

TEST_F(DiagnosticsTest, ARunAndAProfileAreThereAfterARestart) {
  const Value first = open("Phase1");
  EXPECT_EQ(first.text("status"), "PASS") << first["errors"].to_text();
  EXPECT_EQ(first.integer("run_generation"), 1);
  EXPECT_EQ(first["persistence"]["sync"].text("mode"), "native_filesystem");
  EXPECT_TRUE(shows("PHASE 1 \n PASS\n"));
  EXPECT_TRUE(shows("RUN SAVE\nmain valid\ngen 1\nbak missing\n"));
  EXPECT_TRUE(shows("ERRORS \n NONE\n"));
  EXPECT_EQ(scripts_with("[\"phase1Status\"]=\"pass\""), 1);

  const Value second = open("Phase1");
  EXPECT_EQ(second.integer("run_generation"), 2);
  EXPECT_EQ(second.integer("meta_generation"), 2);
  EXPECT_TRUE(shows("RUN SAVE\nmain valid\ngen 2\nbak valid\n"));
  const auto saved = [this](const char* file) {
    return Json::parse(
               world_.files.read(std::string("phase1_diagnostics_schema_1/") + file).text.as_text())
        .value;
  };
  const Value run = saved("run_save.json");
  EXPECT_EQ(run["generated_results"].integer("diagnostic_boot_count"), 2);
  EXPECT_EQ(std::ranges::count_if(run["rng_streams"]["streams"],
                                  [](const Value& stream) {
                                    return stream.text("stable_context_id") == "diagnostic/phase-1";
                                  }),
            15);
  const Value meta = saved("meta_save.json");
  EXPECT_EQ(meta["permanent_state"]["values"].integer("diagnostic_boot_count"), 2);
}

TEST_F(DiagnosticsTest, WithoutContentTheOtherFoundationsAreCheckedAllTheSame) {
  host().resources = &world_.resources;
  const Value told = open("Phase1");
  EXPECT_EQ(told.text("status"), "FAIL");
  EXPECT_EQ(told["errors"][0], "CONTENT · json_load_error · manifest");
  EXPECT_EQ(told["errors"][1].as_text().substr(0, 12), "RUN SAVE · ");
  EXPECT_EQ(told["errors"].size(), 2);
  EXPECT_TRUE(told.flag("rng_golden"));
  EXPECT_EQ(told.integer("meta_generation"), 1);
  EXPECT_TRUE(shows("CONTENT VERSION\nunavailable\n"));

  const Value battles = open("Phase2");
  EXPECT_EQ(battles.text("status"), "FAIL");
  EXPECT_EQ(battles["recovery"].text("status"), "not checked");
  EXPECT_TRUE(shows("FINAL STATE HASH\nunavailable\n"));
  EXPECT_TRUE(shows("No replay events available."));
}

TEST_F(DiagnosticsTest, TheFixedBattleShowsAllThatBattlesAreMadeOfAndRepeats) {
  const Value first = open("Phase2");
  EXPECT_EQ(first.text("status"), "PASS") << Json::write_indented(first["errors"]);
  EXPECT_TRUE(first["replay"].flag("speed_projection_match"));
  EXPECT_TRUE(shows("SUMMON\nBOSS PHASE\nhound + pursuer reinforcement\n"));
  EXPECT_TRUE(
      shows("PLAYER\nLEFT\nCENTER\nRIGHT\n"
            "FRONT\n—\nhireling_swordsman\n—\n"
            "MIDDLE\n—\nprince\n—\n"
            "BACK\npartner_hearn\n—\n—\n"));
  EXPECT_EQ(scripts_with("[\"bossPhaseStatus\"]=\"pass\""), 1);
  const std::string line = console_;
  std::ignore = open("Phase2");
  EXPECT_EQ(console_, line);
}

TEST_F(DiagnosticsTest, ABattleThatLacksSomethingProvesNothing) {
  const auto unit = [](const char* row, const char* column) {
    return Object{{"position", Object{{"row", row}, {"column", column}}}};
  };
  const Value teams = Object{{"player", Value::array({unit("front", "left")})},
                             {"enemy", Value::array({unit("back", "center")})}};
  const auto summoned = [](const char* by, bool reinforcement) {
    return Object{
        {"type", "unit_summoned"}, {"summoner_unit_id", by}, {"reinforcement", reinforcement}};
  };
  const Value phase = Object{{"type", "phase_changed"}};
  const auto of = BattleCoverage::of;
  EXPECT_TRUE(of(teams, Value::array({summoned("prince", false)})).flag("summon"));
  EXPECT_FALSE(of(teams, Value::array({summoned("", false)})).flag("summon"));
  EXPECT_FALSE(of(teams, Value::array({summoned("captain", true)})).flag("summon"));
  EXPECT_FALSE(of(teams, Value::array({phase, summoned("prince", false)})).flag("boss_phase"));
  EXPECT_TRUE(of(teams, Value::array({phase, summoned("", true)})).flag("boss_phase"));

  EXPECT_TRUE(of(teams, {}).flag("formation"));
  for (const Value& second : {unit("front", "left"), unit("front", "center "), unit("", "left")}) {
    Value crowded = teams;
    crowded.push("player", second);
    EXPECT_FALSE(of(crowded, {}).flag("formation")) << Json::write(second);
  }
  EXPECT_FALSE(of(Object{{"player", teams["player"]}}, {}).flag("formation"));
}

TEST_F(DiagnosticsTest, AnEventIsToldInAFewLines) {
  const std::pair<const char*, const char*> cases[] = {
      {R"({"type": "healed", "source_unit": "a", "target_unit": "b", "amount": 5, "value": 6})",
       "007\nhealed\na → b\namount 5"},
      {R"({"index": 12, "event_type": "round", "unit_id": "a", "targets": ["b", "c"]})",
       "012\nround\na → [\"b\",\"c\"]"},
      {R"({"sequence": 3, "index": 12})", "003\nevent\n— → —"},
      {"5", "007\ninvalid event"}};
  for (const auto& [event, entry] : cases) {
    EXPECT_EQ(Phase2Diagnostics::event_entry(Json::parse(event).value, 7), entry);
  }
}

constexpr char kSummary[] = R"({
  "status": "SMOKE_PASS", "source_audit_status": "PASS", "total_samples": 40, "samples_per_build": 10,
  "gradient_pass": true, "replay_every_sample": true, "content_version": "chapter-1", "suite_hash": "ab",
  "builds": [
    {"build_id": "build_b_spear", "target_pass": true, "wins": 8, "losses": 2, "win_rate_bp": 8000,
     "target": [6500, 9300], "shares": {"prince": 10000}, "share_gate_pass": true, "prepared": true,
     "average_actions_x100": 3265},
    {"build_id": "other"}, "no build"]})";

TEST_F(DiagnosticsTest, TheBalanceSuitesLastRunIsShownAsItWas) {
  world_.resources.make_folder("balance");
  world_.resources.write("balance/phase3_formal_summary.json", kSummary);
  host().resources = &world_.resources;
  const Value told = open("Phase3");
  EXPECT_EQ(told["builds"].size(), 3);
  EXPECT_FALSE(told.has("content_version"));
  EXPECT_TRUE(shows("PHASE 3 \n SMOKE_PASS\n"));
  EXPECT_TRUE(
      shows("B\nONE GOBLIN C-DUNGEON\nPASS\n"
            "8–2 \n 80.00% actual \n target 65.00%–93.00% \n Wilson unavailable\n"
            "Damage share  Prince 100.00% \n Partner 0.00% \n Hire 0.00% \n Summon 0.00%\n"
            "prepared\ncontribution gate PASS\navg 32.65 actions\n"));
  EXPECT_TRUE(shows("other\nFAIL\n0–0 \n 0.00% actual \n target unavailable"));
  EXPECT_TRUE(shows("SUITE \n unavailable\n"));
  EXPECT_EQ(scripts_with("[\"shareGates\"]=\"fail\""), 1);
  EXPECT_EQ(scripts_with("[\"buildBRate\"]=\"8000\""), 1);
  EXPECT_EQ(scripts_with("buildARate"), 0);
}

TEST_F(DiagnosticsTest, WithoutASummaryTheBalanceGateIsShut) {
  host().resources = &world_.resources;
  world_.resources.make_folder("balance");
  for (const auto& [text, failure] :
       {std::pair("", "formal summary is missing"), {"[]", "formal summary is invalid"}}) {
    if (*text) world_.resources.write("balance/phase3_formal_summary.json", text);
    const Value told = open("Phase3");
    EXPECT_EQ(told.text("status"), "FAIL");
    EXPECT_EQ(told["failures"], Value::array({failure}));
    EXPECT_TRUE(shows("No formal build result available."));
    EXPECT_TRUE(shows(std::string("FAILURES\n") + failure));
  }
}

TEST_F(DiagnosticsTest, FromAScreenOneComesBackToTheList) {
  std::ignore = open("Phase2");
  frames(1);
  EXPECT_TRUE(player_.press("Back"));
  frames(50);
  EXPECT_TRUE(player_.press("Phase0"));
  frames(1);
  EXPECT_TRUE(shows("PHASE 0\n"));
}

TEST_F(DiagnosticsTest, WhoLeavesAScreenEndsItsChecks) {
  host().tags = {"web"};
  world_.page.answer = [](const std::string& script) {  // a page that never stores anything
    const auto asks = [&](const char* what) { return script.find(what) != std::string::npos; };
    if (asks("userFolder.version")) return "1.0.0";
    if (asks("waiting_for_new_promise")) return "pending";
    return asks("state: 'armed'") ? "armed" : "true";
  };
  for (const char* const screen : {"Phase1", "Phase2"}) {
    stage_.change_scene(std::make_unique<DiagnosticList>());
    frames(50);
    EXPECT_TRUE(player_.press(screen));
    frames(5);
    EXPECT_TRUE(player_.press("Back"));
    frames(50);
    EXPECT_TRUE(player_.find(screen));
    EXPECT_EQ(console_, "");
  }
}

constexpr char kRobbery[] = "text_code_ui_phase4_page_5750558894a0";
constexpr char kNextDay[] = "text_code_ui_phase4_page_725768a30498";
constexpr char kSeventhDay[] = "text_code_ui_phase4_page_6f357b2b5212";
constexpr char kFightPursuer[] = "text_code_ui_phase4_page_8d158f300500";
constexpr char kSettlePursuer[] = "text_code_ui_phase4_page_1f5b5161657e";

class WorldDiagnosticsTest : public DiagnosticsTest {
 protected:
  WorldDiagnosticsTest() {
    host().tags = {"debug"};
    stage_.resize({1080, 4000});  // room for the whole page
  }

  // Presses a button, waits until the screen has told what came of it, and gives what it told.
  Value press(const char* button) {
    console_.clear();
    EXPECT_TRUE(player_.press(button)) << button << " in\n" << player_.read();
    return told();
  }
  Value told() {
    EXPECT_TRUE(loop().run_until([this] { return !console_.empty(); }, 10)) << player_.read();
    frames(2);
    return Json::parse(console_.substr(console_.find('=') + 1)).value;
  }
};

TEST_F(WorldDiagnosticsTest, TheWorldIsPlayedInPlainText) {
  const Value begun = open("Phase4");
  EXPECT_EQ(begun.text("location_id"), "map_ch1_temporary_base");
  EXPECT_EQ(begun.integer("time"), 30);
  EXPECT_EQ(scripts_with("[\"mapInteractionModel\"]=\"adjacent_node_confirm_v1\""), 1);

  const Value robbed = press(kRobbery);
  EXPECT_EQ(robbed.text("event_id"), "event_ch1_settlement_night_robbery");
  EXPECT_FALSE(player_.press(kNextDay));  // beneath the event
  const Value run =
      Json::parse(world_.files.read("phase4_diagnostics/run_save.json").text.as_text()).value;
  EXPECT_EQ(run["chapter1"]["current_event"]["event_id"], robbed["event_id"]);

  // What was begun is there after a restart, unless it belongs to another game.
  EXPECT_EQ(open("Phase4"), robbed);
}

TEST_F(WorldDiagnosticsTest, ThePursuerIsFoughtOnTheSeventhDay) {
  std::ignore = open("Phase4");
  EXPECT_EQ(press(kSeventhDay).integer("day"), 7);
  EXPECT_EQ(press(kNextDay).text("day7_pursuer_state"), "preparation");
  EXPECT_EQ(press(kFightPursuer).text("day7_pursuer_state"), "battle");
  EXPECT_NE(press(kSettlePursuer).text("day7_pursuer_state"), "battle");
}

}  // namespace
