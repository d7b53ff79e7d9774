#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// What the companions bring the prince of their own accord.
struct PartnerGifts {
  static constexpr char KARLS_FINDS[] = "equipment/karl_loot/";  // how the ids of those begin

  // What they have done for him overnight.
  static void daily_partners(Value& chapter, int64_t ending_day);
  // What Karl has picked up on the way out of a dungeon.
  static void karl_loot(const ContentDB& content, Value& chapter, const Value& exploration);
};
