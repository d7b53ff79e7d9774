/*
 * Lists the equipment that can be sold, lets the player mark several pieces or pick a single one,
 * and asks before it passes ids to the callbacks in Sale. The pieces are collected once, in the
 * constructor; filter() narrows candidates_ to filtered_, the pager cuts out a page, and
 * show_page() makes its cards. selection_ holds ids, not cards, so marks outlast a turn of the
 * page. Each change to it ends in show_selection(), which brings the summary, the confirm button
 * and the cards in line.
 */
#include "ui_dev/inventory/equipment_batch_panel.h"

#include <algorithm>
#include <utility>

#include "core/text_format.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/economy/equipment_selling.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/art/feature_icon_art.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/inventory/equipment_detail_panel.h"
#include "ui_dev/ui_confirm_panel.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr char kSelectAll[] = "text_code_ui_equipment_batch_panel_137fb1c9ccee";
constexpr char kSelectNone[] = "text_code_ui_equipment_batch_panel_a3c974892464";
constexpr char kNothing[] = "text_code_ui_equipment_batch_panel_a73c3f1fc5cd";
constexpr char kSellSelected[] = "text_code_ui_equipment_batch_panel_77e9d4005630";
constexpr char kSummary[] = "text_code_ui_equipment_batch_panel_087f452820d2";
constexpr char kDetail[] = "text_code_ui_equipment_batch_panel_979a332955c8";
constexpr char kSelect[] = "text_code_ui_equipment_batch_panel_c11330b85234";
constexpr char kSelected[] = "text_code_ui_equipment_batch_panel_a737fd72b016";
constexpr char kSingle[] = "text_code_ui_equipment_batch_panel_5e40a028c45c";
constexpr char kByItself[] = "text_code_ui_equipment_batch_panel_by_itself";
constexpr char kPrice[] = "text_code_ui_equipment_batch_panel_1982b65a0926";
constexpr char kMore[] = "text_code_ui_equipment_batch_panel_88040f11034f";
constexpr char kTotal[] = "text_code_ui_equipment_batch_panel_40e2200fd7e8";
constexpr char kConfirmTitle[] = "text_code_ui_equipment_batch_panel_adfea8c31d64";
constexpr char kSell[] = "text_code_ui_equipment_batch_panel_75c59b86251b";
constexpr char kSellOne[] = "text_code_ui_equipment_batch_panel_afea343ba67b";
constexpr char kGain[] = "text_code_ui_equipment_batch_panel_82ff6eafc257";

// So many pieces are named in the confirmation; the rest are only counted there.
constexpr size_t kListed = 10;

int64_t price_of(const Value& instance) {
  return EquipmentSelling::sell_price(instance);
}

// What is neither worn nor still to be carried home, cheapest first.
Value things_to_sell(const Value& chapter) {
  Value things = Value::array();
  for (const Value& instance : chapter["inventory"]["equipment_instances"]) {
    const bool is_worn = EquipmentBatchPolicy::is_equipped(chapter, instance.text("instance_id"));
    if (!instance.flag("pending") && !is_worn) things.push(instance);
  }
  // The id settles equal prices, so the order does not depend on that of the inventory. Pieces b
  // and a at 5 gold and c at 8 come out as a, b, c.
  things.sort([](const Value& left, const Value& right) {
    return std::pair(price_of(left), left.text("instance_id")) <
           std::pair(price_of(right), right.text("instance_id"));
  });
  return things;
}

// Takes the rarity from the definition. A value that is not named here is shown muted, like a
// common piece.
Color tint_of(const std::string& quality) {
  return quality == "rare"       ? UiDesign::GOLD
         : quality == "uncommon" ? UiDesign::GREEN
                                 : UiDesign::MUTED;
}

}  // namespace

EquipmentBatchPanel& EquipmentBatchPanel::attach(Control& parent, Control& footer, Control& dialogs,
                                                 const ContentDB& content, const Value& chapter,
                                                 Sale sale) {
  return parent.add<EquipmentBatchPanel>(footer, dialogs, content, chapter, std::move(sale));
}

