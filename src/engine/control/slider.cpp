#include "engine/control/slider.h"

#include <algorithm>
#include <cmath>

#include "engine/control/stage.h"

namespace {

constexpr Vec2 kPlainKnob{20, 36};

}  // namespace

Slider::Slider(double least, double most, double step)
    : least_(least), most_(most), step_(step), value_(least) {
  set_hits(Hits::kStop);
  set_focusable(true);
  hover_changed.connect([this] { redraw(); });
}

// Moves the knob to the nearest step.
Slider& Slider::set_value(double value) {
  const double steps = step_ > 0 ? std::round((value - least_) / step_) * step_ : value - least_;
  value = std::clamp(least_ + steps, least_, std::max(least_, most_));
  if (value == value_) return *this;
  value_ = value;
  redraw();
  return *this;
}

// Moves the knob for the player.
void Slider::choose(double value) {
  const double before = value_;
  set_value(value);
  if (value_ != before) changed.emit(value_);
}

// Brings the knob to a place on the track.
void Slider::move_to(float x) {
  const float way = size().x - knob_size().x;
  const float share = (x - knob_size().x / 2) / std::max(way, 1.0f);
  choose(least_ + (most_ - least_) * std::clamp(share, 0.0f, 1.0f));
}

// The knob comes to where the mouse is pressed, and follows it. A finger may be on its way through
// a list, so it counts once it moves sideways or lifts.
bool Slider::on_pointer(const InputEvent& event) {
  constexpr float kSideways = 12;
  const float x = event.position.x;
  if (event.kind == InputEvent::Kind::kMouseButton && event.button == MouseButton::kLeft) {
    const bool was_held = std::exchange(held_, event.pressed);
    if (event.pressed) {
      waits_ = event.from_touch;
      pressed_at_ = x;
    }
    redraw();
    if (event.pressed ? !waits_ : was_held && !event.cancelled) move_to(x);
    return false;
  }
  if (!held_ || (waits_ && std::abs(x - pressed_at_) <= kSideways)) return false;
  waits_ = false;
  move_to(x);
  return true;
}

// The arrows move the knob by a step.
bool Slider::on_key(const InputEvent& event) {
  if (event.kind != InputEvent::Kind::kKey || !event.pressed) return false;
  if (event.key != Key::kLeft && event.key != Key::kRight) return false;
  choose(value_ + (event.key == Key::kLeft ? -step_ : step_));
  return true;
}

// The knob is its picture, or a small box.
Vec2 Slider::knob_size() const {
  const std::shared_ptr<Picture> knob = picture(Part::kKnob);
  return knob ? knob->size() : kPlainKnob;
}

float Slider::share() const {
  return most_ > least_ ? static_cast<float>((value_ - least_) / (most_ - least_)) : 0;
}

float Slider::content_height(float) const {
  return std::max(knob_size().y, style(Part::kTrack).padding.sum().y);
}

// The track is as thick as its padding; its filled part ends under the knob.
void Slider::draw(Canvas& canvas) {
  const Vec2 knob = knob_size();
  const float way = (size().x - knob.x) * share();
  const float thickness = style(Part::kTrack).padding.sum().y;
  Rect track = {{0, (size().y - thickness) / 2}, {size().x, thickness}};
  style(Part::kTrack).draw(canvas, track);
  track.size.x = way + knob.x / 2;
  style(Part::kFilled).draw(canvas, track);
  const Rect place = {{way, (size().y - knob.y) / 2}, knob};
  if (const std::shared_ptr<Picture> picture = this->picture(Part::kKnob)) {
    canvas.picture(*picture, place);
  } else {
    const bool hovered = stage()->hovered() == this;
    style(held_     ? Part::kKnobPressed
          : hovered ? Part::kKnobHover
                    : Part::kKnob)
        .draw(canvas, place);
  }
  if (has_focus() && stage()->shows_focus()) style(Part::kFocus).draw(canvas, {{}, size()});
}
