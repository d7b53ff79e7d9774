#pragma once

#include <algorithm>
#include <string_view>

#include "core/value.h"
#include "sim/rng/xoshiro128ss.h"

// Draws one of several records by its weight. Each has a chance, whatever its weight says.
inline Value weighted_draw(Xoshiro128SS& stream, const Value& records, std::string_view weight) {
  Value weights = Value::array();
  for (const Value& record : records) {
    weights.push(std::max<int64_t>(1, record.integer(weight, 100)));
  }
  return records[stream.weighted_index(weights)];
}
