/*
 * Stacks the lines, buttons and fields of the laboratory's pages, one call adding the next child
 * of the column. Captions of buttons and checks and the options of a choice are resolved as player
 * texts here, while lines and number labels go to UiDesign::text as they came. Callbacks are
 * handed on to the control, which calls them when the developer uses it.
 */
#include "ui_dev/battle_lab/lab_page.h"

#include <algorithm>
#include <utility>

#include "engine/control/check_box.h"
#include "engine/control/number_field.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/art/phase8_item_art.h"

namespace {

constexpr int kFontSize = UiDesign::META;
constexpr float kFieldHeight = 84;
constexpr Vec2 kArt{128, 150};

}  // namespace

Label& LabPage::add_text(const std::string& text, const Color& tint) {
  return add(UiDesign::text(text, kFontSize, tint));
}

Button& LabPage::add_button(const std::string& caption, std::function<void()> call, bool enabled) {
  return add_button(*this, caption, std::move(call), enabled);
}

// Static and given its parent, so that a view which is no LabPage can put the same button into a
// row of its own, as the playback does.
Button& LabPage::add_button(Control& parent, const std::string& caption, std::function<void()> call,
                            bool enabled) {
  auto& button = parent.add<Button>(PlayerText::resolve(caption), kFontSize);
  button.set_wraps(true).set_min_height(kFieldHeight).grow_width().set_disabled(!enabled);
  return Phase8Art::decorate_button(button).on_press(std::move(call));
}

Button& LabPage::add_content(const std::string& id, const std::string& caption,
                             std::function<void()> call) {
  auto& row = add<Row>(16);
  // Things are asked for before fighters, so an id known to both gets the picture of the thing.
  // With neither, the button has the row to itself.
  if (Phase8ItemArt::has_item(id)) {
    row.add(Phase8ItemArt::view(id, kArt));
  } else if (Phase8Art::battle_unit(id)) {
    row.add(Phase8Art::unit_view(id, kArt));
  }
  return add_button(row, caption, std::move(call));
}

void LabPage::add_number(const std::string& label, int64_t least, int64_t most, int64_t value,
                         std::function<void(int64_t value)> change) {
  auto& row = add<Row>(16);
  row.add(UiDesign::text(label, kFontSize)).grow_width().set_align(Align::kFill, Align::kCenter);
  // The value is set before the handler is attached, so filling in the field can't count as a
  // change by the developer.
  row.add<NumberField>(least, most, kFontSize)
      .set_value(value)
      .set_name(label)
      .set_min_size({440, kFieldHeight})
      .on_change(std::move(change));
}

OptionList& LabPage::add_choice(const std::string& label, const std::vector<std::string>& options,
                                int chosen, std::function<void(int index)> choose) {
  if (!label.empty()) add_text(label, UiDesign::MUTED);
  std::vector<std::string> shown;
  for (const std::string& option : options) shown.push_back(PlayerText::resolve(option));
  // Keeps the upper bound at 0 for an empty list, as std::clamp needs bounds in order. With four
  // options last is 3, and a stale choice of 7 is shown as 3 without calling choose.
  const int last = std::max(0, static_cast<int>(options.size()) - 1);
  auto& list = add<OptionList>(kFontSize);
  list.set_options(std::move(shown))
      .set_choice(std::clamp(chosen, 0, last))
      .set_min_height(kFieldHeight)
      .on_choose(std::move(choose));
  return list;
}

void LabPage::add_check(const std::string& caption, bool on, std::function<void(bool on)> change) {
  auto& box = add<CheckBox>(PlayerText::resolve(caption), kFontSize);
  box.set_min_height(kFieldHeight).set_on(on).on_toggle(std::move(change));
}
