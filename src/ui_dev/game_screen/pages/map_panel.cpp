#include "services/documents/chapter_context.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

void add_map_panel(GameView& game) {
  const int64_t chapter = ChapterContext::chapter_for_state(game.chapter());
  const std::string file = "world-ch" + std::to_string(chapter) + "-sep21.png";
  game.column.add(Phase8Art::picture(file, {984, 1000}));
}
