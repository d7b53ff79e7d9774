#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"

// What a formation or a choice of skills is after the player placed something. Nothing changes if
// that can't be done.
struct UiDraft {
  // A formation is {unit id: {row, column}}. Who stood there takes the place of the one who comes.
  static Value move_unit(const Value& source, const std::string& unit_id, const std::string& row,
                         const std::string& column);
  // Up to three skills in their order; `target` counts from 0.
  static Value place_skill(const Value& source, const Value& learned, const std::string& skill,
                           int64_t target);
};
