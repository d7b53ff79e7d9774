#pragma once

#include <cstdint>

#include "core/value.h"
#include "sim/battle/stats.h"

// What equipment, artifacts and upgrades make of the prince.
class RuntimeBuildResolver {
 public:
  // Every stat of a resolved prince.
  static constexpr auto& CANONICAL_STATS = battles::Stats::kCanonical;

  // A combat modifier as a source of that level gives it: what its definition lists by level
  // becomes the one value for this level.
  static Value _runtime_modifier(const Value& modifier, int64_t level);
};
