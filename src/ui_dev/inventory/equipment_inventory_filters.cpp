#include "ui_dev/inventory/equipment_inventory_filters.h"

#include <algorithm>
#include <string_view>
#include <utility>

#include "engine/control/box.h"
#include "engine/control/option_list.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/inventory/ui_drag_board.h"
#include "ui_dev/ui_design.h"

namespace {

using State = EquipmentInventoryFilters::State;

// What can be chosen: how a definition has it, and what the player reads.
struct Option {
  std::string_view value;
  const char* caption;
};
constexpr Option kQualities[] = {{"", "text_code_ui_equipment_filters_qualities"},
                                 {"common", "text_code_equipment_common"},
                                 {"uncommon", "text_code_equipment_uncommon"},
                                 {"rare", "text_code_equipment_rare"}};
constexpr Option kSlots[] = {{"", "text_code_ui_equipment_filters_slots"},
                             {"weapon", "text_code_equipment_slot_weapon"},
                             {"armor", "text_code_equipment_slot_armor"},
                             {"necklace", "text_code_equipment_slot_necklace"},
                             {"ring", "text_code_equipment_slot_ring"}};

struct Filter {
  const char* name;
  std::span<const Option> options;
  int State::*choice;
  const char* field;  // of a definition

  bool lets_through(const Value& definition, const State& state) const {
    const int last = static_cast<int>(options.size()) - 1;
    const auto index = static_cast<size_t>(std::clamp(state.*choice, 0, last));
    const std::string_view wanted = options[index].value;
    return wanted.empty() || definition.text(field) == wanted;
  }
};
constexpr Filter kQuality{"EquipmentQualityFilter", kQualities, &State::quality, "rarity"};
constexpr Filter kSlot{"EquipmentSlotFilter", kSlots, &State::slot, "equipment_slot"};

// The look of the list that drops down.
std::shared_ptr<Theme> list_theme() {
  std::shared_ptr<Theme> theme = UiDesign::make_theme();
  theme->option_list.set_style(Part::kList, Phase8Art::frame(14))
      .set_style(Part::kMark, UiDesign::box(UiDesign::SELECTED, UiDesign::LINE, 1, 10))
      .set_color(Part::kNormal, UiDesign::INK);
  return theme;
}

void add_list(Row& row, const Filter& filter, State& state, const std::function<void()>& changed,
              UiDragBoard* board) {
  auto& list = row.add<OptionList>(28).set_name(filter.name).set_theme(list_theme());
  std::vector<std::string> captions;
  for (const Option& option : filter.options) {
    captions.push_back(PlayerText::resolve(option.caption));
  }
  list.set_options(std::move(captions)).set_choice(state.*filter.choice);
  list.set_min_height(88).grow_width();
  Phase8Art::decorate_button(list);

  const Weak<UiDragBoard> below = board;
  list.opening.connect([below, &list] {
    if (!below) return;
    list.set_note("board_input_before_popup", below->hears(Hearing::kInput));
    below->_cancel();
    below->set_hears(Hearing::kInput, false);
  });
  list.closed.connect([below, &list] {
    if (!below || below->note<bool>("ui_retired")) return;
    below->set_hears(Hearing::kInput, list.note<bool>("board_input_before_popup"));
  });
  list.on_choose([below, &state, changed, choice = filter.choice](int index) {
    state.*choice = index;
    if (below) below->_cancel();
    changed();
  });
}

void add_lists(Control& parent, State& state, const std::function<void()>& changed,
               UiDragBoard* board) {
  auto& row = parent.add<Row>(14).set_name("EquipmentInventoryFilters");
  for (const Filter& filter : {kQuality, kSlot}) add_list(row, filter, state, changed, board);
}

}  // namespace

void EquipmentInventoryFilters::attach(Control& parent, State& state, std::function<void()> changed,
                                       UiDragBoard& board) {
  add_lists(parent, state, changed, &board);
}

void EquipmentInventoryFilters::attach(Control& parent, State& state,
                                       const std::function<void()>& changed) {
  add_lists(parent, state, changed, nullptr);
}

bool EquipmentInventoryFilters::matches(const Value& definition, const State& state) {
  return kQuality.lets_through(definition, state) && kSlot.lets_through(definition, state);
}
