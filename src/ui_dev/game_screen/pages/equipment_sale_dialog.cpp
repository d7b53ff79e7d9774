#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/inventory/equipment_batch_panel.h"

namespace {

using button_texts::kBack;

constexpr char kTitle[] = "text_code_ui_equipment_sale_dialog_08cfbd03f238";

// Sells something, and comes back here once the player has seen what it brought.
void sell(GameView& game, const char* command, const Value& what) {
  game.state.return_after_receipt = Object{{"page", "equipment_sale"},
                                           {"service_id", game.state.service_id},
                                           {"location_id", game.chapter()["location_id"]}};
  game.send({command, {what}});
}

}  // namespace

// Somebody buys what the prince doesn't need.
void equipment_sale_dialog(GameView& game) {
  game.state.page = "equipment_sale";
  Dialog& dialog = game.open_dialog(kTitle);
  dialog.keeps_height = true;  // whatever the lists let through
  EquipmentBatchPanel::attach(
      dialog.body, dialog.footer, game.dialogs, game.content, game.chapter(),
      {.batch =
           [&game](const Value& ids) { sell(game, "Chapter1Service.sell_equipment_batch", ids); },
       .single =
           [&game](const std::string& id) { sell(game, "Chapter1Service.sell_equipment", id); }});
  auto& back = dialog.add_way_back(kBack, [&game] { back_to_person(game); });
  back.set_font_size(28).set_min_height(88).set_align(Align::kFill, Align::kEnd);
}
