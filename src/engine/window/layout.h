#pragma once

#include "engine/draw/geometry.h"

// How the game's layout lies in its window. The layout is 1080 wide and 1920 high. In a wide window
// it is wider, so that paintings fill that while pages stay in its middle; for a phone it may get
// higher, so that a long screen shows more. In a low window, as on a phone held sideways, it is
// lower, so that letters stay readable, and pages scroll.
struct Layout {
  static constexpr Vec2 SIZE{1080, 1920};  // and only in a low window less

  Vec2 size;
  float scale = 1;  // pixels for each unit of the layout
  Vec2 corner;      // where its top left corner lies, in pixels

  // A point is as large on every screen, however many pixels it has.
  static Layout in(Vec2 window, bool may_get_higher, float pixels_per_point = 1) {
    constexpr float kReadable = 0.375f;  // points for each unit
    Layout layout;
    layout.scale = std::max(0.01f, std::min(window.x / SIZE.x, window.y / SIZE.y));
    layout.size = SIZE;
    const float readable = std::min(window.x / SIZE.x, kReadable * pixels_per_point);
    if (window.x > window.y && layout.scale < readable) {
      layout.scale = readable;
      layout.size.y = std::floor(window.y / readable);
    }
    layout.size.x = std::max(SIZE.x, std::floor(window.x / layout.scale));
    if (may_get_higher) {
      layout.size.y = std::max(layout.size.y, std::floor(window.y / layout.scale));
    }
    const Vec2 free = window - layout.size * layout.scale;
    layout.corner = {std::floor(free.x / 2), std::floor(free.y / 2)};
    return layout;
  }
  Vec2 from_pixels(Vec2 pixel) const { return (pixel - corner) / scale; }
};
