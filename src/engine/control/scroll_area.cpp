#include "engine/control/scroll_area.h"

#include <algorithm>
#include <cmath>

#include "engine/control/stage.h"

namespace {

constexpr float kWheelStep = 120;
// A content that was let go loses so much of its speed each second (as a power of e).
constexpr float kFriction = 4;
constexpr float kLeastSpeed = 30;
constexpr float kLeastKnob = 48;
constexpr float kBesideBar = 8;  // between the content and the bar

}  // namespace

ScrollArea::ScrollArea() {
  set_clips(true);
  set_hits(Hits::kPass);
  hover_changed.connect([this] { light_knob(false); });
}

// Moves the content.
ScrollArea& ScrollArea::set_offset(float offset) {
  offset_ = std::max(0.0f, offset);
  if (!unsettled()) arrange();
  return *this;
}

ScrollArea& ScrollArea::set_dead_zone(float distance) {
  dead_zone_ = distance;
  return *this;
}

ScrollArea& ScrollArea::set_follows_focus(bool follows) {
  follows_focus_ = follows;
  return *this;
}

// The bar is as wide as the padding of its track.
float ScrollArea::bar_width() const {
  return style(Part::kTrack).padding.sum().x;
}

// What the content leaves free for the bar.
float ScrollArea::bar_room() const {
  return bar_width() + kBesideBar;
}

// It is as wide as its content, and as high as there is room.
float ScrollArea::content_width() const {
  float most = 0;
  each_shown([&](Control& child) { most = std::max(most, child.needed_width()); });
  return most + bar_room();
}

float ScrollArea::content_height(float) const {
  return 0;
}

// Places the content where the offset says. Only a content that is too large makes room for a bar.
void ScrollArea::arrange() {
  const auto measure = [this](Vec2 room) {
    length_ = view();
    each_shown([&](Control& child) { length_ = std::max(length_, height_in(child, room.x)); });
  };
  Vec2 room = size();
  measure(room);
  if (length_ > view()) {
    room.x -= bar_room();
    measure(room);
  }
  offset_ = std::clamp(offset_, 0.0f, most_offset());
  const Rect content = {{0, -offset_}, {room.x, length_}};
  each_shown([&](Control& child) { place(child, content); });
  redraw();
}

// Moves the content by a distance, as far as it goes. Tells whether it moved.
bool ScrollArea::move_by(float distance) {
  const float before = offset_;
  set_offset(std::min(offset_ + distance, most_offset()));
  return offset_ != before;
}

// Where the bar stands.
Rect ScrollArea::bar() const {
  const float width = bar_width();
  return {{size().x - width, 0}, {width, size().y}};
}

// The part of the bar that shows what is seen of the content.
Rect ScrollArea::knob() const {
  Rect knob = bar();
  const float size = std::max(std::min(kLeastKnob, view()), view() * view() / length_);
  knob.position.y = (view() - size) * offset_ / std::max(most_offset(), 1.0f);
  knob.size.y = size;
  return knob;
}

void ScrollArea::draw(Canvas& canvas) {
  if (most_offset() <= 0) return;
  style(Part::kTrack).draw(canvas, bar());
  const Part look = grip_ == Grip::kBar ? Part::kKnobPressed
                    : knob_is_lit_      ? Part::kKnobHover
                                        : Part::kKnob;
  style(look).draw(canvas, knob());
}

// Shows whether the mouse is over the bar.
void ScrollArea::light_knob(bool lit) {
  if (std::exchange(knob_is_lit_, lit) != lit) redraw();
}

bool ScrollArea::on_pointer(const InputEvent& event) {
  switch (event.kind) {
    case InputEvent::Kind::kWheel:
      return move_by(event.movement.y * kWheelStep);
    case InputEvent::Kind::kMouseMove:
      light_knob(!event.from_touch && bar().contains(event.position));
      return drag(event);
    case InputEvent::Kind::kMouseButton:
      if (event.button != MouseButton::kLeft) return false;
      if (event.pressed) {
        grab(event);
      } else {
        grip_ = Grip::kNone;
        redraw();
      }
      return false;
    default:
      return false;
  }
}

// Takes hold of the bar, or waits whether a finger is going to move the content.
void ScrollArea::grab(const InputEvent& event) {
  speed_ = dragged_ = 0;
  pressed_at_ = event.position;
  if (most_offset() <= 0) return;
  if (bar().contains(event.position)) {
    grip_ = Grip::kBar;
    redraw();
  } else if (event.from_touch) {
    grip_ = Grip::kPressed;
  }
}

// Follows the pointer with the bar or the content.
bool ScrollArea::drag(const InputEvent& event) {
  if (grip_ == Grip::kNone) return false;
  if (grip_ == Grip::kBar) {
    const float way = view() - knob().size.y;
    move_by(event.movement.y * most_offset() / std::max(way, 1.0f));
    return true;
  }
  float way = event.movement.y;
  if (grip_ == Grip::kPressed) {
    way = (event.position - pressed_at_).y;
    const Theme& theme = theme_where([](const Theme& one) { return one.scroll_dead_zone > 0; });
    if (std::abs(way) <= (dead_zone_ >= 0 ? dead_zone_ : theme.scroll_dead_zone)) return false;
    grip_ = Grip::kContent;
    stage()->take_over_press(*this);
    scroll_started.emit();
    set_working(true);
  }
  move_by(-way);
  dragged_ -= way;
  return true;
}

// Measures the finger's speed while it drags, and lets the content run on when it let go.
void ScrollArea::frame(double seconds) {
  const auto time = static_cast<float>(seconds);
  if (time <= 0) return;
  if (grip_ == Grip::kContent) {
    speed_ = (speed_ + std::exchange(dragged_, 0.0f) / time) / 2;
    return;
  }
  speed_ *= std::exp(-kFriction * time);
  if (std::abs(speed_) < kLeastSpeed || !move_by(speed_ * time)) {
    speed_ = 0;
    set_working(false);
  }
}

// Nothing goes on when it comes back.
void ScrollArea::left() {
  grip_ = Grip::kNone;
  speed_ = 0;
  set_working(false);
  Control::left();
}

void ScrollArea::reveal(const Rect& rect) {
  if (!follows_focus_) return;
  const float begin = rect.position.y;
  const float end = rect.end().y;
  if (end > view()) move_by(std::min(end - view(), begin));
  if (begin < 0) move_by(begin);
}
