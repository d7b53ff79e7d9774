#pragma once

#include <string>

#include "engine/control/layer.h"

class Panel;

// The night between two days: the prince sleeps, the new day says its name, and it grows light. A
// press ends the night, and reaches the page beneath only once that can be seen.
class UiNightfall : public Layer {
 public:
  UiNightfall(std::string day, std::string outlook);

 protected:
  void ready() override;
  bool input(const InputEvent& event) override;

 private:
  const std::string day_;
  const std::string outlook_;
  Weak<Panel> night_;
};
