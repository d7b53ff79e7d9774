#include <gtest/gtest.h>

#include "core/disk_files.h"
#include "core/loop.h"
#include "core/testing/test_host.h"
#include "engine/control/area.h"
#include "engine/control/stage.h"
#include "engine/testing/player.h"
#include "engine/tree/scenes.h"
#include "game/application_entry.h"
#include "services/text/display_locale.h"
#include "ui_dev/ui_motion.h"

namespace {

constexpr char kGame[] = "src/ui_dev/phase5_diagnostics";

class PaperStartUpTest : public testing::Test {
 protected:
  PaperStartUpTest() {
    host().resources = &resources_;
    UiMotion::reduced_motion = false;
    DisplayLocale::set_language("zh");
    scenes().add(kGame, [this]() -> Task<std::unique_ptr<Node>> {
      for (int frame = 0; frame < 5; ++frame) co_await next_frame();
      // Counts down once per attempt, so a value of 1 fails the first load and lets the retry
      // through. It is read after the five frames, in time for a test to set it before it begins.
      if (failures_-- > 0) co_return nullptr;
      auto scene = std::make_unique<Area>();
      scene->set_name("Game");
      co_return scene;
    });
  }
  ~PaperStartUpTest() override {
    // The loader registered above holds a pointer to this fixture and must not outlive it.
    scenes() = {};
    DisplayLocale::forget_language();
  }

  static void frames(int count) {
    // Steps of 0.1, so 400 frames move the loop's time on by 40.
    for (int i = 0; i < count; ++i) loop().advance(0.1);
  }
  void begin() { stage_.change_scene(std::make_unique<ApplicationEntry>()); }
  bool booting() const { return stage_.find("BootLoading"); }
  bool game_is_open() const { return stage_.scene() && stage_.scene()->name() == "Game"; }

  TestHost world_;
  DiskFiles resources_{"build/sanitized/resources"};
  Stage stage_;
  Player player_{stage_};
  int failures_ = 0;
};

TEST_F(PaperStartUpTest, TheBootScreenLeadsToTheGame) {
  begin();
  frames(3);
  EXPECT_EQ(player_.read(), "正在准备旅程……\n");
  EXPECT_FALSE(game_is_open());
  frames(10);
  EXPECT_TRUE(game_is_open());
  EXPECT_TRUE(booting());  // until the game has drawn a page
  EXPECT_TRUE(stage_.find("ArtStream") && stage_.find("PlatformAds"));
  UiMotion::finish_boot(*stage_.scene());
  // A second call must not disturb the fading that the first one began.
  UiMotion::finish_boot(*stage_.scene());
  frames(4);
  EXPECT_FALSE(booting());
}

TEST_F(PaperStartUpTest, AFailedLoadCanBeTriedAgain) {
  failures_ = 1;
  begin();
  frames(400);  // an error stays for as long as the player needs
  EXPECT_EQ(player_.read(), "加载失败，请重试。\n[重试]\n");
  EXPECT_TRUE(player_.press("RetryLoading"));
  EXPECT_EQ(player_.read(), "正在准备旅程……\n");
  frames(100);
  EXPECT_TRUE(game_is_open());
  EXPECT_TRUE(booting());
  // Nothing calls finish_boot here. The screen is still up 100 frames after the retry and must
  // have given up waiting by 250.
  frames(150);  // the game never draws its page, but may have something to tell
  EXPECT_FALSE(booting());
}

TEST_F(PaperStartUpTest, WithoutTheSavesOfThePortalNothingIsPlayed) {
  host().tags = {"web", "crazygames"};
  DisplayLocale::set_language("en");
  begin();
  frames(400);
  EXPECT_FALSE(game_is_open());
  EXPECT_EQ(player_.read().substr(0, 45), "We couldn't load your saved progress. Your pr");
  // Emptied first, so that a script found afterwards comes from the button.
  world_.page.scripts.clear();
  EXPECT_TRUE(player_.press("Retry"));
  ASSERT_FALSE(world_.page.scripts.empty());
  EXPECT_NE(world_.page.scripts.back().find("reload"), std::string::npos);
}

TEST_F(PaperStartUpTest, TheBootScreenRestsWhereLessMotionIsWanted) {
  begin();
  frames(1);
  auto* const cloud = stage_.find<Control>("Cloud");
  frames(2);
  EXPECT_NE(cloud->shift(), Vec2());
  UiMotion::reduced_motion = true;
  frames(1);
  EXPECT_EQ(cloud->shift(), Vec2());
}

}  // namespace