EquipmentBatchPanel::EquipmentBatchPanel(Control& footer, Control& dialogs,
                                         const ContentDB& content, const Value& chapter, Sale sale)
    : Column(18),
      content_(content),
      dialogs_(dialogs),
      chapter_(chapter),
      sale_(std::move(sale)),
      candidates_(things_to_sell(chapter)) {
  set_name("EquipmentSaleInventory");
  EquipmentInventoryFilters::attach(*this, filters_, [this] { filter(); });
  auto& choices = add<Row>(14);
  add_button(choices, kSelectAll).on_press([this] { select_all(); });
  add_button(choices, kSelectNone).on_press([this] {
    selection_.clear();
    show_selection();
  });
  pager_ = &add<UiInventoryPager>();
  pager_->page_changed.connect([this] { show_page(); });
  grid_ = &add<Grid>(2, Vec2{16, 16});
  nothing_ = &add(UiDesign::text(kNothing, 30, UiDesign::MUTED));

  // The summary and the confirm button sit in the footer, outside this panel, which keeps pointers
  // to both. The footer must therefore not be emptied while the panel is in use.
  auto& bottom = footer.add<Column>(8).grow_width();
  summary_ = &bottom.add(UiDesign::text("", 28, UiDesign::GOLD));
  summary_->set_name("EquipmentSaleSummary");
  confirm_ = &add_button(bottom, kSellSelected).on_press([this] { confirm_batch(); });
  Phase8Art::decorate_button(*confirm_, true).set_name("ConfirmEquipmentSale");
  // Has to come last: it goes through the pager, the grid, the empty notice, the summary and the
  // confirm button, whose pointers are all set above.
  filter();
}

Button& EquipmentBatchPanel::add_button(Control& parent, const std::string& caption) {
  auto& button = parent.add<Button>(PlayerText::resolve(caption), 28);
  button.set_wraps(true).set_min_height(88).grow_width();
  return Phase8Art::decorate_button(button);
}

// Begins anew with what the lists let through.
void EquipmentBatchPanel::filter() {
  // A mark on a piece that the lists no longer let through would stay out of sight and still be
  // sold, so all marks are dropped.
  selection_.clear();
  filtered_ = Value::array();
  for (const Value& instance : candidates_) {
    const Value definition = content_.get_definition("equipment", instance.text("definition_id"));
    if (EquipmentInventoryFilters::matches(definition, filters_)) filtered_.push(instance);
  }
  // The pager needs the new total before show_page() asks it for its window.
  pager_->set_total(static_cast<int64_t>(filtered_.size()), true);
  nothing_->set_visible(filtered_.empty());
  show_page();
}

// The cards hold pointers to controls in the grid, so both are cleared together; otherwise
// show_selection() would follow pointers to controls that are gone. It runs after the new cards
// are made, since a fresh toggle does not yet know whether its piece is marked.
void EquipmentBatchPanel::show_page() {
  grid_->clear();
  cards_.clear();
  for (const Value& instance : pager_->window(filtered_)) add_card(instance);
  show_selection();
}

void EquipmentBatchPanel::add_card(const Value& instance) {
  const std::string id = instance.text("instance_id");
  const std::string definition_id = instance.text("definition_id");
  const EquipmentDetail detail = EquipmentDetail::of(content_, definition_id, instance);
  const std::string quality = content_.get_definition("equipment", definition_id).text("rarity");

  auto& paper = grid_->add<Panel>(Phase8Art::frame(18)).set_name("Sale_" + id).grow_width();
  auto& column = paper.add<Column>(14);
  auto& heading = column.add<Row>(12);
  heading.add(FeatureIconArt::view(definition_id, {80, 96}));
  heading.add(UiDesign::text(detail.name, 30))
      .grow_width()
      .set_text_align(Align::kStart, Align::kCenter);
  column.add(UiDesign::text(detail.kind, 25, tint_of(quality)));
  column.add(UiDesign::text(filled_text(kPrice, {price_of(instance)}), 28, UiDesign::GOLD));

  // The policy decides between two kinds of card. A piece that may go with others gets a toggle
  // and an entry in cards_; one that may not gets a button for its own sale and no entry, so
  // show_selection() never touches its frame.
  const bool goes_by_the_heap = EquipmentBatchPolicy::allowed(content_, chapter_, instance);
  if (!goes_by_the_heap) column.add(UiDesign::text(kByItself, 25, UiDesign::MUTED));
  auto& controls = column.add<Row>(10);
  add_button(controls, kDetail).on_press([this, instance] { show_detail(instance); });
  if (goes_by_the_heap) {
    auto& toggle = add_button(controls, kSelect);
    toggle.set_toggles(true).on_toggle([this, id](bool on) { select(id, on); });
    cards_.push_back({id, &paper, &toggle});
  } else {
    // Without a callback for single sales the button stays visible but disabled, which keeps
    // confirm_single() from passing on an empty one.
    add_button(controls, kSingle)
        .on_press([this, instance] { confirm_single(instance); })
        .set_disabled(!sale_.single);
  }
}

