#pragma once

#include <array>
#include <string_view>

#include "core/value.h"

// The special rooms that stand on an expedition's floors, and what happened in them.
struct SpecialRoomRuntime {
  // What an expedition has before its first floor.
  static Value empty();
  // Adds what an older save lacks. A floor that is already being walked gets no special room.
  static void migrate_chapter(Value& chapter);
  // Appends what is wrong with an expedition's special rooms.
  static void validate(const Value& exploration, Value& errors);
};
