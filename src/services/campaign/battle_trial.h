#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// Tells beforehand whether a battle could begin: once it was saved, it could stand in the way for
// good.
struct BattleTrial {
  // {ok}, or why the game would refuse the battle that is asked for. Draws nothing.
  static Value can_begin(const ContentDB& content, const Value& run, const Value& request,
                         RngService rng);
};
