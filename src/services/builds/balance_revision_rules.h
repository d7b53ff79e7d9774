#pragma once

#include "core/value.h"

// What the balance file says about economy and time.
class BalanceRevisionRules {
 public:
  // The settings, or an empty object while they cannot be read.
  static Value config();
};
