#pragma once

#include "core/value.h"

// The room that some floors hide until the prince finds it.
struct HiddenRoomRules {
  // What an expedition has before its first floor.
  static Value empty();
  // Adds what an older save lacks.
  static void migrate_chapter(Value& chapter);
  // Appends what is wrong with an expedition's hidden room.
  static void validate(const Value& exploration, Value& errors);
};
