#pragma once

#include <string>

#include "core/json.h"
#include "core/value.h"
#include "sim/rng/rng_service.h"

// Six beggars, two in each chapter, each at one place on one day. Who gives to all of them starts
// the next run with a blessing.
//
// A failure is {ok: false, code, error}.
struct BeggarQuestRules {
  static constexpr int64_t DONATION_GOLD = 5;
  static constexpr int64_t OPENING_GOLD = 100;
  static constexpr int64_t MAX_SAFE_INTEGER = Json::kSafeIntegerMax;
  static constexpr const char* QUEST_KEY = "beggar_quest";
  static constexpr const char* BLESSING_KEY = "beggar_blessing";
  static constexpr const char* SUMMON_UNIT_ID = "unit_ch1_beggar_blessing";

  // Where the beggars of a chapter may sit.
  static Value world_locations(int64_t chapter_index);
  // Draws places and days: {ok, duplicate, chapter1, rng_after}. Pools by chapter, "1" to "3", may
  // narrow the places.
  static Value initialize(const Value& chapter, const std::string& run_id, const RngService& rng,
                          const Value& eligible_locations = Object{});
  // {ok}
  static Value validate_progress(const Value& progress, const std::string& run_id);
  // Who sits where the prince is: {ok, initialized, beggars, paid_count, reward_earned}, a beggar
  // being {id, location_id, chapter_index, donation_gold, can_donate, paid_count}.
  static Value preview(const Value& chapter, const std::string& run_id);
  // Gives to one of them: {ok, duplicate, chapter1, gold_spent, paid_count, became_god,
  // reward_receipt}. He becomes a god who is the sixth to be paid.
  static Value donate(const Value& chapter, const std::string& run_id,
                      const std::string& beggar_id);
  // Whether anybody who was given nothing sits somewhere today, or is still to come.
  static bool is_one_left(const Value& chapter);
  // The day on which a beggar is there, or -1.
  static int64_t appearance_day(const Value& progress, const std::string& beggar_id);

  // The beggar who fights beside the prince in a blessed run: {ok, active, unit_id, stats, …}. He
  // is the stronger the more gold the prince carries.
  static Value blessing_summon(const Value& chapter, const std::string& run_id);
  static Value summon_stats(int64_t gold);

  // What a run has earned for the next one; empty when it has earned nothing.
  static Value reward_receipt(const Value& chapter, const std::string& run_id);
  // Puts that aside in the profile: {ok, duplicate, rights}.
  static Value queue_entitlement(const Value& rights, const Value& receipt);
  // Gives it to a run that is about to begin: {ok, duplicate, chapter1, rights, gold_granted}.
  static Value apply_next_run(const Value& chapter, const std::string& run_id, const Value& rights);

  // What a profile has of earned and used blessings: {ok, rights}.
  static Value _rights(const Value& rights);
  static bool _valid_receipt(const Value& receipt);
  static bool _valid_blessing(const Value& blessing, const std::string& run_id);
};
