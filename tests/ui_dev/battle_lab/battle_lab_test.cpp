#include "ui_dev/battle_lab/battle_lab.h"

#include <algorithm>

#include "core/json.h"
#include "engine/control/text_field.h"
#include "ui_dev/battle_lab/lab_files.h"
#include "ui_dev/battle_lab/lab_playback_view.h"
#include "ui_dev/paper_fixture.h"

namespace {

class BattleLabTest : public PaperFixture {
 protected:
  BattleLabTest() {
    stage_.resize({1080, 6000});  // room for whole pages
    open();
  }

  void open() {
    auto lab = std::make_unique<BattleLab>();
    lab_ = lab.get();
    stage_.change_scene(std::move(lab));
    frames(50);
  }
  void press(const char* button) {
    EXPECT_TRUE(player_.press(button)) << button << " in\n" << player_.read();
    frames(2);
  }
  bool shows(const std::string& text) { return player_.read().find(text) != std::string::npos; }
  std::string file(const char* name) const {
    return world_.files.read(std::string("battle_lab/") + name).text;
  }

  BattleLab* lab_;
};

TEST_F(BattleLabTest, ABattleIsFoughtShownAndTakenHome) {
  press("打一场");
  EXPECT_TRUE(shows("敌方"));
  loop().run_until([&] { return shows("打完了："); }, 60);
  EXPECT_TRUE(shows("打完了：胜利。"));
  press("从头再看");
  EXPECT_FALSE(shows("打完了："));
  press("返回");

  press("结果");
  EXPECT_TRUE(shows("共 1 场，胜 1"));
  press("导出报告（JSON）");
  const Value report = Json::parse(file("battle-lab-results.json")).value;
  EXPECT_EQ(report.text("mode"), "single");
  EXPECT_EQ(report["preset_b"], lab_->draft);
  EXPECT_EQ(report["rows_b"].size(), 1u);
  EXPECT_EQ(report["aggregate_a"].integer("sample_count"), 0);
  EXPECT_FALSE(report.has("encounter_queue"));
  press("导出表格（CSV）");
  const std::string table = file("battle-lab-results.csv");
  EXPECT_TRUE(table.starts_with("\uFEFFbuild,sample,step,result,"));
  EXPECT_EQ(std::ranges::count(table, '\n'), 1);
  EXPECT_NE(table.find("\r\n\"B\",\"0\",\"0\",\"victory\","), std::string::npos);
}

TEST_F(BattleLabTest, ManyBattlesCanBeStopped) {
  press("300 场");
  EXPECT_TRUE(lab_->running);
  EXPECT_FALSE(player_.press("打一场"));
  loop().run_until([&] { return lab_->last_run.rows.size() == 12; }, 60);
  press("停下");
  const Value report = lab_->last_run.report(lab_->content);
  EXPECT_EQ(report["rows_b"].size(), 12u);
  EXPECT_EQ(report.integer("requested_samples"), 300);
  EXPECT_TRUE(report.flag("cancelled"));
  EXPECT_TRUE(shows("共 12 场"));
}

TEST_F(BattleLabTest, BothBuildsOfAComparisonGetTheSameDice) {
  EXPECT_FALSE(player_.press("A、B 各打 100 场"));
  press("预设");
  press("作为比较用的 A");
  press("换一个种子");
  press("战斗");
  press("A、B 各打 100 场");
  loop().run_until([&] { return !lab_->running; }, 120);
  const LabRun& run = lab_->last_run;
  EXPECT_EQ(run.rows.size(), 100u);
  EXPECT_EQ(run.rows, run.other_rows);  // nothing but the seed was different
  EXPECT_EQ(run.mode, "comparison");
}

TEST_F(BattleLabTest, WhoeverFightsInARowStaysHurt) {
  press("开始连战");
  loop().run_until([&] { return !lab_->running; }, 60);
  const Value rows = lab_->last_run.rows;
  ASSERT_GT(rows.size(), 1u);
  EXPECT_EQ(rows[1]["hp_before"], rows[0]["hp_after"]);
  EXPECT_EQ(lab_->last_run.report(lab_->content)["encounter_queue"].size(), 3u);

  press("战斗");
  press("排进连战（已排 0 场）");
  EXPECT_FALSE(player_.press("开始连战"));  // one battle is no row
  press("排进连战（已排 1 场）");
  press("开始连战");
  loop().run_until([&] { return !lab_->running; }, 60);
  EXPECT_EQ(lab_->last_run.requested, 2);
}

TEST_F(BattleLabTest, PresetsAreThereAfterARestart) {
  press("预设");
  press("存下正在编辑的构筑");
  EXPECT_TRUE(shows("存好了。"));
  const auto save_as = [&](const std::string& name) {
    player_.find("PresetName")->take_focus();
    dynamic_cast<TextField&>(*player_.find("PresetName")).set_text(name);
    press("存下正在编辑的构筑");
  };
  for (const std::string& name : {std::string("   "), std::string(61, 'x')}) {
    save_as(name);
    EXPECT_TRUE(shows("名字要一到六十个字。"));
  }
  EXPECT_EQ(lab_->presets.size(), 1u);

  // One is from older content, and one is no preset.
  Value stored = lab_->presets;
  Value old = lab_->draft;
  old.set("content_hash", "another one");
  old.set("day", 3);
  stored.set("旧的", old);
  stored.set("坏的", Value::array({1}));
  EXPECT_TRUE(LabFiles::store_presets(stored));
  open();
  press("预设");
  EXPECT_EQ(lab_->presets.size(), 2u);
  press("更新后载入：旧的");
  EXPECT_EQ(lab_->draft.integer("day"), 3);
  EXPECT_EQ(lab_->draft.text("content_hash"), lab_->content.get_content_hash());
  EXPECT_EQ(lab_->presets["旧的"], old);
}

TEST_F(BattleLabTest, ABuildIsPutTogetherFromTheContent) {
  press("构筑");
  EXPECT_TRUE(shows("这份构筑可以上场。"));
  lab_->draft.set("level", 2);
  lab_->redraw();
  frames(2);
  EXPECT_FALSE(shows("这份构筑可以上场。"));
  press("再选一项");
  const Value upgrades = lab_->content.get_definitions("upgrades");
  const auto first = std::ranges::find_if(upgrades, [](const Value& upgrade) {
    return upgrade.text("source_kind") == "level_upgrade" && upgrade.flag("enabled", true) &&
           !upgrade.flag("retired_from_new_pool") && upgrade.text("required_skill_id").empty();
  });
  const std::string name = lab_->content.get_text(first->text("text_id"));
  player_.find("Search")->take_focus();
  player_.write(name);
  frames(2);
  press((name + "\n" + lab_->content.get_text(first->text("description_text_id"))).c_str());
  EXPECT_EQ(lab_->draft["upgrade_levels"].integer(first->text("id")), 1);
  EXPECT_TRUE(shows("这份构筑可以上场。"));
}

TEST_F(BattleLabTest, ARecordThatWasChangedIsNotShown) {
  Value record = lab_->service.fight(lab_->draft, lab_->encounter)["record"];
  EXPECT_TRUE(LabPlaybackView(lab_->content).open(record).flag("ok"));
  record.set("events", 0, "type", "another");
  lab_->last_record = record;
  lab_->show_playback();
  frames(2);
  EXPECT_FALSE(shows("敌方"));
  EXPECT_TRUE(shows("do not match event_hash"));
}

}  // namespace
