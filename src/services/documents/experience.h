#pragma once

#include "core/value.h"

// What the prince has learned by doing, and when that makes him a level better.
struct Experience {
  // What it takes to leave a level.
  static int64_t xp_required(int64_t level);
  // Whether he has enough for the next level, which has not been given to him yet.
  static bool is_level_due(const Value& chapter);
  // What he has gained between two moments: {xp, level} before, and after.
  static int64_t gained(const Value& before, const Value& after);
};
