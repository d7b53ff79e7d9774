#pragma once

#include <algorithm>
#include <cstdint>

#include "core/json.h"

// Arithmetic on what saved documents say, which can be anything once they are damaged. What is too
// large for a document stays just beyond the safe integers, where every check refuses it.
namespace BoundedInteger {

constexpr int64_t kTooLarge = Json::kSafeIntegerMax + 1;

// All of something, in basis points.
constexpr int64_t kWhole = 10000;

constexpr int64_t bounded(__int128 result) {
  return static_cast<int64_t>(std::clamp<__int128>(result, -kTooLarge, kTooLarge));
}

constexpr int64_t add(int64_t left, int64_t right) {
  return bounded(__int128{left} + right);
}

// So many parts of a whole, rounded toward zero.
constexpr int64_t share(int64_t value, int64_t parts, int64_t whole = 1) {
  return bounded(__int128{value} * parts / whole);
}

}  // namespace BoundedInteger
