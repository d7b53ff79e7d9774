#pragma once

#include <memory>
#include <utility>

#include "engine/draw/canvas.h"

// The ground of a control and the room that it leaves around the content. It is a flat box, a line,
// or a picture whose corners keep their size. Plain data: change single fields freely.
//
//   Style tag = UiDesign::box(fill, tint, 0, 8);
//   tag.border_width.left = 3;
struct Style : BoxLook {
  Sides padding;
  float line_width = 0;              // above 0 it is a line in the fill colour through the middle
  std::shared_ptr<Picture> picture;  // drawn in place of the box
  Sides picture_margins;
  Color wash = kWhite;  // the picture's tint

  static Style flat(const Color& fill, float padding = 0) {
    Style style;
    style.fill = fill;
    style.padding = Sides::all(padding);
    return style;
  }
  static Style line(const Color& color, float width) {
    Style style = flat(color);
    style.line_width = width;
    return style;
  }
  static Style nine_patch(std::shared_ptr<Picture> picture, const Sides& margins, float padding) {
    Style style;
    style.picture = std::move(picture);
    style.picture_margins = margins;
    style.padding = Sides::all(padding);
    return style;
  }

  void draw(Canvas& canvas, const Rect& rect) const;
};
