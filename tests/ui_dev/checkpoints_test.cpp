#include <algorithm>
#include <string>

#include "services/commands/meta_cycle_service.h"
#include "services/saves/save_root.h"
#include "services/state_checks/state_validator.h"
#include "ui_dev/diagnostics/diagnostic_list.h"
#include "ui_dev/diagnostics/phase5_qa_fixtures.h"
#include "ui_dev/diagnostics/staged_game.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/game_screen/played_services.h"
#include "ui_dev/paper_fixture.h"

namespace {

class CheckpointsTest : public PaperFixture {
 protected:
  CheckpointsTest() { host().tags = {"debug"}; }

  // Waits until the game shows a run; null when it never does.
  GameView* game() {
    GameScreen* found = nullptr;
    loop().run_until(
        [&] {
          found = below(stage_);
          return found && !found->view().run().empty();
        },
        20);
    return found ? &found->view() : nullptr;
  }
  GameView* open(const std::string& moment) {
    stage_.change_scene(std::make_unique<StagedGame>(moment));
    return game();
  }
  // As after a restart of the program.
  GameView* restart(const std::string& folder) {
    stage_.change_scene(std::make_unique<Area>());
    frames(2);
    SaveRoot::of(world_.files.absolute(MetaCycleService::profile_root(folder, 1))) = SaveRoot();
    ScreenState state;
    state.shell_page.clear();
    stage_.change_scene(
        std::make_unique<GameScreen>(std::make_unique<PlayedServices>(folder), state));
    return game();
  }

 private:
  static GameScreen* below(const Node& node) {
    for (const auto& child : node.children()) {
      if (auto* const screen = dynamic_cast<GameScreen*>(child.get())) return screen;
      if (auto* const screen = below(*child)) return screen;
    }
    return nullptr;
  }
};

TEST_F(CheckpointsTest, EachIsASoundRunThatOutlastsARestart) {
  for (const auto& checkpoint : Phase5QaFixtures::CHECKPOINTS) {
    const std::string key(checkpoint.key);
    SCOPED_TRACE(key);
    const GameView* const opened = open(key);
    ASSERT_TRUE(opened) << player_.read();
    const Value run = opened->run();
    EXPECT_EQ(StateValidator::validate("run", run)["errors"], Value::array());
    const Value exploration = run["chapter1"]["exploration"];
    EXPECT_GT(exploration.integer("current_floor"), 0);
    if (checkpoint.floor > 0) EXPECT_EQ(exploration["current_floor"], checkpoint.floor);
    const Value nodes = exploration["current_floor_graph"]["nodes"];
    const Members rooms = nodes.members();
    if (*checkpoint.room_id) {
      EXPECT_TRUE(std::ranges::any_of(rooms, [&](const Member& room) {
        return room.value().text("room_id") == checkpoint.room_id;
      }));
    } else {
      const Value room = nodes[exploration.text("current_room_instance_id")];
      EXPECT_EQ(room["room_kind"], "preparation");
    }

    const GameView* const again = restart("qa-" + key);
    ASSERT_TRUE(again) << player_.read();
    EXPECT_EQ(again->run()["chapter1"]["exploration"], exploration);
  }
  EXPECT_FALSE(world_.files.exists("phase5_diagnostics")) << "the player's own profile";
}

TEST_F(CheckpointsTest, TheListStagesABuildAnewEachTime) {
  for (int times = 0; times < 2; ++times) {
    stage_.change_scene(std::make_unique<DiagnosticList>());
    frames(50);
    ASSERT_TRUE(player_.press("BuildB"));
    const GameView* const opened = game();
    ASSERT_TRUE(opened) << player_.read();
    const Value chapter = opened->chapter();
    EXPECT_EQ(chapter["day"], 5);
    EXPECT_EQ(chapter["party"]["hireling"]["instance_id"], "hire/qa/0001");
    EXPECT_EQ(chapter["prince"]["equipped_instance_ids"]["weapon"], "equipment/qa/b/weapon");
    EXPECT_EQ(chapter["prince"]["current_hp"], chapter["prince"]["max_hp"]);
    EXPECT_EQ(StateValidator::validate("run", opened->run())["errors"], Value::array());
  }
}

TEST_F(CheckpointsTest, OnlyDebugBuildsHaveThem) {
  const ContentDB content;
  EXPECT_FALSE(Phase5QaFixtures::apply_build(content, Object{}, "A").flag("ok"));
  host().tags = {};
  EXPECT_FALSE(Phase5QaFixtures::apply_build(content, Object{}, "B").flag("ok"));
  Phase5QaFixtures::add_checkpoint_controls(screen_, [](const std::string&) {});
  EXPECT_TRUE(screen_.children().empty());
}

}  // namespace
