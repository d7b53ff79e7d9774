#include "engine/control/grid.h"
#include "engine/control/margins.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/content/content_db.h"
#include "services/descriptions/effect_names.h"
#include "services/documents/chapter_context.h"
#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "services/world/location_service.h"
#include "services/world/tactics_table.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/inventory/ui_draft.h"
#include "ui_dev/inventory/ui_drag_board.h"

namespace {

using button_texts::kBack;

constexpr char kTitle[] = "text_code_ui_tactics_table_dialog_356d53938c40";
constexpr char kHow[] = "text_code_ui_tactics_table_dialog_203b35d35138";
constexpr char kWhoIsHit[] = "text_code_ui_tactics_table_dialog_who_is_hit";
constexpr char kSave[] = "text_code_ui_tactics_table_dialog_a4bdfd7dbba9";
constexpr char kNotNow[] = "text_code_ui_tactics_table_dialog_168d12f5f0a4";
constexpr char kNobody[] = "text_code_ui_tactics_table_dialog_902c8fb577af";
constexpr char kComesAlong[] = "text_code_ui_tactics_table_dialog_5ef4bc197256";
constexpr char kStays[] = "text_code_ui_tactics_table_dialog_aafc8091d59d";

const char* formation_service(const Value& chapter) {
  const int64_t number = ChapterContext::chapter_for_state(chapter);
  return number == 3   ? "service_ch3_formation"
         : number == 2 ? "service_ch2_formation"
                       : "service_ch1_base_save_formation";
}

// Who has to stand somewhere. When somebody else comes along, the draft begins anew.
std::string party_key(const Value& party) {
  const Value hireling = party["hireling"];
  return "base|" + party.text("active_partner_id") + "|" +
         (hireling.is_object() ? hireling.text("unit_id") + "@" + hireling.text("instance_id")
                               : "");
}

std::string unit_at(const Value& formation, std::string_view row, std::string_view column) {
  for (const auto& [unit, cell] : formation.members()) {
    if (cell.text("row") == row && cell.text("column") == column) return std::string(unit);
  }
  return "";
}

void add_formation(GameView& game, Dialog& dialog) {
  Value& draft = game.state.draft_formation;
  dialog.add_text(kHow, 30, UiDesign::GOLD);
  dialog.add_text(kWhoIsHit, UiDesign::META, UiDesign::MUTED);
  // The list cuts off what reaches beyond it, as the tiles' edges may by a pixel.
  auto& board = dialog.body.add<Margins>(Sides{3, 0, 3, 0}).add<UiDragBoard>();
  for (const auto& [row, row_name] : EffectNames::ROWS) {
    board.add(UiDesign::text(row_name, 30, UiDesign::MUTED));
    auto& cells = board.add<Grid>(3, Vec2{18, 18});
    for (const auto& [column, column_name] : EffectNames::COLUMNS) {
      const std::string unit = unit_at(draft, row, column);
      const Value payload = unit.empty() ? Object{} : Object{{"kind", "formation"}, {"id", unit}};
      board.add_tile(cells, unit.empty() ? PlayerText::text(kNobody) : game.name_of("units", unit),
                     PlayerText::text(column_name), payload,
                     Object{{"kind", "formation"}, {"row", row}, {"column", column}}, 212);
    }
  }
  board.placed.connect([&game](const Value& unit, const Value& cell) {
    game.state.draft_formation = UiDraft::move_unit(game.state.draft_formation, unit.text("id"),
                                                    cell.text("row"), cell.text("column"));
    game.redraw();
  });
  dialog.add_way_on(kSave, [&game] {
    game.send({"Chapter1Service.save_default_formation", {game.state.draft_formation}});
  });
}

// What somebody does for the others as far as he has learned it.
std::string help_of(const GameView& game, const std::string& unit) {
  Value sentences = Value::array();
  for (const Value& id : RuntimeBuildResolver::partner_skills(game.content, game.chapter(), unit)) {
    const Value skill = game.content.get_definition("skills", id.as_text());
    sentences.push(PlayerText::resolve(game.content.get_text(skill.text("help_text_id"))));
  }
  return DisplayLocale::paragraph(sentences);
}

void add_partners(GameView& game, Dialog& dialog) {
  const Value party = game.chapter()["party"];
  for (const auto& [id, partner] : party["recruited_partners"].members()) {
    if (!partner.flag("recruited")) continue;
    const std::string unit(id);
    const bool is_active = party.text("active_partner_id") == unit;
    auto& row = dialog.body.add<Row>(18);
    row.add(Phase8Art::unit_view(unit, {130, 160}));
    game.add_card(
        row, game.name_of("units", unit), help_of(game, unit),
        [&game, unit] {
          game.state.draft_context_id.clear();
          game.send({"Chapter1Service.switch_partner", {unit}});
        },
        !is_active, PlayerText::text(is_active ? kComesAlong : kStays));
  }
}

}  // namespace

// Where the prince decides who stands where in a battle, and who comes along.
void tactics_table_dialog(GameView& game) {
  const Value chapter = game.chapter();
  ScreenState& state = game.state;
  Dialog& dialog = game.open_dialog(kTitle);
  const std::string key = party_key(chapter["party"]);
  if (state.draft_context_id != key) {
    state.draft_context_id = key;
    state.draft_formation = TacticsTable::formation_draft(game.content, chapter);
  }
  const Value gate = LocationService::availability(
      game.content, chapter, formation_service(chapter), ChapterContext::domain(game.run()));
  if (gate.flag("enabled")) {
    add_formation(game, dialog);
  } else {
    dialog.add_text(kNotNow, 36, UiDesign::MUTED);
  }
  add_partners(game, dialog);
  dialog.add_way_back(kBack, [&game] { game.turn_to(""); });
}
