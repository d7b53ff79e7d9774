/*
 * Steps through the interface's movements frame by frame: a control that fades in, a page that
 * turns between scenes, and a dialog that takes the place of another. A dialog changes in a fixed
 * order: capture_surface notes the old panel, the new one is built beside it, and finish_surface
 * decides which of them stays. Presses are tried on the way, since what is leaving must no longer
 * react.
 */
#include "engine/control/button.h"
#include "engine/control/centered.h"
#include "ui_dev/paper_fixture.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_page_turn.h"
#include "ui_dev/ui_shade.h"

namespace {

class PaperMotionTest : public PaperFixture {
 protected:
  // Builds a dialog as screens do: a shade, and a panel with its backdrop and its content.
  Panel& build_dialog(const std::string& text, float height) {
    screen_.add<UiShade>();
    auto& panel = screen_.add<Centered>().cover().add<Panel>().set_min_size({400, height});
    panel.set_note("layout_viewport", stage_.size());
    panel.add<Area>();
    panel.add<Button>(text);
    return panel;
  }

  int page_turns() const {
    int count = 0;
    for (const auto& child : screen_.children()) {
      if (dynamic_cast<UiPageTurn*>(child.get())) ++count;
    }
    return count;
  }
};

TEST_F(PaperMotionTest, AControlAppearsOnceHoweverOftenItIsPresented) {
  auto& card = screen_.add<Panel>();
  UiMotion::present(card);
  EXPECT_FLOAT_EQ(card.opacity(), 0.45f);
  UiMotion::present(card, false);
  frames(3);
  EXPECT_EQ(card.shift(), Vec2());  // only the second one counts, which doesn't slide
  EXPECT_GT(card.opacity(), 0.45f);
  frames(20);
  EXPECT_FLOAT_EQ(card.opacity(), 1);

  UiMotion::present(card);
  // Switched on in the middle of a fade, this brings the card to its final state instead of
  // leaving it half faint. A later present() then shows it in full at once.
  UiMotion::reduced_motion = true;
  frames(2);
  EXPECT_FLOAT_EQ(card.opacity(), 1);
  EXPECT_EQ(card.shift(), Vec2());
  UiMotion::present(card);
  EXPECT_FLOAT_EQ(card.opacity(), 1);
}

TEST_F(PaperMotionTest, APageTurnsOnlyBetweenTwoScenes) {
  int presses = 0;
  screen_.add<Button>("走").set_size({200, 100}).on_press([&] { ++presses; });
  // The first scene has none before it and the second call names the same one, so no page turns.
  UiMotion::turn_scene(screen_, "menu");
  UiMotion::turn_scene(screen_, "menu");
  frames(1);
  EXPECT_EQ(page_turns(), 0);
  UiMotion::turn_scene(screen_, "world/1");
  // Two changes come before the next frame, but only one page may turn.
  UiMotion::turn_scene(screen_, "world/2");
  frames(1);
  EXPECT_EQ(page_turns(), 1);
  // The turning page keeps presses from the button beneath until it is gone, here within 0.3
  // seconds.
  EXPECT_FALSE(player_.press("走"));
  frames(30);
  EXPECT_EQ(page_turns(), 0);
  EXPECT_TRUE(player_.press("走"));
  EXPECT_EQ(presses, 1);
  UiMotion::reduced_motion = true;
  UiMotion::turn_scene(screen_, "menu");
  EXPECT_EQ(page_turns(), 0);
}

TEST_F(PaperMotionTest, ADialogThatShowsTheSameKeepsItsPanel) {
  Panel& old = build_dialog("旧", 500);
  frames(1);
  const auto before = UiMotion::capture_surface(screen_, &old, "shop");
  Panel& built = build_dialog("新", 700);
  // Both dialogs go by "shop", so the old panel stays and takes over the new content. It also
  // keeps its height of 500, though the new one was built with 700.
  EXPECT_EQ(UiMotion::finish_surface(screen_, before, &built, "shop"), &old);
  frames(30);
  EXPECT_EQ(player_.read(), "[新]\n");
  EXPECT_EQ(screen_.children().size(), 2u);
  EXPECT_EQ(old.min_size(), (Vec2{400, 500}));
}

TEST_F(PaperMotionTest, AnotherDialogSendsTheOldOneAway) {
  Panel* shown = &build_dialog("旧", 500);
  frames(1);
  for (const bool animate : {true, false}) {
    const auto before = UiMotion::capture_surface(screen_, shown, "");
    shown = &build_dialog(animate ? "新" : "更新", 700);
    EXPECT_EQ(UiMotion::finish_surface(screen_, before, shown, "", animate), shown);
    frames(1);
    EXPECT_FALSE(player_.press("旧"));
    // Without animation the old dialog has to be gone after the single frame above.
    frames(animate ? 30 : 0);
    EXPECT_EQ(player_.read(), animate ? "[新]\n" : "[更新]\n");
  }
  UiMotion::retire_children(screen_);
  frames(1);
  // The dialog leaves the screen at once and can't be pressed any more, though it may take until
  // the end of the 20 frames to vanish from the stage.
  EXPECT_EQ(screen_.children().size(), 0u);
  EXPECT_FALSE(player_.press("更新"));
  frames(20);
  EXPECT_EQ(player_.read(), "");
  EXPECT_EQ(stage_.children().size(), 1u);
}

}  // namespace
