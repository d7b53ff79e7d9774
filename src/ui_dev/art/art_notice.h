#pragma once

#include "engine/control/button.h"
#include "engine/control/label.h"
#include "engine/control/layer.h"
#include "engine/tree/signal.h"

// A slip in the corner, above everything, that tells that pictures are still on their way or that
// some didn't come.
class ArtNotice : public Layer {
 public:
  ArtNotice();

  Signal<> retried;

  void tell(bool failed);
  void hide() { slip_->hide(); }

 private:
  Control* slip_;
  Label* message_;
  Button* retry_;
};
