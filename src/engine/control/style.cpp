/*
 * Paints a control's ground in one of three ways: a picture goes before a line, and a line before
 * a box.
 */
#include "engine/control/style.h"

// Draws the ground over a rectangle.
void Style::draw(Canvas& canvas, const Rect& rect) const {
  if (picture) {
    canvas.nine_patch(*picture, picture_margins, rect, wash);
  } else if (line_width > 0) {
    // A 10 by 40 rectangle gets an upright line, a square a level one.
    const bool upright = rect.size.y > rect.size.x;
    const Vec2 half = (upright ? Vec2{line_width, rect.size.y} : Vec2{rect.size.x, line_width}) / 2;
    canvas.rect(Rect::between(rect.center() - half, rect.center() + half), fill);
  } else {
    canvas.box(rect, *this);
  }
}
