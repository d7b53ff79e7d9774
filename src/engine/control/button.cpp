#include "engine/control/button.h"

#include "engine/control/stage.h"

Button::Button(std::string text, int font_size) : ChainedText(std::move(text), font_size) {
  set_text_align(Align::kCenter, Align::kCenter);
  set_hits(Hits::kStop);
  set_focusable(true);
  hover_changed.connect([this] { update_state(); });
  visibility_changed.connect([this] { update_state(); });
}

// Lets it be pressed or not. It can keep the focus, so that the focus doesn't jump.
Button& Button::set_disabled(bool disabled) {
  disabled_ = disabled;
  update_state();
  return *this;
}

Button& Button::set_toggles(bool toggles) {
  toggles_ = toggles;
  return *this;
}

// Sets the state of a button that stays pressed.
Button& Button::set_on(bool on) {
  on_ = on;
  update_state();
  return *this;
}

// Presses it, if it can be pressed.
void Button::press() {
  if (disabled_) return;
  if (toggles_) {
    set_on(!on_);
    toggled.emit(on_);
  }
  pressed.emit();
}

// Follows the pointer from its press to its release; only one over the button counts.
bool Button::on_pointer(const InputEvent& event) {
  const bool is_button =
      event.kind == InputEvent::Kind::kMouseButton && event.button == MouseButton::kLeft;
  const bool was_held = held_;
  over_ = Rect{{}, size()}.contains(event.position);
  if (is_button) held_ = event.pressed && !disabled_;
  update_state();
  if (held_ != was_held) held_changed.emit(held_);
  if (was_held && !held_ && over_ && !event.cancelled) press();
  return false;
}

// The keys that accept press it.
bool Button::on_key(const InputEvent& event) {
  if (!event.accepts()) return false;
  if (!event.repeated) press();
  return true;
}

// How it looks just now.
Part Button::state() const {
  if (disabled_) return Part::kDisabled;
  if (on_ || (held_ && over_)) return Part::kPressed;
  return in_tree() && stage()->hovered() == this && !held_ ? Part::kHover : Part::kNormal;
}

// Draws it anew if its state changed.
void Button::update_state() {
  if (!visible_in_tree()) held_ = false;
  const Part now = state();
  if (now == drawn_state_) return;
  drawn_state_ = now;
  redraw();
  state_changed.emit();
}

void Button::draw(Canvas& canvas) {
  TextControl::draw(canvas);
  if (has_focus() && stage()->shows_focus()) style(Part::kFocus).draw(canvas, {{}, size()});
}
