#pragma once

#include "core/value.h"

// The receipts of the player's actions: each tells what an action changed, and waits until the
// player has seen it.
class InteractionFeedback {
 public:
  // The slot for receipts, as a run begins with it.
  static Value empty();
  // The receipt that waits to be seen; empty when there is none.
  static Value pending(const Value& chapter);
};
