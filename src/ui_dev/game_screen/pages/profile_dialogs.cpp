// What all dialogs between two journeys share, and the plain ones among them.
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kTryAgain;

constexpr char kTitle[] = "text_code_ui_phase7_ui_5774b63a3bc5";
constexpr char kSettingOut[] = "text_code_ui_phase7_ui_0b0bf0029d5b";
constexpr char kBalance[] = "text_code_ui_phase7_ui_b0b6af4b1ec0";
constexpr char kWaking[] = "text_code_ui_phase7_ui_a348502a3ebd";
constexpr char kWake[] = "text_code_ui_phase7_ui_ad3920a4b69b";

}  // namespace

// Opens a dialog on the profile. What went wrong with it stands above all else.
Dialog& open_profile_dialog(GameView& game, const char* title) {
  Dialog& dialog = game.open_dialog(title);
  const ScreenState& state = game.state;
  const std::string& error = state.profile_error.empty() ? state.error : state.profile_error;
  if (!error.empty()) {
    dialog.add_text(error, 34, UiDesign::RED);
    // To open the profile anew would give up an advertisement that was watched.
    if (state.ad_request.empty()) {
      Phase8Art::decorate_button(dialog.add_action(kTryAgain, [&game] { game.retry_profile(); }),
                                 true);
    }
  }
  return dialog;
}

void add_balance(GameView& game, Dialog& dialog) {
  dialog.add_text(TextFormat::fill(PlayerText::text(kBalance), {game.cycle.integer("balance")}), 42,
                  UiDesign::GOLD);
}

// The profile could not be read.
void profile_error_dialog(GameView& game) {
  open_profile_dialog(game, kTitle);
}

// A journey was about to begin when the game ended.
void activating_dialog(GameView& game) {
  Dialog& dialog = open_profile_dialog(game, kSettingOut);
  dialog.add_text(kWaking, 36);
  dialog.add_way_on(kWake, [&game] { game.retry_profile(); });
}
