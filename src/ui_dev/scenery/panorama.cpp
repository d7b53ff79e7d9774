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

// Brings the landscape to the window's height, or further if that isn't enough for its width. Its
// ground is always seen.
void Panorama::fit() {
  constexpr float kSliver = 1.03f;  // isn't worth two more pictures
  float unit = std::max(size().y / MIDDLE.y, size().x / (MIDDLE.x + 2 * kSide));
  const float over_all = size().x / MIDDLE.x;
  if (over_all > unit && over_all < unit * kSliver) unit = over_all;
  land.set_scale({unit, unit});
  land.set_position((size() - MIDDLE * unit) * Vec2{0.5f, 1});
  redraw();
}

void Panorama::draw(Canvas& canvas) {
  const float unit = land.scale().y;
  const Rect seen = Rect{{}, size()}.grown(-1);  // an edge isn't, however it was rounded
  for (Part& part : parts_) {
    const Rect rect{land.position() + Vec2{part.left, 0} * unit, Vec2{part.width, MIDDLE.y} * unit};
    if (!rect.touches(seen)) continue;
    if (!part.picture) part.picture = Phase8Art::texture(part.file);
    if (part.picture) canvas.picture(*part.picture, rect);
  }
}
