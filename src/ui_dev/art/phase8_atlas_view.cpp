/*
 * Uses the polygon twice: scaled and centred as the outline on the canvas, and unchanged as the
 * places to read in the sheet.
 */
#include "ui_dev/art/phase8_atlas_view.h"

#include <algorithm>

// Fits the region into the middle of the control.
void Phase8AtlasView::draw(Canvas& canvas) {
  // An empty region would make the division below one by zero.
  if (!source_ || region_.empty()) return;
  const Vec2 ratio = size() / region_.size;
  const float scale = std::min(ratio.x, ratio.y);
  const Vec2 origin = (size() - region_.size * scale) / 2;
  std::vector<Vec2> points;
  for (const Vec2 point : polygon_) points.push_back(origin + (point - region_.position) * scale);
  canvas.polygon(points, *source_, polygon_);
}
