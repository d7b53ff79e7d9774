#include "engine/control/option_list.h"

#include <algorithm>
#include <array>

#include "engine/control/box.h"
#include "engine/control/layer.h"
#include "engine/control/panel.h"
#include "engine/control/scroll_area.h"
#include "engine/control/stage.h"

namespace {

// Over every scene and its dialogs, but under the page turn.
constexpr int kListOrder = 70;
constexpr float kDistance = 4;  // between the list and its button

// Covers the stage while the list is open, so that a press beside the list closes it.
class Shield : public Control {
 public:
  explicit Shield(OptionList& owner) : owner_(&owner) {
    cover();
    set_hits(Hits::kStop);
    set_focusable(true);  // by a press on the edge of the list
  }

  bool wants_focus() const override { return false; }
  bool keeps_focus() const override { return true; }

  bool on_pointer(const InputEvent& event) override {
    if (event.kind == InputEvent::Kind::kMouseButton && event.pressed && owner_) owner_->close();
    return true;
  }
  bool on_key(const InputEvent& event) override {
    if (event.cancels() && owner_) owner_->close();
    return event.cancels();
  }

 private:
  Weak<OptionList> owner_;
};

}  // namespace

OptionList::OptionList(int font_size) : ChainedText("", font_size) {
  set_text_align(Align::kStart, Align::kCenter);
  pressed.connect([this] { open(); });
}

OptionList& OptionList::set_options(std::vector<std::string> options) {
  options_ = std::move(options);
  return set_choice(choice_);
}

// Shows another option, the nearest one that there is.
OptionList& OptionList::set_choice(int index) {
  choice_ = std::clamp(index, 0, std::max(0, static_cast<int>(options_.size()) - 1));
  return set_text(options_.empty() ? "" : options_[static_cast<size_t>(choice_)]);
}

// Drops the list down, or up where there is more room.
void OptionList::open() {
  if (list_ || disabled() || options_.empty() || !in_tree()) return;
  opening.emit();
  Layer& layer = stage()->add<Layer>(kListOrder);
  list_ = &layer;
  Shield& shield = layer.add<Shield>(*this);
  Panel& panel = shield.add<Panel>(style(Part::kList)).set_hits(Hits::kStop);
  auto& rows = panel.add<ScrollArea>().set_follows_focus(true).add<Column>();
  Button* current = nullptr;
  for (int index = 0; index < static_cast<int>(options_.size()); ++index) {
    Button& row = rows.add<Button>(options_[static_cast<size_t>(index)], this->font_size());
    row.set_text_align(Align::kStart, Align::kCenter).set_hits(Hits::kPass);
    row.set_min_height(size().y);  // as easy to hit as the list itself
    Style plain = style(Part::kMark);
    for (const Part part : {Part::kHover, Part::kPressed}) row.set_style(part, plain);
    row.set_color(Part::kNormal, color(Part::kNormal));
    Style marked = plain;  // drawn over the words
    marked.fill = kClear;
    row.set_style(Part::kFocus, marked);
    plain.fill = plain.border = plain.shadow = kClear;
    row.set_style(Part::kNormal, plain);
    row.on_press([this, index] { choose(index); }).set_on(index == choice_);
    if (index == choice_) current = &row;
  }
  const Rect button = stage_rect();
  const float above = button.position.y - kDistance;
  const float below = stage()->size().y - button.end().y - kDistance;
  const float width = std::max(button.size.x, panel.needed_width());
  const float wanted = rows.needed_height(width) + style(Part::kList).padding.sum().y;
  const bool upwards = below < wanted && above > below;
  const float height = std::min(wanted, upwards ? above : below);
  panel.set_min_size({width, height});
  panel.set_position({std::min(button.position.x, stage()->size().x - width),
                      upwards ? above - height : button.end().y + kDistance});
  if (current) current->take_focus();
}

// Takes the list away and gives the focus back.
void OptionList::close() {
  if (!list_) return;
  list_->free();
  list_ = nullptr;
  take_focus();
  closed.emit();
}

// Chooses an option for the player.
void OptionList::choose(int index) {
  set_choice(index);
  close();
  chosen.emit(index);
}

// The list goes with its button.
void OptionList::left() {
  if (list_) list_->free();
  list_ = nullptr;
  Button::left();
}

// Leaves room for the arrow.
Sides OptionList::padding() const {
  Sides padding = Button::padding();
  padding.right += static_cast<float>(font_size());
  return padding;
}

void OptionList::draw(Canvas& canvas) {
  Button::draw(canvas);
  const float side = static_cast<float>(font_size()) / 2;
  const Vec2 corner = {size().x - padding().right, (size().y - side / 2) / 2};
  const std::array<Vec2, 3> arrow = {corner + Vec2{side / 2, 0}, corner + Vec2{side, side / 2},
                                     corner + Vec2{side * 1.5f, 0}};
  canvas.polyline(arrow, color(state()), side / 6);
}
