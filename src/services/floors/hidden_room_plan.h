#pragma once

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// The room that a new floor may hide, with what the prince will find there. `HiddenRooms` lets him
// come upon it.
struct HiddenRoomPlan {
  // Plans it for the current floor, which mostly has none: {ok}, or {ok: false, error}.
  static Value initialize_floor(const ContentDB& content, RngService& rng, const Value& chapter,
                                Value& exploration);
};
