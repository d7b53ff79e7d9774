#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kBackToBattle;
using button_texts::kSaveAgain;
using button_texts::kWatch;
using button_texts::kWatched;

constexpr char kAsk[] = "text_code_ui_speed_offer_dialog_3cc9a5de3391";
constexpr char kText[] = "text_code_ui_speed_offer_dialog_66c4bf0b8068";
constexpr char kCancelled[] = "text_code_ui_phase7_ui_1dc41a6b1826";

}  // namespace

// Offers the fastest speed in the middle of a battle, which waits behind it.
void speed_offer_dialog(GameView& game) {
  const ScreenState& state = game.state;
  Dialog& dialog = game.open_dialog(kAsk);
  dialog.add_text(kText, 34);
  if (!state.profile_error.empty()) dialog.add_text(state.profile_error, 30, UiDesign::RED);
  const auto end = [&game](const char* outcome) {
    return [&game, outcome] { game.end_speed_offer(outcome); };
  };
  if (state.speed_request.empty()) {
    dialog.add_way_back(kBackToBattle, [&game] { game.resume_battle(); });
  } else if (!state.speed_outcome.empty()) {
    dialog.add_way_back(kBackToBattle, [&game] { game.resume_battle(); });
    dialog.add_way_on(kSaveAgain, [&game] { game.end_speed_offer(game.state.speed_outcome); });
  } else if (PlatformAds::mock_enabled()) {
    dialog.add_way_back(kCancelled, end("cancelled"));
    dialog.add_way_on(kWatched, end("success"));
  } else {
    dialog.add_way_back(kBackToBattle, end("cancelled"));
    dialog.add_way_on(kWatch, [&game] { game.watch_speed_ad(); });
  }
}
