#include "engine/window/show.h"

#include <algorithm>
#include <memory>

#include "core/loop.h"
#include "engine/draw/glyph_cache.h"
#include "engine/sound/mixer.h"
#include "engine/window/game_window.h"
#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#endif

namespace {

// What is shown, and where.
struct Show {
  Stage& stage;
  std::unique_ptr<GameWindow> window;
  Canvas canvas{};
  int shown_changes = 0;  // of the canvas, when the window showed it
  uint64_t last_frame = SDL_GetPerformanceCounter();

  bool needs_picture() const {
    return stage.needs_drawing() || window->needs_picture() || canvas.changes() != shown_changes;
  }
};

// Gives the seconds since the last frame. After a standstill, as of a page in the background, the
// game goes on where it was.
double seconds_since(uint64_t& last_frame) {
  constexpr double kMost = 0.25;
  const uint64_t now = SDL_GetPerformanceCounter();
  const auto ticks = static_cast<double>(now - std::exchange(last_frame, now));
  return std::min(kMost, ticks / static_cast<double>(SDL_GetPerformanceFrequency()));
}

// Lets nothing happen but that the player takes his fingers away. Tells whether the window stays
// open.
bool stand_still(Show& show) {
  return show.window->read_input([&](const InputEvent& event) {
    if (event.releases()) show.stage.send(event);
  });
}

// Lets the game go on by one frame, unless a letter is missing that it has to show. Tells whether
// its window stays open.
bool advance(Show& show) {
  if (glyph_cache().awaits_letters()) return stand_still(show);
  show.window->fit_layout();
  show.stage.resize(show.window->layout().size);
  if (!show.window->read_input([&](const InputEvent& event) { show.stage.send(event); })) {
    return false;
  }
  loop().advance(seconds_since(show.last_frame));
  if (show.needs_picture()) {
    show.canvas.clear(show.window->layout().scale);
    show.stage.draw(show.canvas);
    if (glyph_cache().awaits_letters()) {
      show.window->hide();
      return true;
    }
    show.shown_changes = show.canvas.changes();
    show.window->show(show.canvas);
    show.stage.pictured.emit();
  } else {
    show.window->rest();
  }
  return true;
}

}  // namespace

int show_stage(Stage& stage) {
  auto show = std::make_unique<Show>(Show{stage, GameWindow::open()});
  if (!show->window) return 1;
  mixer().open();
#ifdef __EMSCRIPTEN__
  const auto frame = [](void* show) { advance(*static_cast<Show*>(show)); };
  emscripten_set_main_loop_arg(frame, show.release(), 0, false);
#else
  while (advance(*show)) {
  }
#endif
  return 0;
}
