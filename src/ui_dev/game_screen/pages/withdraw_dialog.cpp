#include <algorithm>

#include "services/content/content_db.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/text/player_text.h"
#include "ui_dev/art/expedition_art.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/content_tile.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"

namespace {

using button_texts::kBackToMap;
using button_texts::kGoOut;

constexpr char kTitle[] = "text_code_ui_withdraw_dialog_f545172e86c5";
constexpr char kNowhere[] = "text_code_ui_withdraw_dialog_32f7e5d513c6";
constexpr char kFree[] = "text_code_ui_withdraw_dialog_cb58df09688f";
constexpr char kEndsTrip[] = "text_code_ui_withdraw_dialog_ends_trip";
constexpr char kNotHere[] = "text_code_ui_withdraw_dialog_1636425eeb0e";
constexpr char kHealthLost[] = "text_code_ui_withdraw_dialog_e95e6ec61128";
constexpr char kClosed[] = "text_code_ui_withdraw_dialog_8efee61b9388";
constexpr char kNothingToOffer[] = "text_code_ui_withdraw_dialog_f898bd6a2569";
constexpr char kOffering[] = "text_code_ui_withdraw_dialog_c5060b1a01eb";
constexpr char kOffer[] = "text_code_ui_withdraw_dialog_1fb794ebdd1f";

void withdraw(GameView& game, const std::string& offering_id = "") {
  game.state.page.clear();
  game.state.room_panel_open = false;
  game.send({"ExplorationService.withdraw", {offering_id}});
}

bool is_worn(const Value& worn, const std::string& instance_id) {
  const std::vector<std::string> slots = worn.names();
  return std::ranges::any_of(
      slots, [&](const std::string& slot) { return worn.text(slot) == instance_id; });
}

// The pieces of loot that a rune takes for the way out.
void add_offerings(GameView& game, Dialog& dialog) {
  const Value worn = game.chapter()["prince"]["equipped_instance_ids"];
  auto& grid = ContentTile::add_grid(dialog.body);
  bool is_empty = true;
  for (const Value& piece : game.expedition()["pending_loot"]["equipment_instances"]) {
    const std::string id = piece.text("instance_id");
    if (is_worn(worn, id)) continue;
    const Value paid =
        ExplorationExitRules::pay(game.content, game.chapter(), game.expedition(), id);
    if (!paid.flag("ok")) {
      dialog.add_text(paid.text_or("error", kClosed), UiDesign::BODY, UiDesign::RED);
      return;
    }
    ContentTile tile{"equipment", piece.text("definition_id"), kOffering, kOffer,
                     [&game, id] { withdraw(game, id); }};
    tile.instance = piece;
    tile.is_his = true;
    tile.add_to(game, grid);
    is_empty = false;
  }
  if (is_empty) dialog.add_text(kNothingToOffer, UiDesign::BODY, UiDesign::MUTED);
}

// What the way out costs, and whether the prince can pay for it.
void add_price(GameView& game, Dialog& dialog) {
  const Value paid = ExplorationExitRules::pay(game.content, game.chapter(), game.expedition());
  const bool can_pay = paid.flag("ok");
  const int64_t health = paid["receipt"].integer("hp");
  const auto warn = [&](const std::string& text) {
    dialog.add_text(text, UiDesign::BODY, UiDesign::RED);
  };
  if (!can_pay) warn(paid.text_or("error", kClosed));
  if (can_pay && health > 0) warn(TextFormat::fill(PlayerText::text(kHealthLost), {health}));
  dialog.add_way_on(
      kGoOut, [&game] { withdraw(game); }, can_pay);
}

}  // namespace

// The way out of a dungeon, where the prince stands: what it costs, and what he keeps.
void withdraw_dialog(GameView& game) {
  const Value expedition = game.expedition();
  const Value exit = ExplorationExitRules::current_exit(expedition);
  const bool is_entry =
      expedition.text("current_room_instance_id") == expedition.text("entry_node_id");
  const std::string title = ExplorationExitRules::title_there(expedition, exit);
  Dialog& dialog = game.open_dialog(title.empty() ? kTitle : title);
  dialog.add_way_back(kBackToMap, [&game] {
    game.state.room_panel_open = false;
    game.turn_to("");
  });
  if (!game.in_expedition()) {
    dialog.add_text(kNowhere);
  } else if (is_entry) {
    dialog.add_text(kFree);
    dialog.add_way_on(kGoOut, [&game] { withdraw(game); });
  } else if (exit.empty()) {
    dialog.add_text(kNotHere);
  } else {
    const std::string kind = exit.text("kind");
    if (const auto picture = ExpeditionArt::exit_texture(kind)) {
      dialog.body.add<PictureView>(picture, Vec2{0, 260}, Fit::kCover);
    }
    dialog.add_speech(ExplorationExitRules::sight(kind));
    dialog.add_text(kEndsTrip);
    dialog.add_text(ExplorationExitRules::_cost_text(kind), UiDesign::META, UiDesign::GOLD);
    if (kind == "rune") {
      add_offerings(game, dialog);
    } else {
      add_price(game, dialog);
    }
  }
}
