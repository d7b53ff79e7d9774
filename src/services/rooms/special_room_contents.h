#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"
#include "sim/rng/rng_service.h"

// What a special room holds. All of it is drawn when the prince comes in first, whatever the room
// is for, so that nothing he does there is left to chance.
struct SpecialRoomContents {
  // The record of the room where he stands: {ok, record}. The chapter takes note of what exists
  // only once.
  static Value draw(const ContentDB& content, RngService& rng, Value& chapter);
  // Who lies in wait on the current floor.
  static std::string _encounter(const ContentDB& content, const Value& exploration);
};
