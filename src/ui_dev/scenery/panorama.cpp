/*
 * Scales and places a landscape so that it covers the window. fit() stores the result in `land`,
 * and draw() reads it back, so pictures and moving things stay together.
 */
#include "ui_dev/scenery/panorama.h"

#include <algorithm>

#include "ui_dev/art/phase8_art.h"

namespace {

constexpr float kSide = 1167;

}  // namespace

Panorama::Panorama(const std::string& middle, const std::string& sides)
    : land(add<Area>()),
      parts_{{{sides + "-left", -kSide, kSide, nullptr},
              {sides + "-right", MIDDLE.x, kSide, nullptr},
              {middle, 0, MIDDLE.x, nullptr}}} {
  set_hits(Hits::kIgnore);
  resized.connect([this] { fit(); });
}

bool Panorama::is_wide(Vec2 window) {
  constexpr float kSliver = 1.03f;  // isn't worth two more pictures
  return window.x / MIDDLE.x > window.y / MIDDLE.y * kSliver;
}

// Covers the window with all that is shown in it. The ground is always seen.
void Panorama::fit() {
  // A window of 1080x2400 isn't wide: the unit is max(1.25, 1) = 1.25, the middle becomes 1350
  // across, and 135 is cut off on each side.
  const float width = MIDDLE.x + (is_wide(size()) ? 2 * kSide : 0);
  const float unit = std::max(size().y / MIDDLE.y, size().x / width);
  land.set_scale({unit, unit});
  land.set_position((size() - MIDDLE * unit) * Vec2{0.5f, 1});
  redraw();
}

void Panorama::fetch(Vec2 window) {
  for (Part& part : parts_) {
    // A left of 0 marks the middle part, which is needed in either shape.
    if (!part.picture && (part.left == 0 || is_wide(window))) {
      part.picture = Phase8Art::texture(part.file);
    }
  }
}

void Panorama::draw(Canvas& canvas) {
  fetch(size());
  const float unit = land.scale().y;
  for (const Part& part : parts_) {
    // Side pictures stay loaded after a wide window has become narrow, so having one isn't reason
    // enough to draw it.
    if (part.left != 0 && !is_wide(size())) continue;
    const Rect rect{land.position() + Vec2{part.left, 0} * unit, Vec2{part.width, MIDDLE.y} * unit};
    if (part.picture) canvas.picture(*part.picture, rect);
  }
}
