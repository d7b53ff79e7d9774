/*
 * Puts off making its picture until the layout has given it enough height. Each resize runs
 * fill(), which fetches the scene once, then hides the picture or fits it anew.
 */
#include "ui_dev/vignette.h"

#include <algorithm>

#include "engine/control/panel.h"
#include "ui_dev/art/phase8_art.h"

Vignette::Vignette(std::function<Scene()> scene) : scene_(std::move(scene)) {
  grow_height();
  set_hits(Hits::kIgnore);
  resized.connect([this] { fill(); });
}

// Makes the picture as large as the room allows.
void Vignette::fill() {
  constexpr float kLeastHeight = 270;
  constexpr Vec2 kMost{860, 410};
  constexpr Vec2 kAround{0, 40};
  const bool fits = size().y >= kLeastHeight;
  // The callback is emptied before it is called, so a scene without a picture isn't asked for
  // again either.
  if (fits && scene_) hang(std::exchange(scene_, nullptr)());
  if (!shown_) return;
  shown_->set_visible(fits);
  if (!fits) return;
  const Vec2 ratio = Vec2::smaller(size() - kAround, kMost) / whole_;
  // The smaller ratio keeps the shape: 1000 by 400 in a room of 600 by 340 gets min(0.6, 0.75) and
  // becomes 600 by 240.
  const Vec2 half = whole_ * std::min(ratio.x, ratio.y) / 2;
  shown_->pin({0.5f, 0.5f, 0.5f, 0.5f}, {-half.x, -half.y, half.x, half.y});
}

void Vignette::hang(const Scene& scene) {
  constexpr float kFrame = 10;
  constexpr float kFaded = 0.72f;
  if (!scene.picture) return;
  whole_ = scene.picture->size();
  if (scene.is_painting) {
    auto& frame = add<Panel>(Phase8Art::frame(kFrame));
    frame.add<PictureView>(scene.picture, Vec2{}, Fit::kCover);
    shown_ = &frame;
  } else {
    auto& drawing = add(Phase8Art::texture_view(scene.picture, {}, true));
    shown_ = &drawing.set_opacity(kFaded);
  }
}
