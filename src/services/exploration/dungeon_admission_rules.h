#pragma once

#include <string>

#include "core/value.h"
#include "sim/rng/rng_service.h"

// What the dungeons of the later chapters want at the door: gold, or from somebody who has too
// little of it a piece of equipment that he isn't wearing. Nothing of it comes back.
struct DungeonAdmissionRules {
  static constexpr int64_t ENTRY_FEE_GOLD = 10;
  static constexpr const char* PAYMENT_STREAM = RngService::STREAM_EXPLORATION;

  // What an entry would cost now: {entry_fee_gold, payment_kind, collateral_count, enabled, reason,
  // reason_code}, the reason being what the player reads.
  static Value preview(const Value& chapter, const Value& dungeon);
  // {ok, chapter1, payment}, or {ok: false, code, error}. Only equipment is drawn for, and streams
  // that were got before are no longer valid then.
  static Value charge(const Value& chapter, RngService& rng, const std::string& exploration_id,
                      const Value& dungeon);
  // The pieces that could be taken, by id.
  static Value _collateral(const Value& chapter);
};
