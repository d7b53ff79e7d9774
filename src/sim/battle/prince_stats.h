#pragma once

#include <cstdint>

#include "sim/rules/bounded_integer.h"

// What the prince's attributes are worth to him. Growth of the profile is a hundredth more for each
// level.
struct PrinceStats {
  // What each point of might adds to his blows, in basis points.
  static constexpr int64_t kDamageOfMight = 12500;

  // Before what he wears and has learned.
  static constexpr int64_t health(int64_t constitution, int64_t growth = 0) {
    return 60 + BoundedInteger::share(constitution, 6 * (100 + growth), 100);
  }
  // Beside that of his weapon.
  static constexpr int64_t damage(int64_t might, int64_t growth = 0) {
    return BoundedInteger::share(might, kDamageOfMight * (100 + growth),
                                 100 * BoundedInteger::kWhole);
  }
  // Against statuses, in basis points.
  static constexpr int64_t resistance(int64_t constitution) {
    if (constitution <= -40) return 0;
    return BoundedInteger::share(BoundedInteger::kWhole, constitution, 40 + constitution);
  }
};
