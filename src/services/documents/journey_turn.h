#pragma once

#include <cstdint>

#include "core/value.h"

// What stands at the same place in each journey is shared out among them, so that none repeats the
// last one. Half of a list has its turn: every other entry, and the rest in the next journey. The
// two after that share it out in pairs, so that the third isn't the first again.
struct JourneyTurn {
  static bool has(const Value& chapter, int64_t place);
};
