// How controls ask for room and get their places.
#include <algorithm>
#include <cmath>

#include "engine/control/control.h"
#include "engine/control/stage.h"

// The least width, whatever the height.
float Control::needed_width() const {
  if (width_cache_ < 0) width_cache_ = std::max(min_size_.x, content_width());
  return width_cache_;
}

// The least height at a width.
float Control::needed_height(float width) const {
  width = std::max(width, needed_width());
  for (const Height& known : height_cache_) {
    if (known.width == width) return known.height;
  }
  const float height = std::max(min_size_.y, content_height(width));
  std::swap(height_cache_[0], height_cache_[1]);
  height_cache_[0] = {width, height};
  return height;
}

// The least height at the width that it has.
float Control::needed_height() const {
  return needed_height(size().x);
}

// Asks for more room than the content needs.
void Control::set_min_size(Vec2 size) {
  if (size == min_size_) return;
  min_size_ = size;
  relayout();
}

// Has it take a share of the width that is left over in a row, and the whole width in a column.
void Control::grow_width(float share) {
  shares_.x = share;
  relayout();
}

// The same for the height.
void Control::grow_height(float share) {
  shares_.y = share;
  relayout();
}

// Tells where it stands in the room that a container gives it.
void Control::set_align(Align x, Align y) {
  align_x_ = x;
  align_y_ = y;
  relayout();
}

// Ties its sides to those of a plain parent.
void Control::pin(const Sides& shares, const Sides& offsets) {
  pin_shares_ = shares;
  pin_offsets_ = offsets;
  relayout();
}

// Moves it within a plain parent.
void Control::set_position(Vec2 position) {
  const Vec2 way = position - rect_.position;
  if (way == Vec2()) return;
  rect_.position = position;
  pin_offsets_ = {pin_offsets_.left + way.x, pin_offsets_.top + way.y, pin_offsets_.right + way.x,
                  pin_offsets_.bottom + way.y};
  changed_on_stage();
}

// Gives it a size within a plain parent.
void Control::set_size(Vec2 size) {
  pin(pin_shares_,
      {pin_offsets_.left, pin_offsets_.top, pin_offsets_.left + size.x, pin_offsets_.top + size.y});
}

void Control::pin_in_place() {
  const Vec2 end = rect_.end();
  pin({}, {rect_.position.x, rect_.position.y, end.x, end.y});
}

// Forgets all measures that depend on this control, and has the places settled at the frame's end.
// Where they are forgotten already, so they are further up.
void Control::relayout() {
  for (Control* control = this; control; control = control->parent_control()) {
    const bool known = control->unsettled_ && control->width_cache_ < 0 &&
                       control->height_cache_[0].width < 0 && control != this;
    if (known) break;
    control->unsettled_ = true;
    control->width_cache_ = -1;
    control->height_cache_ = {};
  }
  if (in_tree()) stage()->relayout();
}

// Gives a child its place in the room that is meant for it, on whole units so that it stays sharp.
void Control::place(Control& child, const Rect& room) const {
  const auto along = [](Align align, float start, float space, float needed) -> Vec2 {
    const float size = align == Align::kFill ? std::max(space, needed) : std::min(space, needed);
    const float share = align == Align::kCenter ? 0.5f : align == Align::kEnd ? 1 : 0;
    return {std::round(start + (space - size) * share), size};
  };
  const Vec2 x = along(child.align_x_, room.position.x, room.size.x, child.needed_width());
  const Vec2 y = along(child.align_y_, room.position.y, room.size.y, child.needed_height(x.y));
  child.settle({{x.x, y.x}, {x.y, y.y}});
}

// Only a child that fills the width gets all of it.
float Control::height_in(const Control& child, float width) {
  const float needed = child.needed_width();
  return child.needed_height(child.align_x_ == Align::kFill ? width : std::min(width, needed));
}

// Leaves the children where they are pinned.
void Control::arrange() {
  each_shown([this](Control& child) { child.settle_pinned(size()); });
}

// Takes its place, and gives the children theirs if need be.
void Control::settle(const Rect& rect) {
  const bool is_resized = rect.size != rect_.size;
  if (rect != rect_) changed_on_stage();
  rect_ = rect;
  if (is_resized) redraw();
  if (is_resized || unsettled_) {
    unsettled_ = false;
    arrange();
  }
  if (is_resized && resized.connected() && in_tree()) stage()->tell_resized(*this);
}

// Takes the place to which it is pinned.
void Control::settle_pinned(Vec2 parent_size) {
  const Vec2 begin = parent_size * pin_shares_.before() + pin_offsets_.before();
  const Vec2 end = parent_size * pin_shares_.after() + pin_offsets_.after();
  const float width = std::max(end.x - begin.x, needed_width());
  settle({begin, {width, std::max(end.y - begin.y, needed_height(width))}});
}
