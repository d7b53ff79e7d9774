#pragma once

#include "engine/control/chained.h"

// Fine lines that turn around the hourglass and rise past it while time runs back.
class RewindingLight : public Chained<RewindingLight> {
 public:
  // Shows it as it is so many seconds after the sand began to fall.
  void show_at(double elapsed);

 protected:
  void draw(Canvas& canvas) override;

 private:
  void draw_arcs(Canvas& canvas, float opacity) const;
  void draw_streaks(Canvas& canvas, float opacity) const;

  float elapsed_ = 0;
};
