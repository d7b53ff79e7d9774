#pragma once

#include "engine/control/layer.h"

class Panel;

// A sheet of paper that lies over a new scene and is taken away, so that nobody sees the scene
// being built, or presses something on it too early.
class UiPageTurn : public Layer {
 public:
  UiPageTurn() : Layer(80) {}

  void hide();

 protected:
  void ready() override;
  void frame(double seconds) override;

 private:
  Weak<Panel> sheet_;
  double _elapsed = 0;
};
