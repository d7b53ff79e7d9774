#pragma once

#include "engine/control/control.h"

// Lays its children over one another, each over all of the room within the padding. It is as large
// as the largest of them needs.
class Padded : public Control {
 protected:
  virtual Sides padding() const = 0;

  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;
};
