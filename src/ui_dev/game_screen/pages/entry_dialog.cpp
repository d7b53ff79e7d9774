#include "services/content/content_db.h"
#include "services/documents/chapter_context.h"
#include "services/exploration/dungeon_admission_rules.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/place_words.h"

namespace {

using button_texts::kBack;
using button_texts::kGoIn;

constexpr char kTime[] = "text_code_ui_entry_dialog_e31ccaa7fdd3";
constexpr char kStake[] = "text_code_ui_entry_dialog_stake";
constexpr char kFee[] = "text_code_ui_entry_dialog_b636afee5f47";
constexpr char kPledge[] = "text_code_ui_entry_dialog_3b220b389934";
constexpr char kPledges[] = "text_code_ui_entry_dialog_pledges";
constexpr char kNoEntry[] = "text_code_ui_entry_dialog_46dfa9d25047";
constexpr char kGoInWithout[] = "text_code_ui_entry_dialog_3ab22b2f23b7";

std::string fee_text(const Value& entry) {
  const int64_t fee = entry.integer("entry_fee_gold");
  const std::string kind = entry.text("payment_kind");
  if (kind == "unavailable") return entry.text_or("reason", kNoEntry);
  if (kind != "equipment") return TextFormat::fill(PlayerText::text(kFee), {fee});
  return TextFormat::fill(PlayerText::text(kPledge), {fee, entry.integer("collateral_count")});
}

// What the door may keep. Somebody's coat can be worth more than its price.
std::string pledges_text(const GameView& game) {
  Value names = Value::array();
  for (const Value& piece : DungeonAdmissionRules::_collateral(game.chapter())) {
    const std::string name = game.name_of("equipment", piece.text("definition_id"));
    if (!names.contains(name)) names.push(name);
  }
  return TextFormat::fill(PlayerText::text(kPledges), {TextFormat::joined(names, "、")});
}

}  // namespace

// The way into a dungeon or the wilderness: what one sees, and what it takes.
void entry_dialog(GameView& game) {
  const Value entry = game.state.entry;
  const std::string id = entry.text("entry_id");
  Dialog& dialog = game.open_dialog(game.content.get_text(entry.text("text_id")));
  dialog.add_text(game.content.get_text(entry.text("description_text_id")));
  dialog.add_text(TextFormat::fill(PlayerText::text(kTime), {entry.integer("time_cost")}),
                  UiDesign::META, UiDesign::GOLD);
  if (entry["exploration_type"] == "dungeon") {
    dialog.add_text(kStake, UiDesign::META, UiDesign::MUTED);
  }
  const std::string warning = PlaceWords::last_time(game, entry);
  if (entry.flag("enabled") && !warning.empty()) {
    dialog.add_text(warning, UiDesign::META, UiDesign::RED);
  }
  if (entry.integer("entry_fee_gold") > 0) {
    dialog.add_text(fee_text(entry), UiDesign::META, UiDesign::GOLD);
  }
  if (entry.text("payment_kind") == "equipment") {
    dialog.add_text(pledges_text(game), UiDesign::META, UiDesign::RED);
  }
  if (!entry.flag("enabled")) {
    dialog.add_text(PlaceWords::no_way_in(game, entry), UiDesign::META, UiDesign::RED);
  }
  dialog.add_scene(id);
  dialog.add_way_back(kBack, [&game] {
    if (ChapterContext::chapter_for_state(game.chapter()) == 1) {
      back_to_person(game);
    } else {
      game.turn_to("");
    }
  });
  dialog.add_way_on(
      entry.text("payment_kind") == "equipment" ? kGoInWithout : kGoIn,
      [&game, id] {
        game.state.page.clear();
        game.state.room_panel_open = false;
        game.send({"ExplorationService.enter", {id}});
      },
      entry.flag("enabled"));
}
