#pragma once

#include "core/value.h"

// What a screen shows of the last formal run of the balance suite. The file comes with the game, so
// it has only what is shown, by the names that the screen reads.
struct FormalSummary {
  static constexpr const char* PATH = "balance/phase3_formal_summary.json";

  static Value of(const Value& report);
};
