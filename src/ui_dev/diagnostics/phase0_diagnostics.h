#pragma once

#include "engine/control/area.h"
#include "engine/control/box.h"

// Tells what this build is and whether it can keep something. Each time it opens, the stored count
// of starts grows by one.
class Phase0Diagnostics : public Chained<Phase0Diagnostics> {
 public:
  Phase0Diagnostics() { cover(); }

 protected:
  void ready() override;
};
