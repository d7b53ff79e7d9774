#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Expeditions that were under way when floors got something new.
struct OlderExpeditions {
  // Whether the current floor lacks something that floors have now.
  static bool needs_repair(const Value& exploration);
  // Puts it there: {ok}, or what went wrong.
  static Value repair(const ContentDB& content, RngService& rng, Value& run);
  // Writes the menu of an open merchant anew, who once sold other things.
  static void refresh_merchant(const ContentDB& content, Value& chapter);
};
