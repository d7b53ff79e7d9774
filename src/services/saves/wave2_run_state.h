#pragma once

#include "core/value.h"

// The notices that a run shows once.
struct Wave2RunState {
  // Marks those as unseen that the run does not know yet.
  static void initialize(Value& run);
};
