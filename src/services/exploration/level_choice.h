#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The upgrades among which the prince chooses for the levels that an expedition has brought him.
struct LevelChoice {
  // What waits until he has chosen.
  static constexpr const char* BATTLE_REWARD = "battle_reward";
  static constexpr const char* NOTHING = "nonbattle_room_complete";

  // Has him choose for the first of so many levels: {ok}, or {ok: false, code, error}.
  static Value open(const ContentDB& content, RngService& rng, Value& chapter, int64_t levels,
                    const std::string& continuation_kind);
};
