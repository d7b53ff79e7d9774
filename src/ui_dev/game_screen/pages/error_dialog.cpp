#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

constexpr char kTitle[] = "text_code_ui_error_dialog_4f617edf450f";
constexpr char kRetry[] = "text_code_ui_error_dialog_51c75e35fe57";

}  // namespace

// Tells what went wrong, and takes a fresh look at the run.
void error_dialog(GameView& game) {
  Dialog& dialog = game.open_dialog(kTitle);
  dialog.add_text(game.state.error, UiDesign::BODY, UiDesign::RED);
  dialog.add_way_on(kRetry, [&game] {
    game.state.error.clear();
    game.refresh();
  });
}
