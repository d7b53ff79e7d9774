#pragma once

#include <cstdint>
#include <string>

#include "core/booking.h"
#include "engine/control/layer.h"
#include "engine/draw/geometry.h"

class Panel;

// The night between two days: the prince sleeps while the sand of a day runs out of the moon, the
// new day says its name, and it grows light. Whoever moves the mouse has it grow light at once. A
// press ends the night, and reaches the page beneath as soon as that can be seen.
class UiNightfall : public Layer {
 public:
  // Has the pictures fetched that it needs in a window, for whoever sees that it is coming.
  static void prepare(Vec2 window);

  UiNightfall(std::string day, std::string outlook, int64_t days_left);

 protected:
  void ready() override;
  bool input(const InputEvent& event) override;

 private:
  void grow_light(double after, double seconds);

  const std::string day_;
  const std::string outlook_;
  const int64_t days_left_;  // in the morning, until the sand sings
  Weak<Panel> night_;
  Animation dawn_;
  Booking restless_;  // pending while the hand still moves from the last press
  bool is_awake_ = false;
};
