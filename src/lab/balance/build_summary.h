#pragma once

#include <cstdint>

#include "core/value.h"

// What the samples of one build say together. Rates and shares are basis points, averages are
// hundredths.
struct BuildSummary {
  static Value _summarize_build(const Value& build, const Value& samples);

  // Which shares of the damage lie outside what the build asks for: {ok, failures}.
  static Value _damage_share_gate(const Value& build, const Value& shares);
  // Between which two rates the true one lies with a certainty of 95%.
  static Value _wilson_interval_bp(int64_t wins, int64_t samples);

  // Whether this is [minimum, maximum].
  static bool is_bp_range(const Value& range);
  // Nothing yet in each of the categories of damage.
  static Value no_damage();
};
