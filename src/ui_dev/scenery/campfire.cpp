/*
 * Plays a strip of four flames in a circle, one step each 0.24 seconds.
 */
#include "ui_dev/scenery/campfire.h"

#include "core/loop.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/ui_motion.h"

namespace {

constexpr int kFlames = 4;  // side by side in the picture
constexpr Vec2 kSize{120, 160};
constexpr Vec2 kPlace{500, 1654};  // on the logs of the painting
constexpr double kPause = 0.24;

}  // namespace

Campfire::Campfire() {
  set_position(kPlace).set_size(kSize);
  next_ = loop().every(kPause, [this] { flicker(); });
}

void Campfire::flicker() {
  // With reduced motion the flame stands still at the one shown last, and an unseen fire costs no
  // redraw.
  if (UiMotion::reduced_motion || !visible_in_tree()) return;
  shown_ = (shown_ + 1) % kFlames;
  redraw();
}

void Campfire::draw(Canvas& canvas) {
  if (!flames_) flames_ = Phase8Art::texture("menu-fire.png");
  if (!flames_) return;
  // Flame 2, for instance, is cut from x = 240 to 360.
  canvas.picture(*flames_, {{kSize.x * static_cast<float>(shown_), 0}, kSize}, {{}, kSize}, kWhite);
}
