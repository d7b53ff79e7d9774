/*
 * Paints a shared picture by pairing a part of it with a rectangle in the control. The setters
 * only store their value and ask for a redraw, since draw() works out both rectangles afresh each
 * time. Tiles and nine-patches return before that step.
 */
#include "engine/control/picture_view.h"

#include <algorithm>

PictureView::PictureView(std::shared_ptr<Picture> picture, Vec2 min_size, Fit fit)
    : picture_(std::move(picture)), fit_(fit) {
  set_min_size(min_size);
}

// Shows another picture, or none.
PictureView& PictureView::show(std::shared_ptr<Picture> picture) {
  picture_ = std::move(picture);
  redraw();
  return *this;
}

PictureView& PictureView::set_seen_part(float share) {
  seen_part_ = share;
  redraw();
  return *this;
}

PictureView& PictureView::set_kept(const Sides& kept) {
  kept_ = kept;
  redraw();
  return *this;
}

PictureView& PictureView::set_mirrored(bool mirrored) {
  mirrored_ = mirrored;
  redraw();
  return *this;
}

// Draws the part of the picture that shows into the part of the control that it fills.
void PictureView::draw(Canvas& canvas) {
  if (!picture_ || Rect{{}, size()}.empty()) return;
  const Vec2 whole = picture_->size();
  if (fit_ == Fit::kTile) {
    canvas.tiles(*picture_, {{}, size()});
    return;
  }
  if (fit_ == Fit::kStretch && kept_ != Sides()) {
    canvas.nine_patch(*picture_, kept_, {{}, size()});
    return;
  }
  Rect part = {{}, whole};
  Rect rect = {{}, size()};
  const Vec2 ratio = size() / whole;
  if (fit_ == Fit::kInside) {
    rect.size = whole * std::min(ratio.x, ratio.y);
    rect.position = (size() - rect.size) / 2;
  } else if (fit_ == Fit::kCover) {
    // The larger ratio makes the picture reach both edges. A 100 by 100 picture in a 200 by 100
    // control has ratios 2 and 1, so the part is 100 by 50, at y 25 with the default seen part.
    part.size = size() / std::max(ratio.x, ratio.y);
    part.position = (whole - part.size) * Vec2{0.5f, seen_part_};
  }
  if (mirrored_) {
    part.position.x += part.size.x;
    part.size.x = -part.size.x;
  }
  canvas.picture(*picture_, part, rect, kWhite);
}
