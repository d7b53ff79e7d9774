#pragma once

#include <string>
#include <utility>

#include "core/value.h"

// Fighting a lost battle at a chapter's end again, once in a run.
struct BattleReviveRules {
  // The battles that end the chapters, by their days.
  static constexpr std::pair<int64_t, const char*> ENCOUNTERS[] = {
      {7, "encounter_ch1_first_pursuer"},
      {14, "encounter_ch2_pursuer_victor"},
      {21, "encounter_ch3_gate_final"}};

  // The experience that each of them is worth.
  static constexpr int64_t MILESTONE_XP[] = {100, 200, 320};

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

  // The one of a day; "" when no chapter ends then.
  static std::string encounter_of(int64_t day);
};
