#include "ui_dev/vignette.h"

#include <utility>

#include "engine/control/centered.h"
#include "engine/control/picture_view.h"

Vignette::Vignette(std::function<std::shared_ptr<Picture>()> drawing)
    : drawing_(std::move(drawing)) {
  grow_height();
  set_hits(Hits::kIgnore);
  resized.connect([this] { draw_if_high_enough(); });
}

void Vignette::draw_if_high_enough() {
  constexpr Vec2 kSize{560, 330};
  const bool fits = size().y >= kSize.y;
  if (fits && drawing_) {
    const auto drawing = std::exchange(drawing_, nullptr);
    add<Centered>().cover().add<PictureView>(drawing(), kSize).set_blend(Blend::kMultiply);
    set_opacity(0.5f);
  }
  for (const auto& child : children()) static_cast<Control&>(*child).set_visible(fits);
}
