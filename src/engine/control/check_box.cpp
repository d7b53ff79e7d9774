#include "engine/control/check_box.h"

#include <array>

#include "engine/control/stage.h"

CheckBox::CheckBox(std::string text, int font_size) : ChainedText(std::move(text), font_size) {
  set_toggles(true);
  set_text_align(Align::kStart, Align::kCenter);
}

// Leaves room for the box.
Sides CheckBox::padding() const {
  return {box_size() * 1.4f, 4, 4, 4};
}

// Draws the box and its tick beside the text.
void CheckBox::draw(Canvas& canvas) {
  const float side = box_size();
  const Rect box = {{2, (size().y - side) / 2}, {side, side}};
  draw_text(canvas);
  style(disabled() ? Part::kDisabled : Part::kNormal).draw(canvas, box);
  if (on()) {
    const std::array<Vec2, 3> tick = {box.position + Vec2{0.22f, 0.52f} * side,
                                      box.position + Vec2{0.43f, 0.74f} * side,
                                      box.position + Vec2{0.8f, 0.27f} * side};
    canvas.polyline(tick, color(Part::kMark), side / 8);
  }
  if (has_focus() && stage()->shows_focus()) style(Part::kFocus).draw(canvas, box.grown(4));
}
