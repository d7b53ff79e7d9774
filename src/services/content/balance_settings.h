#pragma once

#include "core/value.h"

// The numbers that the rules of prices, time and growth work with, from the balance file.
struct BalanceSettings {
  // An empty object while they cannot be read.
  static Value read();
};
