#pragma once

#include "engine/control/chained.h"
#include "ui_dev/ui_motion.h"

// The small switch that shows whether something is on. It only shows: the button around it is
// pressed.
class UiToggleMark : public Chained<UiToggleMark> {
 public:
  explicit UiToggleMark(bool on) : share_(on ? 1.0f : 0.0f) {}

  // Slides over, unless the player wants nothing to move.
  void set_value(bool on, bool animate = true);
  // From 0, off, to 1.
  float share() const { return share_; }
  void set_share(float share);

 protected:
  void draw(Canvas& canvas) override;

 private:
  float share_;
  Animation slide_;
};
