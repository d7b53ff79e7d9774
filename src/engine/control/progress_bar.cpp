/*
 * Draws the track first, then the filled part over it.
 */
#include "engine/control/progress_bar.h"

#include <algorithm>

ProgressBar& ProgressBar::set_value(double value) {
  if (value == value_) return *this;
  value_ = value;
  redraw();
  return *this;
}

void ProgressBar::draw(Canvas& canvas) {
  style(Part::kTrack).draw(canvas, {{}, size()});
  // 30 of 120 fills a quarter; without a positive most, nothing is filled.
  const double share = most_ > 0 ? std::clamp(value_ / most_, 0.0, 1.0) : 0;
  if (share > 0) {
    style(Part::kFilled).draw(canvas, {{}, size() * Vec2{static_cast<float>(share), 1}});
  }
}
