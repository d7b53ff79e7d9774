#include "engine/control/tooltip.h"

#include <algorithm>

#include "core/loop.h"
#include "engine/control/stage.h"
#include "engine/control/text_control.h"

namespace {

constexpr int kOrder = 1000;
constexpr double kRest = 0.5;
constexpr float kMostWidth = 640;
constexpr int kFontSize = 28;
constexpr Vec2 kBesideMouse{16, 28};

// A text in the look of tooltips.
class Text : public TextControl {
 public:
  Text() : TextControl("", kFontSize) { hide(); }

 protected:
  const Look Theme::*look_in_theme() const override { return &Theme::tooltip; }
};

}  // namespace

Tooltip::Tooltip(Stage& stage) : Layer(kOrder), stage_(stage), text_(&add<Text>()) {
  stage.hovered_changed.connect(this, [this] { wait(); });
  wait();
}

// Waits whether the mouse rests on the control that it came to.
void Tooltip::wait() {
  hide();
  const Control* const control = stage_.hovered();
  if (is_looking_ && control && !control->tooltip().empty()) {
    showing_ = loop().after(kRest, [this] { show(); });
  }
}

// Shows the text beside the mouse, but within the stage.
void Tooltip::show() {
  const Control* const control = stage_.hovered();
  if (!control) return;
  text_->set_wraps(false);
  text_->set_text(control->tooltip());
  const float width = std::min(text_->needed_width(), kMostWidth);
  text_->set_wraps(true);
  const Vec2 size = {width, text_->needed_height(width)};
  text_->set_size(size);
  text_->set_position(
      Vec2::larger({}, Vec2::smaller(stage_.mouse() + kBesideMouse, stage_.size() - size)));
  text_->show();
}

void Tooltip::hide() {
  showing_ = Booking();
  text_->hide();
}

// Whoever does something knows what the control is for, and hasn't pointed at what comes beneath
// the mouse by that.
bool Tooltip::input(const InputEvent& event) {
  const bool looked = is_looking_;
  is_looking_ = event.kind == InputEvent::Kind::kMouseMove;
  if (looked != is_looking_) wait();
  return false;
}
