#pragma once

#include "core/booking.h"
#include "engine/control/layer.h"

class Stage;
class TextControl;

// Shows the text of the control on which the mouse rests for a moment, over everything else. The
// stage adds it when the first control comes under the mouse.
class Tooltip : public Layer {
 public:
  explicit Tooltip(Stage& stage);

  bool input(const InputEvent& event) override;

 private:
  void wait();
  void show();
  void hide();

  Stage& stage_;
  TextControl* text_;
  bool is_looking_ = true;  // the mouse has moved since something was done
  Booking showing_;
};
