#include "core/host.h"
#include "engine/window/window.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/due_page.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/saved_response.h"

namespace {

using button_texts::kBack;

constexpr char kTitle[] = "text_code_ui_exit_dialog_7345ed45ce93";
constexpr char kHeading[] = "text_code_ui_exit_dialog_7318ae116477";
constexpr char kText[] = "text_code_ui_exit_dialog_c37cb637ef61";
constexpr char kLastFight[] = "text_code_ui_exit_dialog_last_fight";
constexpr char kTab[] = "text_code_ui_exit_dialog_487a732d1e50";
constexpr char kQuit[] = "text_code_ui_exit_dialog_47e5138eefd0";

}  // namespace

// Says goodbye. A page in a browser goes only with its tab.
void exit_dialog(GameView& game) {
  Dialog& dialog = game.open_dialog(kTitle);
  dialog.add_text(kHeading, 44, UiDesign::GOLD);
  dialog.add_text(after_closing(has_last_fight(game) ? kLastFight : kText), 34);
  dialog.add_way_back(kBack, [&game] { game.open_shell("main"); });
  if (has_tag("web")) {
    dialog.add_text(kTab, 34, UiDesign::MUTED);
  } else {
    dialog.add_way_on(kQuit, [] { window().close(); });
  }
}
