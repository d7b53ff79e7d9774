#pragma once

#include <memory>

#include "core/booking.h"
#include "engine/control/chained.h"
#include "engine/draw/picture.h"

// The moon of the nights, which is half of an hourglass: it holds sand for as many days as are left
// until the sand sings, and a thin stream runs out of it beside the fire.
class SandMoon : public Chained<SandMoon> {
 public:
  explicit SandMoon(float days_left);

  float days_left() const { return days_left_; }
  void set_days_left(float days);

  // Lets the sand fall, until there is some for one day less.
  void run(double seconds);

 protected:
  void draw(Canvas& canvas) override;

 private:
  void draw_sand(Canvas& canvas) const;
  void draw_stream(Canvas& canvas) const;

  float days_left_;
  float fallen_ = 0;  // how many times a grain has come down since it runs
  std::shared_ptr<Picture> sand_;
  Booking waiting_;  // for the picture
};
