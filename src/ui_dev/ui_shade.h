#pragma once

#include "engine/control/panel.h"

// Darkens the screen beneath a dialog.
class UiShade : public Chained<UiShade, Panel> {
 public:
  explicit UiShade(const Color& color = {0.09f, 0.08f, 0.06f, 0.48f})
      : Chained(Style::flat(color)) {
    cover();
  }
};
