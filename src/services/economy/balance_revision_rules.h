#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What things cost and bring, and what time is worth: the rules whose numbers stand in the balance
// file.
//
// Their chances are no draws. They follow from the run's economy seed and what is decided, so they
// need no checkpoint and fall the same way however often they are asked.
class BalanceRevisionRules {
 public:
  // The settings, or an empty object while they cannot be read.
  static Value config();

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
  // What the partners have done for the prince overnight.
  static void daily_partners(Value& chapter, int64_t ending_day);
  // What Karl has picked up on the way out of a dungeon.
  static void karl_loot(const ContentDB& content, Value& chapter, const Value& exploration);

  static int64_t sell_price(const Value& instance);
  static std::string sell_location(const Value& chapter);
  // {ok, item, price}, or {ok: false, error}
  static Value _sellable_instance(const Value& chapter, const std::string& instance_id);
  // {ok, chapter1, gold, definition_id}, or {ok: false, error}
  static Value sell_equipment(const Value& chapter, const std::string& instance_id);
  // All or nothing: {ok, chapter1, sold, total_gold, skipped}, or {ok: false, error, skipped}.
  static Value sell_equipment_batch(const Value& chapter, const Value& instance_ids);
  // Takes a piece of equipment out of the inventory; empty when it is not there.
  static Value remove_equipment_instance(Value& chapter, const std::string& instance_id);
};
