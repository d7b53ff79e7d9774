#include "ui_dev/vignette.h"

#include <algorithm>
#include <utility>

#include "engine/control/picture_view.h"

Vignette::Vignette(std::function<std::shared_ptr<Picture>()> drawing)
    : drawing_(std::move(drawing)) {
  grow_height();
  set_hits(Hits::kIgnore);
  resized.connect([this] { fill(); });
}

// Makes the picture as large as the room allows.
void Vignette::fill() {
  constexpr float kLeastHeight = 270;
  constexpr Vec2 kMost{860, 410};
  const bool fits = size().y >= kLeastHeight;
  if (fits && drawing_) {
    picture_ = &add<PictureView>(std::exchange(drawing_, nullptr)()).set_blend(Blend::kMultiply);
    set_opacity(0.72f);
  }
  if (!picture_) return;
  const Vec2 half = Vec2{std::min(size().x, kMost.x), std::min(size().y, kMost.y)} / 2;
  picture_->pin({0.5f, 0.5f, 0.5f, 0.5f}, {-half.x, -half.y, half.x, half.y});
  picture_->set_visible(fits);
}
