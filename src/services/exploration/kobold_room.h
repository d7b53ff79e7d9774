#pragma once

#include <string>

#include "core/value.h"
#include "sim/rng/rng_service.h"

// The kobold of the dragon's blood, who sits in a room of the third chapter's dungeons while the
// prince looks for her valley.
struct KoboldRoom {
  // Gives him a battle of the way down, if he is on this floor: {ok}, or {ok: false, error}.
  // Streams that were got before are no longer valid.
  static Value install_floor(Value& chapter, Value& exploration, RngService& rng,
                             const std::string& run_id);
};
