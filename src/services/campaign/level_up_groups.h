#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The levels that the last battle of a chapter has brought. The player chooses an upgrade for each
// of them, one after the other; the open choice stands in the world's `world_level_up`.
struct LevelUpGroups {
  // Draws upgrades for the first of so many levels: {ok, choice}. The context is what identifies
  // the battle.
  static Value offer(const ContentDB& content, RngService& rng, Value& run,
                     const std::string& context, int64_t remaining);
  // Gives the prince the upgrade: {ok, remaining_groups}.
  static Value take(const ContentDB& content, Value& run, const std::string& upgrade_id);
};
