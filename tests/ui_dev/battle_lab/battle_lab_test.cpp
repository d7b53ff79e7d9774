/*
 * Plays through the battle lab as its user does: sets up a build, fights once, many times or in a
 * row, compares two builds, and saves presets and reports. Most steps press buttons and read the
 * page, while results are checked in the lab's own fields and in the files that it writes. Each
 * test starts with a freshly opened lab. Battles run on while the loop advances, so the tests wait
 * for a state and not for a number of frames.
 */
#include "ui_dev/battle_lab/battle_lab.h"

#include <algorithm>

#include "core/json.h"
#include "engine/control/text_field.h"
#include "ui_dev/battle_lab/lab_files.h"
#include "ui_dev/battle_lab/lab_playback_view.h"
#include "ui_dev/paper_fixture.h"

namespace {

// Ids of texts, so that tests don't depend on the wording. Buttons whose label holds a number or a
// name are pressed by the label itself.
constexpr char kFightOnce[] = "text_code_ui_lab_battle_page_94d65d74e978";
constexpr char kEnemies[] = "text_code_ui_lab_playback_view_9db9677b16a1";
constexpr char kVictory[] = "text_code_ui_lab_playback_view_1aaec027d946";
constexpr char kWatchAgain[] = "text_code_ui_lab_playback_view_2be377f097b9";
constexpr char kBack[] = "text_code_ui_lab_playback_view_572cf45ba436";
constexpr char kFloor[] = "text_code_ui_lab_battle_page_6e35682beedf";
constexpr char kResults[] = "text_code_ui_battle_lab_bb7ef73495dd";
constexpr char kReport[] = "text_code_ui_lab_result_page_42ac7b3364d5";
constexpr char kTable[] = "text_code_ui_lab_result_page_1ea482af62f0";
constexpr char kStop[] = "text_code_ui_lab_battle_page_7edef77cdb83";
constexpr char kCompare[] = "text_code_ui_lab_battle_page_2af55c4ae6b0";
constexpr char kPresets[] = "text_code_ui_battle_lab_f1de1e2621de";
constexpr char kSaveAsA[] = "text_code_ui_lab_preset_page_70701132e46c";
constexpr char kNewSeed[] = "text_code_ui_lab_preset_page_7c575d0b9ab9";
constexpr char kBattle[] = "text_code_ui_battle_lab_a642a31e1182";
constexpr char kFightInARow[] = "text_code_ui_lab_battle_page_d135986b3547";
constexpr char kSave[] = "text_code_ui_lab_preset_page_87073ff9b28e";
constexpr char kSaved[] = "text_code_ui_lab_preset_page_c7fdf9cb3ba0";
constexpr char kBadName[] = "text_code_lab_battle_lab_e471a2d01cca";
constexpr char kBuild[] = "text_code_ui_battle_lab_5f2ac6548b6c";
constexpr char kSound[] = "text_code_ui_lab_build_page_c0e1fcfa3343";
constexpr char kAddUpgrade[] = "text_code_ui_lab_build_page_d6e37f61b961";

class BattleLabTest : public PaperFixture {
 protected:
  BattleLabTest() {
    stage_.resize({1080, 6000});  // room for whole pages
    open();
  }

  // Called again within a test, it stands for a restart: the new lab knows only what was stored.
  // The pointer is taken before the lab is moved to the stage.
  void open() {
    auto lab = std::make_unique<BattleLab>();
    lab_ = lab.get();
    stage_.change_scene(std::move(lab));
    frames(50);
  }
  // For buttons that have to work. Where one must refuse, the tests call player_.press()
  // themselves and expect false. The frames let the page follow.
  void press(const char* button) {
    EXPECT_TRUE(player_.press(button)) << button << " in\n" << player_.read();
    frames(2);
  }
  std::string file(const char* name) const {
    return world_.files.read(std::string("battle_lab/") + name).text.as_text();
  }

