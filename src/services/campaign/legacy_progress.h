#pragma once

#include <string>

#include "core/value.h"

// The ledger of what a run has earned, for which the profile is paid when it ends. What was spent
// or lost since stays earned.
struct LegacyProgress {
  // What each artifact of the run is worth.
  static constexpr int64_t PER_ARTIFACT = 8;

  // Opens the ledger, unless there is one. `historical`: the run was already under way.
  static void initialize(Value& run, bool historical = false);
  // How often each id occurs.
  static Value counts(const Value& ids);
  // Gives or takes gold so that the ledger learns of it.
  static void add_gold(Value& chapter, int64_t amount);
  // Takes up everything gained since the last time.
  static void observe(Value& run);
  // Whether an event of the history counts toward the pay.
  static bool completed_event(const Value& event);
  // What the profile is paid: {version, rows, total, historical_income_unknown}, a row being
  // {label, count, reward}.
  static Value reward(const Value& run);
  // A list of what is wrong with the ledger.
  static Value validate(const Value& run);
};
