/*
 * Asks whether the prince should sleep before the day's time is used up, and warns of what that
 * means tonight. The texts depend on the time left, on whether it is the last evening and on his
 * wounds. Saying yes clears the page and then sends the command for the next day.
 */
#include "engine/control/stage.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"
#include "ui_dev/ui_nightfall.h"

namespace {

using button_texts::kBack;
using button_texts::kSleep;

constexpr char kTitle[] = "text_code_ui_next_day_dialog_38b63be03149";
constexpr char kQuestion[] = "text_code_ui_next_day_dialog_806ea13f09dc";
constexpr char kPursued[] = "text_code_ui_next_day_dialog_16da4020196d";
constexpr char kJustBegun[] = "text_code_ui_next_day_dialog_just_begun";
constexpr char kRested[] = "text_code_ui_next_day_dialog_3b8761bb7221";

}  // namespace

// Asks before the day ends early.
void next_day_dialog(GameView& game) {
  UiNightfall::prepare(game.dialogs.stage()->size());
  Dialog& dialog = game.open_dialog(kTitle);
  dialog.add_speech(kQuestion);
  // Equal values mean that none of the day's time has been spent.
  if (game.chapter()["time_current"] == game.chapter()["time_max"]) {
    dialog.add_text(kJustBegun, UiDesign::META, UiDesign::RED);
  }
  const Value prince = game.chapter()["prince"];
  // The last evening goes before his wounds: even at 5 of 20 health he is then not promised rest.
  if (PlaceWords::is_last_evening(game)) {
    dialog.add_text(kPursued, UiDesign::META, UiDesign::RED);
    dialog.add_text(PlaceWords::company_tonight(game), UiDesign::META);
  } else if (prince.integer("current_hp") < prince.integer("max_hp")) {
    dialog.add_text(kRested, UiDesign::META, UiDesign::GREEN);
  }
  dialog.add_way_back(kBack, [&game] { game.turn_to(""); });
  dialog.add_way_on(kSleep, [&game] {
    game.state.page.clear();
    game.send({"Chapter1Service.next_day"});
  });
}
