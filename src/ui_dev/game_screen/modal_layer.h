#pragma once

#include "engine/control/area.h"

// A layer over the page. While it takes the pointer it also keeps the keys from what it covers.
class ModalLayer : public Area {
 public:
  ModalLayer() { set_focusable(true); }
  bool wants_focus() const override { return false; }
  bool keeps_focus() const override { return hits() == Hits::kStop; }
};