  // Belongs to the stage and changes with each open().
  BattleLab* lab_;
};

// The page is drawn anew for the number, but not under the finger.
TEST_F(BattleLabTest, ThePressAfterATypedNumberCounts) {
  const auto& parts = player_.find(kFloor)->children();
  dynamic_cast<Control&>(*parts[1]).take_focus();
  player_.write("1");  // beside the one that stands there
  // No frame passes between typing and pressing, which is the case in question.
  press(kFightOnce);
  EXPECT_EQ(lab_->floor_index, 11);
  EXPECT_TRUE(player_.sees(kEnemies)) << player_.read();
}

TEST_F(BattleLabTest, BossesAndThePatrolCanBeFought) {
  const struct {
    const char* area;
    int64_t floor;
    const char* encounter;
    const char* guest;
  } kCases[] = {
      {"dungeon_ch1_goblin_camp", 6, "encounter_ch1_goblin_boss", ""},
      {"dungeon_ch1_bone_catacomb", 6, "encounter_ch1_bone_boss", ""},
      {"dungeon_ch1_wilderness_depths", 2, "encounter_ch1_event_imperial_patrol",
       "unit_ch1_partner_hearn"},
  };
  for (const auto& [area, floor, encounter_id, guest] : kCases) {
    const Value all = lab_->service.encounters(area, floor);
    const auto* const found =
        std::ranges::find_if(all, [id = encounter_id](const Value& encounter) {
          return encounter.text("encounter_id") == id;
        });
    // Must stop here, since the iterator is followed in the next step.
    ASSERT_NE(found, all.end()) << encounter_id;
    const Value fought = lab_->service.fight(lab_->draft, *found);
    ASSERT_TRUE(fought.flag("ok")) << fought.text("error");
    const Value ours = fought["record"]["input_snapshot"]["teams"]["player"];
    // A guest fights on our side, which makes two; without one the player's unit is alone.
    EXPECT_EQ(ours.size(), *guest ? 2 : 1) << encounter_id;
  }
}

TEST_F(BattleLabTest, ABattleIsFoughtShownAndTakenHome) {
  press(kFightOnce);
  EXPECT_TRUE(player_.sees(kEnemies));
  // The playback runs to its end before the result is shown; watching again takes the result away
  // until then.
  EXPECT_TRUE(loop().run_until([&] { return player_.sees(kVictory); }, 60)) << player_.read();
  press(kWatchAgain);
  EXPECT_FALSE(player_.sees(kVictory));
  press(kBack);

  press(kResults);
  EXPECT_TRUE(player_.sees("共 1 场，胜 1"));
  press(kReport);
  const Value report = Json::parse(file("battle-lab-results.json")).value;
  EXPECT_EQ(report.text("mode"), "single");
  // A single fight counts as build B, so A has no samples.
  EXPECT_EQ(report["preset_b"], lab_->draft);
  EXPECT_EQ(report["rows_b"].size(), 1u);
  EXPECT_EQ(report["aggregate_a"].integer("sample_count"), 0);
  EXPECT_FALSE(report.has("encounter_queue"));
  press(kTable);
  const std::string table = file("battle-lab-results.csv");
  // The table begins with a byte order mark, by which spreadsheet programs recognise UTF-8.
  EXPECT_TRUE(table.starts_with("\uFEFFbuild,sample,step,result,"));
  // One line break for a header and one row: the last row has none behind it.
  EXPECT_EQ(std::ranges::count(table, '\n'), 1);
  EXPECT_NE(table.find("\r\n\"B\",\"0\",\"0\",\"victory\","), std::string::npos);
}

TEST_F(BattleLabTest, ManyBattlesCanBeStopped) {
  press("300 场");
  EXPECT_TRUE(lab_->running);
  EXPECT_FALSE(player_.press(kFightOnce));
  // The run is stopped in the middle, and the 12 rows below show that no further battle slips in
  // after the press.
  loop().run_until([&] { return lab_->last_run.rows.size() == 12; }, 60);
  press(kStop);
  const Value report = lab_->last_run.report(lab_->content);
  EXPECT_EQ(report["rows_b"].size(), 12u);
  // The report keeps what was asked for beside what was done.
  EXPECT_EQ(report.integer("requested_samples"), 300);
  EXPECT_TRUE(report.flag("cancelled"));
  EXPECT_TRUE(player_.sees("共 12 场"));
}

TEST_F(BattleLabTest, BothBuildsOfAComparisonGetTheSameDice) {
  // There is nothing to compare with until a build has been saved as A.
  EXPECT_FALSE(player_.press(kCompare));
  press(kPresets);
  press(kSaveAsA);
  press(kNewSeed);
  press(kBattle);
  press(kCompare);
  loop().run_until([&] { return !lab_->running; }, 120);
  const LabRun& run = lab_->last_run;
  EXPECT_EQ(run.rows.size(), 100u);
  EXPECT_EQ(run.rows, run.other_rows);  // nothing but the seed was different
  EXPECT_EQ(run.mode, "comparison");
}

TEST_F(BattleLabTest, WhoeverFightsInARowStaysHurt) {
  press(kFightInARow);
  loop().run_until([&] { return !lab_->running; }, 60);
  const Value rows = lab_->last_run.rows;
  ASSERT_GT(rows.size(), 1u);
  // The health left after one battle is what the next begins with.
  EXPECT_EQ(rows[1]["hp_before"], rows[0]["hp_after"]);
  // Nothing was queued, so the lab took a row of three by itself.
  EXPECT_EQ(lab_->last_run.report(lab_->content)["encounter_queue"].size(), 3u);

  press(kBattle);
  // The label counts the queued battles, so the second press needs another text than the first.
  press("排进连战（已排 0 场）");
  EXPECT_FALSE(player_.press(kFightInARow));  // one battle is no row
  press("排进连战（已排 1 场）");
  press(kFightInARow);
  loop().run_until([&] { return !lab_->running; }, 60);
  EXPECT_EQ(lab_->last_run.requested, 2);
}

TEST_F(BattleLabTest, PresetsAreThereAfterARestart) {
  press(kPresets);
  press(kSave);
  EXPECT_TRUE(player_.sees(kSaved));
  const auto save_as = [&](const std::string& name) {
    // Looked up anew for each name, as the page may have been redrawn since.
    player_.find("PresetName")->take_focus();
    dynamic_cast<TextField&>(*player_.find("PresetName")).set_text(name);
    press(kSave);
  };
  // A name of blanks and one of 61 letters are refused, and the presets stay as they were.
  for (const std::string& name : {std::string("   "), std::string(61, 'x')}) {
    save_as(name);
    EXPECT_TRUE(player_.sees(kBadName));
  }
  EXPECT_EQ(lab_->presets.size(), 1u);

  // One is from older content, and one is no preset.
  Value stored = lab_->presets;
  Value old = lab_->draft;
  old.set("content_hash", "another one");
  old.set("day", 3);
  stored.set("旧的", old);
  stored.set("坏的", Value::array({1}));
  // Written past the open lab, which reads it only when opened again.
  EXPECT_TRUE(LabFiles::store_presets(stored));
  open();
  press(kPresets);
  // The array is left out on loading, while the older preset is kept and offered under a label of
  // its own.
  EXPECT_EQ(lab_->presets.size(), 2u);
  press("更新后载入：旧的");
  EXPECT_EQ(lab_->draft.integer("day"), 3);
  // Loading brings the draft up to the present content; the stored preset keeps its old hash.
  EXPECT_EQ(lab_->draft.text("content_hash"), lab_->content.get_content_hash());
  EXPECT_EQ(lab_->presets["旧的"], old);
}

TEST_F(BattleLabTest, ABuildIsPutTogetherFromTheContent) {
  press(kBuild);
  EXPECT_TRUE(player_.sees(kSound));
  lab_->draft.set("level", 2);
  // The draft was changed from outside, so the page has to be told. Level 2 without an upgrade
  // isn't a sound build, and choosing one makes it sound again.
  lab_->redraw();
  frames(2);
  EXPECT_FALSE(player_.sees(kSound));
  press(kAddUpgrade);
  const Value upgrades = lab_->content.get_definitions("upgrades");
  // Picks an upgrade that may be chosen without a certain skill, so that the list surely offers
  // it.
  const auto first = std::ranges::find_if(upgrades, [](const Value& upgrade) {
    return upgrade.text("source_kind") == "level_upgrade" && upgrade.flag("enabled", true) &&
           !upgrade.flag("retired_from_new_pool") && upgrade.text("required_skill_id").empty();
  });
  const std::string name = lab_->content.get_text(first->text("text_id"));
  player_.find("Search")->take_focus();
  player_.write(name);
  frames(2);
  // The button's label is the name with the description below it.
  press((name + "\n" + lab_->content.get_text(first->text("description_text_id"))).c_str());
  EXPECT_EQ(lab_->draft["upgrade_levels"].integer(first->text("id")), 1);
  EXPECT_TRUE(player_.sees(kSound));
}

TEST_F(BattleLabTest, ARecordThatWasChangedIsNotShown) {
  Value record = lab_->service.fight(lab_->draft, lab_->encounter)["record"];
  EXPECT_TRUE(LabPlaybackView(lab_->content).open(record).flag("ok"));
  // The event changes but the stored hash doesn't, so the playback must refuse the record and say
  // why.
  record.set("events", 0, "type", "another");
  lab_->last_record = record;
  lab_->show_playback();
  frames(2);
  EXPECT_FALSE(player_.sees(kEnemies));
  EXPECT_TRUE(player_.sees("do not match event_hash"));
}

}  // namespace
