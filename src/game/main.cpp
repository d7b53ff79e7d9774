#include "engine/window/show.h"
#include "game/outside_world.h"

// Opens the game's window.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  static Stage stage;
  return show_stage(stage);
}
