// The landscapes of the title and the nights, and what moves in them.
#include "engine/control/button.h"
#include "ui_dev/art/texture_budget.h"
#include "ui_dev/paper_fixture.h"
#include "ui_dev/scenery/campfire.h"
#include "ui_dev/scenery/panorama.h"
#include "ui_dev/ui_nightfall.h"

namespace {

class PaperSceneryTest : public PaperFixture {
 protected:
  // How often the window would show another picture within a second.
  int pictures_in_a_second() {
    int count = 0;
    Canvas canvas;
    for (int i = 0; i < 100; ++i) {
      frames(1);
      if (!stage_.needs_drawing()) continue;
      stage_.draw(canvas);
      ++count;
    }
    return count;
  }
};

TEST_F(PaperSceneryTest, OnlyAWideWindowLoadsWhatLiesBesideThePainting) {
  screen_.add<Panorama>("menu-background.png", "evening").cover();
  const auto loaded_at = [&](Vec2 size) {
    stage_.resize(size);
    pictures_in_a_second();
    return TextureBudget::usage().integer("source_count");
  };
  const int64_t upright = loaded_at({1080, 1920});
  EXPECT_EQ(loaded_at({1080, 2400}), upright);
  EXPECT_EQ(loaded_at({1100, 1920}), upright);
  EXPECT_EQ(loaded_at({3413, 1920}), upright + 2);
}

TEST_F(PaperSceneryTest, TheFireFlickersSlowlyAndRestsWhereNothingShallMove) {
  auto& valley = screen_.add<Panorama>("menu-background.png", "evening").cover();
  valley.land.add<Campfire>();
  pictures_in_a_second();
  const int flickers = pictures_in_a_second();
  EXPECT_GE(flickers, 4);
  EXPECT_LE(flickers, 8);
  valley.hide();
  pictures_in_a_second();
  EXPECT_EQ(pictures_in_a_second(), 0);
  valley.show();
  UiMotion::reduced_motion = true;
  pictures_in_a_second();
  EXPECT_EQ(pictures_in_a_second(), 0);
}

// What a player does in a night, and whether his press reaches the page.
// The sand sings in the evening of a day on whose morning none are left after it.
TEST_F(PaperSceneryTest, EachMorningHasSandForItsOwnDay) {
  for (const int64_t days_left : {0, 5}) {
    UiNightfall& night = stage_.add<UiNightfall>("第7天", "今晚", days_left);
    frames(120);
    ASSERT_TRUE(moon_in(night));
    EXPECT_EQ(moon_in(night)->days_left(), days_left + 1);
  }
}

TEST_F(PaperSceneryTest, TheNightGivesWayToWhoeverIsAwake) {
  const struct {
    const char* what;
    int moves_after;  // hundredths of a second; 0 for never
    int presses_after;
    bool is_heard;
  } kCases[] = {
      {"a press on what nobody has seen yet", 0, 50, false},
      {"a press in the morning", 0, 160, true},
      {"a hand that is still on its way from the last press", 20, 50, false},
      {"a mouse that looks for something", 80, 100, true},
  };
  int presses = 0;
  screen_.add<Button>("走").set_size({400, 200}).on_press([&] { ++presses; });
  for (const auto& [what, moves_after, presses_after, is_heard] : kCases) {
    const Weak<UiNightfall> night = &stage_.add<UiNightfall>("第2天", "还有5天", 5);
    presses = 0;
    for (int i = 0; i < presses_after; ++i) {
      frames(1);
      if (i == moves_after && i > 0) player_.move_mouse({300, 300});
    }
    player_.mouse_down({200, 100});
    player_.mouse_up({200, 100});
    EXPECT_EQ(presses, is_heard) << what;
    player_.mouse_down({200, 100});
    player_.mouse_up({200, 100});
    EXPECT_EQ(presses, is_heard + 1) << what;
    frames(300);
    EXPECT_FALSE(night) << what;
  }
}

}  // namespace
