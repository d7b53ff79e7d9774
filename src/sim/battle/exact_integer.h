#pragma once

#include <cstdint>
#include <string>

#include "core/json.h"

namespace battles {

// 100% in basis points.
constexpr int64_t kWhole = 10000;

// What went wrong in a step of a battle, and where; empty when nothing did.
struct Failure {
  std::string path = {};
  std::string error = {};

  explicit operator bool() const { return !error.empty(); }
};

// Every quantity of a battle stays within the bounds that any reader of JSON keeps exactly. What
// would leave them has an error instead of a value.
struct Exact {
  int64_t value = 0;
  int64_t remainder = 0;
  const char* error = nullptr;
};

constexpr bool is_safe(int64_t integer) {
  return integer >= Json::kSafeIntegerMin && integer <= Json::kSafeIntegerMax;
}

Exact add(int64_t left, int64_t right);
Exact multiply(int64_t left, int64_t right);
// The quotient is rounded toward zero; the product may be larger than any single quantity.
Exact multiply_divide(int64_t value, int64_t multiplier, int64_t divisor);

// Scales an amount by basis points; on failure, which the label names, it stays as it was.
Failure scale(int64_t& amount, int64_t basis_points, const char* label);

// Rounded up, for a value from 0 on; 0 where there is nothing to divide by.
constexpr int64_t ceil_divide(int64_t value, int64_t divisor) {
  return divisor <= 0 ? 0 : value / divisor + (value % divisor != 0);
}

// The number of a bleed layer or a summon within its id, as in "00000012".
std::string serial_text(int64_t serial);

// A sum that can be clamped whatever its parts were.
int64_t clamped_sum(int64_t left, int64_t right, int64_t lowest, int64_t highest);

}  // namespace battles
