#pragma once

#include "engine/control/chained.h"
#include "engine/control/padded.h"

// Puts its children into its middle, none larger than it needs to be.
class Centered : public Chained<Centered, Padded> {
 protected:
  Sides padding() const override { return {}; }
  void arrange() override;
};
