#include "engine/control/grid.h"
#include "engine/control/margins.h"
#include "services/content/content_db.h"
#include "services/descriptions/equipment_presentation.h"
#include "services/text/player_text.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_view.h"
#include "ui_dev/game_screen/pages/character_tabs.h"
#include "ui_dev/inventory/equipment_detail_panel.h"
#include "ui_dev/inventory/ui_drag_board.h"
#include "ui_dev/inventory/ui_inventory_pager.h"

namespace {

using button_texts::kPutOn;

constexpr char kHint[] = "text_code_ui_gear_tab_d4141a071508";
constexpr char kBag[] = "text_code_ui_gear_tab_945afde04e4e";
constexpr char kNewestLast[] = "text_code_ui_gear_tab_newest_last";
constexpr char kEmpty[] = "text_code_ui_gear_tab_902c8fb577af";
constexpr char kWorn[] = "text_code_ui_gear_tab_8f531656e718";
constexpr char kOwned[] = "text_code_ui_gear_tab_74fba884352c";
constexpr char kPending[] = "text_code_ui_gear_tab_71af3b7e7d09";
constexpr char kNothing[] = "text_code_ui_gear_tab_7e2e5e976b7f";

// All that the prince could wear: what he owns, and what he has found on the way.
class Gear {
 public:
  explicit Gear(const GameView& game)
      : worn_(game.chapter()["prince"]["equipped_instance_ids"]),
        owned_(game.chapter()["inventory"]["equipment_instances"]),
        pending_(game.expedition()["pending_loot"]["equipment_instances"]) {}

  Value all() const {
    Value all = owned_.as_array();
    for (const Value& piece : pending_) all.push(piece);
    return all;
  }
  Value piece(const std::string& instance_id) const {
    for (const Value& piece : all()) {
      if (piece.text("instance_id") == instance_id) return piece;
    }
    return {};
  }
  std::string worn_at(const std::string& slot) const { return worn_.text(slot); }
  bool is_worn(const Value& piece, const std::string& slot) const {
    return worn_at(slot) == piece.text("instance_id");
  }
  const char* state_of(const Value& piece, const std::string& slot) const {
    return is_worn(piece, slot) ? kWorn : pending_.contains(piece) ? kPending : kOwned;
  }

 private:
  const Value worn_;
  const Value owned_;
  const Value pending_;
};

Value definition_of(const GameView& game, const Value& piece) {
  return game.content.get_definition("equipment", piece.text("definition_id"));
}

void show_piece(GameView& game, const std::string& instance_id) {
  const Gear gear(game);
  const Value piece = gear.piece(instance_id);
  if (piece.is_null()) return;
  const std::string slot = definition_of(game, piece).text("equipment_slot");
  EquipmentDetail detail = EquipmentDetail::of(game.content, piece.text("definition_id"), piece);
  detail.state = PlayerText::text(gear.state_of(piece, slot));
  if (gear.is_worn(piece, slot)) {
    EquipmentDetailPanel::open(game.dialogs, detail);
    return;
  }
  detail.compare(game.content, game.chapter(), piece);
  EquipmentDetailPanel::open(game.dialogs, detail, PlayerText::text(kPutOn), [&game, instance_id] {
    game.send(
        {game.in_expedition() ? "ExplorationService.equip_item" : "Chapter1Service.equip_item",
         {instance_id}});
  });
}

void add_slots(GameView& game, UiDragBoard& board) {
  const Value worn = game.chapter()["prince"]["equipment"];
  auto& grid = board.add<Grid>(2, Vec2{14, 14}).grow_width();
  for (const auto& [slot, name] : EquipmentPresentation::SLOTS) {
    const std::string id = worn.text(slot);
    board.add_tile(grid, PlayerText::text(name),
                   id.empty() ? PlayerText::text(kEmpty) : game.name_of("equipment", id), Object{},
                   Object{{"kind", "equipment"}, {"slot", slot}}, 192, id);
  }
}

void add_piece(GameView& game, UiDragBoard& board, Control& grid, const Value& piece) {
  const Value definition = definition_of(game, piece);
  const std::string slot = definition.text("equipment_slot");
  const int64_t enhancement = piece.integer("special_enhancement");
  std::string name = PlayerText::resolve(game.name_of("equipment", definition.text("id")));
  if (enhancement > 0) name += " +" + std::to_string(enhancement);
  board.add_tile(grid, name,
                 EquipmentDetail::kind_of(definition) + "\n" +
                     PlayerText::text(Gear(game).state_of(piece, slot)),
                 Object{{"kind", "equipment"},
                        {"slot", slot},
                        {"id", piece["instance_id"]},
                        {"scrollable", true}},
                 Object{}, 212, definition.text("id"));
}

// The bag, cut into pages, with two lists above it that let only some things through.
void add_bag(GameView& game, UiDragBoard& board) {
  ScreenState& state = game.state;
  board.add(UiDesign::text(kBag, UiDesign::BODY, UiDesign::GOLD));
  auto& filters = board.add<Column>();
  auto& pager = board.add<UiInventoryPager>();
  auto& order = board.add(UiDesign::text(kNewestLast, UiDesign::META, UiDesign::MUTED));
  auto& grid = board.add<Grid>(2, Vec2{14, 14}).grow_width();
  auto& nothing = board.add(UiDesign::text(kNothing, UiDesign::META, UiDesign::MUTED));
  const auto fill = [&game, &board, &pager, &order, &grid, &nothing](bool from_start) {
    Value shown = Value::array();
    for (const Value& piece : Gear(game).all()) {
      if (EquipmentInventoryFilters::matches(definition_of(game, piece),
                                             game.state.equipment_filters)) {
        shown.push(piece);
      }
    }
    pager.set_total(static_cast<int64_t>(shown.size()), from_start);
    game.state.equipment_page = pager.page();
    order.set_visible(pager.visible());
    board.clear_tiles(grid);
    for (const Value& piece : pager.window(shown)) add_piece(game, board, grid, piece);
    nothing.set_visible(shown.empty());
  };
  EquipmentInventoryFilters::attach(
      filters, state.equipment_filters, [fill] { fill(true); }, board);
  pager.page_changed.connect([fill] { fill(false); });
  pager.set_page(state.equipment_page);
  fill(false);
}

}  // namespace

// What the prince wears, and what he could wear instead.
void gear_tab(GameView& game, Dialog& dialog) {
  dialog.add_text(kHint, UiDesign::META, UiDesign::MUTED);
  // The tiles' borders lie a little outside of them.
  auto& board = dialog.body.add<Margins>(Sides{4, 0, 4, 0}).add<UiDragBoard>();
  add_slots(game, board);
  add_bag(game, board);
  board.placed.connect(
      [&game](const Value& piece, const Value&) { show_piece(game, piece.text("id")); });
  board.inspected.connect([&game](const Value& piece, const Value& slot) {
    show_piece(game, piece.empty() ? Gear(game).worn_at(slot.text("slot")) : piece.text("id"));
  });
}
