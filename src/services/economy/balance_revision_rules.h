#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What things cost and bring, and what time is worth: the rules whose numbers stand in the balance
// file.
//
// Their chances are no draws. They follow from the run's economy seed and what is decided, so they
// need no checkpoint and fall the same way however often they are asked.
struct BalanceRevisionRules {
  // The chapter state after a defeat has cost its time.
  static Value death_time(const Value& chapter);
  // Gives a run once the daily time that it has by these rules, and its economy seed.
  static void migrate_time(Value& run);
  // What the profile is paid for a run that has ended.
  static Value legacy_reward(const Value& run, const Value& rules);

  // From 0 to one below the limit.
  static int64_t stable_roll(const Value& chapter, const std::string& context,
                             int64_t limit = 10000);
  // What a shop has today. With the content at hand, artifacts that the player owns are rarer.
  static Value daily_offers(const Value& chapter, const Value& shop,
                            const ContentDB* content = nullptr);
};