void EquipmentBatchPanel::show_detail(const Value& instance) {
  EquipmentDetail detail = EquipmentDetail::of(content_, instance.text("definition_id"), instance);
  // The price takes the place of the state that EquipmentDetail::of() filled in.
  detail.state = filled_text(kPrice, {price_of(instance)});
  EquipmentDetailPanel::open(dialogs_, detail).set_level(30, true);
}

bool EquipmentBatchPanel::is_selected(const std::string& id) const {
  return std::ranges::count(selection_, id) > 0;
}

// Erasing first keeps each id in the list once at most, however often it is marked: with a and b
// marked, marking a again gives b, a. The summary relies on this, as it takes the size of the list
// for the number of pieces.
void EquipmentBatchPanel::select(const std::string& id, bool selected) {
  std::erase(selection_, id);
  if (selected) selection_.push_back(id);
  show_selection();
}

// Also takes what is on the other pages.
void EquipmentBatchPanel::select_all() {
  for (const Value& instance : filtered_) {
    const std::string id = instance.text("instance_id");
    // Marked pieces are passed over to keep the ids unique. Those that must be sold by themselves
    // are passed over because they have no toggle with which to take the mark back.
    if (is_selected(id) || !EquipmentBatchPolicy::allowed(content_, chapter_, instance)) continue;
    selection_.push_back(id);
  }
  show_selection();
}

void EquipmentBatchPanel::show_selection() {
  int64_t gold = 0;
  // The selection holds ids only, so the prices come from candidates_, which contains each piece
  // that can be marked, on whatever page it is. With prices of 5, 8 and 12 and the first and last
  // marked, the summary gets 2 pieces and 17 gold.
  for (const Value& instance : candidates_) {
    if (is_selected(instance.text("instance_id"))) gold += price_of(instance);
  }
  summary_->set_text(filled_text(kSummary, {selection_.size(), gold}));
  confirm_->set_disabled(selection_.empty());
  // Only the cards of the current page exist. Setting all of them from the selection also covers
  // changes that did not come from a toggle, such as marking all or none.
  for (const Card& card : cards_) {
    const bool selected = is_selected(card.id);
    card.toggle->set_on(selected);
    card.toggle->set_text(PlayerText::resolve(selected ? kSelected : kSelect));
    card.paper->set_style(Part::kNormal,
                          Phase8Art::frame(18, selected ? UiDesign::SELECTED : kWhite, true));
  }
}

void EquipmentBatchPanel::confirm_batch() {
  if (selection_.empty()) return;
  Value lines = Value::array();
  int64_t total = 0;
  // Going through candidates_ and not selection_ lists the pieces from the cheapest up, whatever
  // order they were marked in.
  for (const Value& instance : candidates_) {
    if (!is_selected(instance.text("instance_id"))) continue;
    const int64_t price = price_of(instance);
    total += price;
    // The price is added before this test, so the total also covers the pieces that are not named.
    // For 12 marked pieces there are ten lines, one for the 2 others and one with the total for
    // all 12.
    if (lines.size() == kListed) continue;
    const std::string id = instance.text("definition_id");
    lines.push(TextFormat::fill("%s — %d", {EquipmentDetail::of(content_, id).name, price}));
  }
  // The sizes are unsigned, so the subtraction is only made where it cannot drop below zero.
  if (selection_.size() > kListed) lines.push(filled_text(kMore, {selection_.size() - kListed}));
  lines.push(filled_text(kTotal, {selection_.size(), total}));
  Value ids = Value::array();
  for (const std::string& id : selection_) ids.push(id);
  // The action gets its own copies of the callback and the ids. What is sold is what the dialog
  // listed, even if the marks change while it is open, and the action does not need the panel to
  // exist any more.
  UiConfirmPanel::open(dialogs_, kConfirmTitle, TextFormat::joined(lines, "\n"), kSell,
                       [sell = sale_.batch, ids] { sell(ids); });
}

// Here too the action holds copies. Two ids are in play: the callback gets that of the instance,
// which is the piece to be sold, while the dialog gets that of the definition.
void EquipmentBatchPanel::confirm_single(const Value& instance) {
  const std::string id = instance.text("definition_id");
  const std::string name = EquipmentDetail::of(content_, id, instance).name;
  UiConfirmPanel::open(
      dialogs_, filled_text(kSellOne, {name}), filled_text(kGain, {price_of(instance)}), kSell,
      [sell = sale_.single, sold = instance.text("instance_id")] { sell(sold); },
      UiConfirmPanel::CANCEL, id);
}
