/*
 * Checks how a window size becomes a layout and how SDL events become the engine's input events.
 * The layout cases are plain arithmetic on a table. The others open a real window, push one SDL
 * event at a time and look at the first input event it yields; the window remembers fingers
 * between these reads, so their order matters.
 */
#include "engine/window/game_window.h"

#include <gtest/gtest.h>

#include <functional>

namespace {

using Kind = InputEvent::Kind;

// The event that the window makes of one of SDL's, which comes before all others.
InputEvent read(GameWindow& window, SDL_Event event) {
  // The queue is emptied first, since opening a window can leave events of SDL's own there that
  // would otherwise come first. An event that yields nothing gives a default InputEvent.
  std::vector<InputEvent> read;
  SDL_FlushEvents(SDL_FIRSTEVENT, SDL_LASTEVENT);
  SDL_PushEvent(&event);
  window.read_input([&](const InputEvent& one) { read.push_back(one); });
  return read.empty() ? InputEvent() : read[0];
}

// SDL gives touch positions as fractions of the window, so 0.5, 0.5 is its middle.
SDL_Event finger(uint32_t type, SDL_FingerID id, float x, float y) {
  SDL_Event event{};
  event.type = type;
  event.tfinger.fingerId = id;
  event.tfinger.x = x;
  event.tfinger.y = y;
  return event;
}

}  // namespace

TEST(GameWindow, FitsTheLayoutIntoAnyWindow) {
  // The size is the window divided by the scale: 1920 by 1080 at 1080 / 1920 = 0.5625 is 3413 by
  // 1920. Height left over is split, (2400 - 1920) / 2 = 240, unless the layout may get higher.
  // With 3 pixels per point, 2400 by 1080 gets the layout of 800 by 360 at three times its scale,
  // 3 * 0.375 = 1.125.
  const struct {
    Vec2 window;
    bool may_get_higher;
    Vec2 size;
    float scale;
    Vec2 corner;
    float pixels_per_point = 1;
  } cases[] = {
      {{1080, 1920}, false, {1080, 1920}, 1, {0, 0}},
      {{720, 1280}, false, {1080, 1920}, 720 / 1080.0f, {0, 0}},
      {{1920, 1080}, false, {3413, 1920}, 0.5625f, {0, 0}},
      {{1080, 2400}, false, {1080, 1920}, 1, {0, 240}},
      {{1080, 2400}, true, {1080, 2400}, 1, {0, 0}},
      {{1920, 1080}, true, {3413, 1920}, 0.5625f, {0, 0}},
      {{1280, 720}, true, {3413, 1920}, 0.375f, {0, 0}},
      {{800, 360}, true, {2133, 960}, 0.375f, {0, 0}},
      {{2400, 1080}, true, {2133, 960}, 1.125f, {0, 0}, 3},
      {{400, 390}, true, {1080, 1053}, 400 / 1080.0f, {0, 0}},
      {{390, 400}, true, {1872, 1920}, 400 / 1920.0f, {0, 0}},
  };
  for (const auto& [window, may_get_higher, size, scale, corner, density] : cases) {
    const Layout layout = Layout::in(window, may_get_higher, density);
    EXPECT_EQ(layout.size, size) << window.x << " " << window.y;
    EXPECT_FLOAT_EQ(layout.scale, scale);
    EXPECT_EQ(layout.corner, corner);
  }
}

TEST(GameWindow, NumbersFingersAndKnowsCancelledTouches) {
  const std::unique_ptr<GameWindow> window = GameWindow::open();
  ASSERT_TRUE(window);
  const InputEvent first = read(*window, finger(SDL_FINGERDOWN, 77, 0.5f, 0.5f));
  EXPECT_EQ(first.kind, Kind::kTouch);
  EXPECT_TRUE(first.pressed);
  EXPECT_NEAR(first.position.x, 540, 1);
  EXPECT_NEAR(first.position.y, 960, 2);
  // Finger 77 is still down and holds 0, so the second finger gets 1. Once 77 is lifted, 0 is free
  // again and goes to 78.
  EXPECT_EQ(read(*window, finger(SDL_FINGERDOWN, 5, 0, 0)).finger, 1);
  EXPECT_EQ(read(*window, finger(SDL_FINGERUP, 77, 0, 0)).finger, 0);
  EXPECT_EQ(read(*window, finger(SDL_FINGERDOWN, 78, 0, 0)).finger, 0);

  // A user event carries the SDL id of a cancelled finger in its code. It has to be read before
  // the finger goes up, and it marks that finger alone: 5 ends as usual.
  SDL_Event cancelled{};
  cancelled.type = SDL_USEREVENT;
  cancelled.user.code = 78;
  read(*window, cancelled);
  EXPECT_TRUE(read(*window, finger(SDL_FINGERUP, 78, 0, 0)).cancelled);
  EXPECT_FALSE(read(*window, finger(SDL_FINGERUP, 5, 0, 0)).cancelled);
}

TEST(GameWindow, ReadsMouseWheelAndKeysUntilAScreenClosesIt) {
  const std::unique_ptr<GameWindow> window = GameWindow::open();
  ASSERT_TRUE(window);
  SDL_Event event{};
  event.type = SDL_MOUSEBUTTONDOWN;
  event.button.button = SDL_BUTTON_RIGHT;
  event.button.clicks = 2;
  const InputEvent click = read(*window, event);
  EXPECT_EQ(click.kind, Kind::kMouseButton);
  EXPECT_EQ(click.button, MouseButton::kRight);
  EXPECT_TRUE(click.pressed && click.repeated);

  event = {};
  event.type = SDL_MOUSEWHEEL;
  event.wheel.preciseY = 1;
  // SDL counts a turn away from the user as positive, while the movement grows downwards, so the
  // sign is turned.
  EXPECT_EQ(read(*window, event).movement, (Vec2{0, -1}));

  event = {};
  event.type = SDL_KEYDOWN;
  event.key.keysym.sym = SDLK_LEFT;
  event.key.keysym.mod = KMOD_LSHIFT;
  const InputEvent left = read(*window, event);
  EXPECT_EQ(left.key, Key::kLeft);
  EXPECT_TRUE(left.shift);

  // The event is still a key press from above; just key and modifier change. Pasting arrives as
  // text, not as a key.
  window->copy("王子");
  event.key.keysym.sym = SDLK_v;
  event.key.keysym.mod = KMOD_LCTRL;
  const InputEvent pasted = read(*window, event);
  EXPECT_EQ(pasted.kind, Kind::kText);
  EXPECT_EQ(pasted.text, "王子");

  const auto ignore = [](const InputEvent&) {};
  EXPECT_TRUE(window->read_input(ignore));
  window->close();
  EXPECT_FALSE(window->read_input(ignore));
}
