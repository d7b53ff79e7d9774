#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Runs are played in numbered cycles, each with stronger enemies. Clearing one opens the next; from
// the fourth on that takes a final battle after the campaign.
struct CycleProgressionRules {
  static constexpr int64_t VERSION = 1;
  // From this cycle on, the campaign ends with a final battle.
  static constexpr int64_t FIRST_FINAL_CYCLE = 4;
  static constexpr const char* FINAL_MAP_ID = "map_ch3_final_throne";
  static constexpr const char* FINAL_ENCOUNTER_ID = "encounter_ch3_final_sovereign";

  // The cycle of a run.
  static int64_t number(const Value& run);

  // These take a profile's `cycle`.
  static void normalize(Value& cycle);
  static int64_t next_number(const Value& cycle);
  static int64_t unlocked_max(const Value& cycle);
  // The same as far as cycles are listed one by one. A damaged profile can have opened any number.
  static int64_t highest_listed(const Value& cycle);

  // How strong the enemies of a cycle are. Runs keep what they began with, so the older ones still
  // count.
  static Value difficulty_profile(int64_t cycle_number);
  static Value previous_difficulty_profile(int64_t cycle_number);
  static Value legacy_difficulty_profile(int64_t cycle_number);

  // A request for a battle whose enemies are as strong as the run's cycle has them.
  static Value scale_request(const Value& request, const Value& run, const ContentDB& content);

  // Whether the run has come to the final challenge, and whether a battle is that one.
  static bool is_final(const Value& run);
  static bool final_record_matches(const Value& run, const Value& record);
  // Whether the outcome that the run claims is that of the battle it kept.
  static bool valid_final_receipt(const Value& run);

  // Lists of what is wrong.
  static Value validate_run(const Value& run);
  static Value validate_cycle(const Value& cycle);
};
