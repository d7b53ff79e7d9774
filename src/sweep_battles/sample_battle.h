#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// One battle as the game would have it, with enemies as strong as at some stage of a dungeon and in
// some cycle.
struct SampleBattle {
  // What the simulator answers, with the `battle_input` that it was given, or why there was no
  // battle: {ok: false, error}. The later chapters' dungeons have a stage for each floor.
  static Value fight(const ContentDB& content, const Value& chapter, const Value& encounter,
                     int64_t stage, const std::string& run_seed, int64_t cycle = 1);
};
