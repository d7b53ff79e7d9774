#pragma once

#include <string>

#include "core/value.h"

// The nine cells in which a side stands, as {row, column}.
struct Formation {
  // The free cell nearest to the one that somebody would like; empty when that is no cell or none
  // is free. Who is in the way is told by the cells' keys.
  static Value allocate_nearest_position(const Value& preferred, const Value& occupied);
  // As in "front/left".
  static std::string _position_key(const Value& position);
};
