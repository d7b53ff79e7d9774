#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The boss floor of a dungeon, made while the prince is still two floors above and kept as it is
// until he arrives.
struct BossFloorPreview {
  // Whether this is the time to make it.
  static bool eligible(const Value& exploration);
  // Makes it when it is time, from the request of the floor that was just made and with the
  // strength of the boss's: {ok}, or why it cannot be. The chapter counts its disguised rest.
  static Value freeze(const ContentDB& content, RngService& rng, Value& chapter, Value& exploration,
                      const Value& request);
  // The floor, or an empty object.
  static Value graph(const Value& exploration);
  // Appends what is wrong with it.
  static void validate(const Value& exploration, Value& errors);
};
