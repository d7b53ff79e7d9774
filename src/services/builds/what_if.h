#pragma once

#include <cstdint>

#include "core/value.h"

// The chapter as it would be if the prince had one thing more, for whoever asks before he takes it.
struct WhatIf {
  // He owns a relic, or has learned an upgrade up to that level.
  static Value has(Value chapter, const Value& definition, int64_t level = 1);
  // He wears a piece of equipment, wherever it lies now. Without an instance it is as it was made.
  static Value wears(Value chapter, const Value& definition, Value piece = Object{});
};
