#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Where the prince can set out from the world, and his first step there.
struct ExpeditionEntry {
  static constexpr int64_t ENTRY_TIME_COST = 10;

  // The dungeons of the current chapter, each with its price and what is in the way: {entry_id,
  // text_id, description_text_id, enabled, reasons, time_cost, exploration_type} and what
  // `DungeonAdmissionRules::preview` tells.
  static Value list(const ContentDB& content, const Value& run);
  // {enabled, reasons}, the reasons being codes.
  static Value _entry_gate(const ContentDB& content, const Value& chapter,
                           const std::string& entry_id, const Value& domain);
  // Spends the time and the price, and begins the expedition. It has no floor yet.
  static Value enter(const ContentDB& content, RngService& rng, Value& run,
                     const std::string& entry_id);
};
