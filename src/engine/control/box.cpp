#include "engine/control/box.h"

#include <algorithm>

// Changes the distance between the children.
void Box::set_gap(float gap) {
  gap_ = gap;
  relayout();
}

// Tells where the children stand when none of them grows.
void Box::set_content_align(Align align) {
  content_align_ = align;
  relayout();
}

// All distances between the children together.
float Box::gaps() const {
  int count = 0;
  each_shown([&](Control&) { ++count; });
  return gap_ * static_cast<float>(std::max(0, count - 1));
}

float Box::content_width() const {
  float sum = 0;
  float most = 0;
  each_shown([&](Control& child) {
    sum += child.needed_width();
    most = std::max(most, child.needed_width());
  });
  return upright_ ? most : sum + gaps();
}

float Box::content_height(float width) const {
  float sum = 0;
  float most = 0;
  const std::vector<Length> widths = upright_ ? std::vector<Length>() : this->widths(width);
  auto next = widths.begin();
  each_shown([&](Control& child) {
    const float height = height_in(child, upright_ ? width : (next++)->needed);
    sum += height;
    most = std::max(most, height);
  });
  return upright_ ? sum + gaps() : most;
}

// What each child of a row gets of the width.
std::vector<Length> Box::widths(float width) const {
  std::vector<Length> widths;
  each_shown([&](Control& child) {
    widths.push_back({child.needed_width(), child.width_share()});
  });
  share_out(widths, width - gaps());
  return widths;
}

// Places the children one after the other.
void Box::arrange() {
  std::vector<Length> parts;
  if (upright_) {
    each_shown([&](Control& child) {
      parts.push_back({height_in(child, size().x), child.height_share()});
    });
    share_out(parts, size().y - gaps());
  } else {
    parts = widths(size().x);
  }
  float spare = (upright_ ? size().y : size().x) - gaps();
  for (const Length& part : parts) spare -= part.needed;
  float at = content_align_ == Align::kCenter ? spare / 2
             : content_align_ == Align::kEnd  ? spare
                                              : 0;
  auto next = parts.begin();
  each_shown([&](Control& child) {
    const float part = (next++)->needed;
    place(child, upright_ ? Rect{{0, at}, {size().x, part}} : Rect{{at, 0}, {part, size().y}});
    at += part + gap_;
  });
}
