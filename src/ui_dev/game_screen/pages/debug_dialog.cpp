#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kBack;

constexpr char kTitle[] = "text_code_ui_phase7_ui_b81c6e1f35cb";
constexpr char kText[] = "text_code_ui_phase7_ui_6a0fa13adad2";

}  // namespace

// Tells that this build is not the players'.
void debug_dialog(GameView& game) {
  Dialog& dialog = game.open_dialog(kTitle);
  dialog.add_text(kText, 34);
  dialog.add_way_back(kBack, [&game] {
    game.state.debug_open = false;
    game.redraw();
  });
}
