#pragma once

#include <memory>

#include "core/booking.h"
#include "engine/control/chained.h"
#include "engine/draw/picture.h"

// The fire beside which the prince sits on the title. It flickers as a drawn one does, a few times
// in a second: each time the whole window is drawn anew.
class Campfire : public Chained<Campfire> {
 public:
  Campfire();

 protected:
  void draw(Canvas& canvas) override;

 private:
  void flicker();

  std::shared_ptr<Picture> flames_;
  int shown_ = 0;
  Booking next_;
};
