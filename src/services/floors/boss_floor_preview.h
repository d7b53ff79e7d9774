#pragma once

#include "core/value.h"

// The boss floor of a dungeon, made while the prince is still two floors above and kept as it is
// until he arrives.
struct BossFloorPreview {
  // Whether this is the time to make it.
  static bool eligible(const Value& exploration);
  // The floor, or an empty object.
  static Value graph(const Value& exploration);
  // Appends what is wrong with it.
  static void validate(const Value& exploration, Value& errors);
};
