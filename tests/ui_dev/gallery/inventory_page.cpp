/*
 * Shows two boards of draggable tiles, a formation of nine cells and a pack with slots to fill.
 * The page keeps the state itself, in formation_, worn_ and filters_, and the tiles are only a
 * picture of it. A drop changes the state and then a show_ method clears its tiles and builds them
 * anew. The payload and cell objects given to a tile come back in the board's signals, so their
 * keys must match what the handlers read.
 */
#include <tuple>
#include <utility>

#include "core/json.h"
#include "engine/control/grid.h"
#include "engine/control/panel.h"
#include "engine/control/stage.h"
#include "services/content_checks/content_loader.h"
#include "ui_dev/gallery/paper_page.h"
#include "ui_dev/inventory/equipment_detail_panel.h"
#include "ui_dev/inventory/equipment_inventory_filters.h"
#include "ui_dev/inventory/ui_draft.h"
#include "ui_dev/inventory/ui_drag_board.h"
#include "ui_dev/inventory/ui_inventory_pager.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr std::pair<const char*, const char*> kSlots[] = {
    {"weapon", "武器"}, {"armor", "护甲"}, {"necklace", "项链"}, {"ring", "戒指"}};

// A tactics table, and a pack of things to wear.
class InventoryPage : public Column {
 public:
  InventoryPage() : Column(UiDesign::GAP) {
    set_theme(UiDesign::make_theme());
    std::ignore = ContentLoader::load_from_root(content_);
    add(UiDesign::section_heading("战术桌"));
    auto& table = add<UiDragBoard>();
    // Three columns fit the nine tiles that show_formation adds row by row. The pointer has to be
    // set before that method runs for the first time.
    cells_ = &table.add<Grid>(3, Vec2{12, 12});
    // The unit's id comes from the dragged tile's payload, the row and column from the cell it was
    // dropped on. move_unit returns the formation that takes the place of the old one.
    table.placed.connect([this, &table](const Value& unit, const Value& cell) {
      formation_ =
          UiDraft::move_unit(formation_, unit.text("id"), cell.text("row"), cell.text("column"));
      show_formation(table);
    });
    show_formation(table);

    add(UiDesign::section_heading("行囊"));
    auto& pack = add<UiDragBoard>();
    slots_ = &pack.add<Row>(12);
    // The callback uses things_ and pager_, which are set only after this call, so it may run only
    // once they are. A changed filter resets the pager, while turning a page, below, does not.
    EquipmentInventoryFilters::attach(
        pack, filters_, [this, &pack] { show_things(pack, true); }, pack);
    things_ = &pack.add<Grid>(3, Vec2{12, 12});
    pager_ = &pack.add<UiInventoryPager>();
    pager_->page_changed.connect([this, &pack] { show_things(pack, false); });
    pack.placed.connect([this, &pack](const Value& thing, const Value& slot) {
      // worn_ maps a slot to one equipment id, so a second ring takes the place of the first. The
      // pack is not rebuilt, because show_things does not look at what is worn.
      worn_.set(slot.text("slot"), thing["id"]);
      show_slots(pack);
    });
    pack.inspected.connect([this, &pack](const Value& thing, const Value&) {
      // The tiles of the slots carry an empty payload, so inspecting one of them opens nothing.
      if (!thing.empty()) show_detail(pack, thing);
    });
    show_slots(pack);
    show_things(pack, true);
  }

 private:
  std::string text_of(const std::string& id) const {
    return content_.get_text(content_.get_definition("equipment", id).text("text_id"));
  }

  void show_detail(UiDragBoard& board, const Value& thing) {
    const std::string id = thing.text("id");
    // Only the id comes from the tile. The enhancement of 2, the state and the changes are fixed
    // samples and do not follow worn_.
    EquipmentDetail detail = EquipmentDetail::of(
        content_, id, Object{{"definition_id", id}, {"special_enhancement", 2}});
    detail.state = "在行囊里";
    detail.changes = {"攻击: 12 → 15", "暴击率: 5.0% → 7.5%"};
    // The callback holds its own thing, as the parameter is gone by the time somebody presses the
    // button. It puts the thing into the slot named in its payload, with no drop needed.
    EquipmentDetailPanel::open(*stage()->scene()->as_control(), detail, "装备",
                               [this, &board, thing] {
                                 worn_.set(thing.text("slot"), thing["id"]);
                                 show_slots(board);
                               });
  }

  void show_formation(UiDragBoard& board) {
    board.clear_tiles(*cells_);
    for (const char* const row : {"back", "middle", "front"}) {
      for (const char* const column : {"left", "center", "right"}) {
        const Value cell = Object{{"kind", "formation"}, {"row", row}, {"column", column}};
        std::string unit;
        // The formation is keyed by unit and not by place, so each cell searches all units for its
        // own. For front and center this finds unit_ch1_prince at the start; a cell that finds
        // nobody gets an empty payload and stays a place to drop on.
        for (const auto& [id, place] : formation_.members()) {
          if (place.text("row") == row && place.text("column") == column) unit = id;
        }
        const Value payload = unit.empty() ? Value() : Object{{"kind", "formation"}, {"id", unit}};
        board.add_tile(*cells_, unit.empty() ? "空位" : names_.text(unit), "", payload, cell, 150);
      }
    }
  }

  void show_slots(UiDragBoard& board) {
    board.clear_tiles(*slots_);
    for (const auto& [id, name] : kSlots) {
      board.add_tile(*slots_, name, worn_.text(id).empty() ? "空" : "", {},
                     Object{{"kind", "equipment"}, {"slot", id}}, 192, worn_.text(id));
    }
  }

  void show_things(UiDragBoard& board, bool reset) {
    Value shown = Value::array();
    for (const Value& thing : content_.get_definitions("equipment")) {
      if (EquipmentInventoryFilters::matches(thing, filters_)) shown.push(thing);
    }
    // The pager gets the number of things that passed the filters before window cuts the current
    // page out of the same list.
    pager_->set_total(static_cast<int64_t>(shown.size()), reset);
    board.clear_tiles(*things_);
    for (const Value& thing : pager_->window(shown)) {
      const std::string id = thing.text("id");
      const Value payload = Object{{"kind", "equipment"},
                                   {"slot", thing["equipment_slot"]},
                                   {"id", id},
                                   {"scrollable", true}};
      board.add_tile(*things_, text_of(id), "", payload, {}, 212, id);
    }
  }

  ContentDB content_;
  Value names_ = Object{{"unit_ch1_prince", "莱昂"},
                        {"unit_ch1_partner_hearn", "赫恩"},
                        {"unit_ch1_partner_ailin", "艾琳"}};
  Value formation_ = Json::parse(R"({
      "unit_ch1_prince": {"row": "front", "column": "center"},
      "unit_ch1_partner_hearn": {"row": "back", "column": "left"},
      "unit_ch1_partner_ailin": {"row": "middle", "column": "right"}})")
                         .value;
  Value worn_ = Object{};
  EquipmentInventoryFilters::State filters_;
  // These point to controls that the page itself owns through its children. The constructor sets
  // each one before the first show_ call that uses it.
  Control* cells_;
  Control* slots_;
  Control* things_;
  UiInventoryPager* pager_;
};

}  // namespace

std::unique_ptr<Control> inventory_page() {
  return std::make_unique<InventoryPage>();
}
