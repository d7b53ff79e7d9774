#include "engine/control/flow.h"

#include <algorithm>

// Calls a function with each child and its place. Gives the height of all lines.
template <class Function>
float Flow::each_place(float width, Function call) const {
  Vec2 at;
  float line_height = 0;
  each_shown([&](Control& child) {
    const float needed = child.needed_width();
    if (at.x > 0 && at.x + needed > width) {
      at = {0, at.y + line_height + gap_.y};
      line_height = 0;
    }
    const Vec2 size = {needed, child.needed_height(needed)};
    call(child, Rect{at, size});
    line_height = std::max(line_height, size.y);
    at.x += needed + gap_.x;
  });
  return at.y + line_height;
}

// A line holds at least the widest child.
float Flow::content_width() const {
  float most = 0;
  each_shown([&](Control& child) { most = std::max(most, child.needed_width()); });
  return most;
}

float Flow::content_height(float width) const {
  return each_place(width, [](Control&, const Rect&) {});
}

void Flow::arrange() {
  each_place(size().x, [this](Control& child, const Rect& room) { place(child, room); });
}
