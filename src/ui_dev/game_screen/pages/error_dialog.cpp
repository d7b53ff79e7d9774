#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kLookAgain;
using button_texts::kToMenu;

constexpr char kTitle[] = "text_code_ui_error_dialog_4f617edf450f";

}  // namespace

// Tells what went wrong, and takes a fresh look at the run. What is damaged can be left at the
// title.
void error_dialog(GameView& game) {
  Dialog& dialog = game.open_dialog(kTitle);
  const ScreenState& state = game.state;
  dialog.add_text(state.error.empty() ? state.profile_error : state.error, UiDesign::BODY,
                  UiDesign::RED);
  if (!state.damage.empty()) {
    dialog.add_way_back(kToMenu, [&game] { game.open_shell("main"); });
  }
  dialog.add_way_on(kLookAgain, [&game] {
    game.state.error.clear();
    game.state.profile_error.clear();
    game.refresh();
  });
}
