#pragma once

#include <string>

#include "engine/input/input_event.h"
#include "engine/tree/node.h"

// Keeps a quick second tap from pressing what the first one has brought into its place: it was
// meant for what stood there. The same button may be pressed as quickly as one likes, also where
// the screen has built it anew.
class UiSecondTap : public Node {
 public:
  // Notes that something new may stand under the finger from now on.
  void expect_strays();
  bool input(const InputEvent& event) override;

 private:
  Vec2 place_;           // of the last press that counted
  std::string caption_;  // of what was pressed there
  double until_ = -1;
};
