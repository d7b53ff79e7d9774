#include "core/loop.h"
#include "engine/draw/canvas.h"
#include "engine/window/game_window.h"
#include "game/outside_world.h"
#ifdef __EMSCRIPTEN__
#include <emscripten.h>
#endif

namespace {

std::unique_ptr<GameWindow> game_window;
Canvas canvas;

// Lets the game go on by one frame. Tells whether its window stays open.
bool frame() {
  if (!game_window->read_input([](const InputEvent&) {})) return false;
  loop().advance(0.016);
  if (game_window->needs_picture()) {
    canvas.clear(game_window->layout().scale);
    game_window->show(canvas);
  } else {
    game_window->rest();
  }
  return true;
}

}  // namespace

// Opens the game's window.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  game_window = GameWindow::open({1280, 720});
  if (!game_window) return 1;
#ifdef __EMSCRIPTEN__
  emscripten_set_main_loop([] { frame(); }, 0, false);
#else
  while (frame()) {
  }
  game_window.reset();
#endif
  return 0;
}
