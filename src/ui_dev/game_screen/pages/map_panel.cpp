#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/world_map.h"

void add_map_panel(GameView& game) {
  game.add_map<WorldMap>().show_world(game);
}
