#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kTravel;

constexpr char kQuestion[] = "text_code_ui_move_dialog_349354f3ddba";
constexpr char kStay[] = "text_code_ui_move_dialog_b2cae9cd92ac";

}  // namespace

// Asks before the prince travels to another place.
void move_dialog(GameView& game) {
  const Value move = game.state.move;
  Dialog& dialog = game.open_dialog(kTravel);
  dialog.add_text(
      TextFormat::fill(PlayerText::text(kQuestion),
                       {game.name_of("maps", move.text("target_map_id")), move["time_cost"]}));
  dialog.add_way_back(kStay, [&game] { game.turn_to(""); });
  dialog.add_way_on(
      kTravel,
      [&game, move] {
        game.state.page.clear();
        game.send({"Chapter1Service.confirm_move",
                   {move["target_map_id"], move["source_map_id"], move["time_cost"]}});
      },
      move.flag("enabled"));
}
