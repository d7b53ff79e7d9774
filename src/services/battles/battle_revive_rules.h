#pragma once

#include <string>

#include "core/value.h"

// Fighting a lost battle at a chapter's end again, once in a run.
class BattleReviveRules {
 public:
  // What such a battle pays: half after a revive on that day.
  static int64_t reward_amount(const Value& run, int64_t day, int64_t base);
  static int64_t milestone_xp(const Value& run, int64_t day);

  // Whether the run's battle is one that can be fought again.
  static bool is_defeat(const Value& run);
  // What identifies this defeat.
  static std::string fingerprint(const Value& run);
  static bool available(const Value& cycle, const Value& run);
  // The run with the battle prepared anew: {ok, run, failed_receipt}.
  static Value prepare(const Value& run);

  // The encounter that ends a chapter on its last day; "" for other days.
  static std::string encounter_of(int64_t day);
};
