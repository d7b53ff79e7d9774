#pragma once

#include "engine/draw/geometry.h"

// How the game's layout lies in its window. The layout is 1080 wide and 1920 high. In a wide window
// it is wider, so that paintings fill that while pages stay in its middle; for a phone it may get
// higher, so that a long screen shows more.
struct Layout {
  Vec2 size;
  float scale = 1;  // pixels for each unit of the layout
  Vec2 corner;      // where its top left corner lies, in pixels

  static Layout in(Vec2 window, bool may_get_higher) {
    constexpr Vec2 kSize{1080, 1920};
    Layout layout;
    layout.scale = std::max(0.01f, std::min(window.x / kSize.x, window.y / kSize.y));
    layout.size = kSize;
    layout.size.x = std::max(kSize.x, std::floor(window.x / layout.scale));
    if (may_get_higher) layout.size.y = std::max(kSize.y, std::floor(window.y / layout.scale));
    const Vec2 free = window - layout.size * layout.scale;
    layout.corner = {std::floor(free.x / 2), std::floor(free.y / 2)};
    return layout;
  }
  Vec2 from_pixels(Vec2 pixel) const { return (pixel - corner) / scale; }
};
