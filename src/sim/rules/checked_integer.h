#pragma once

#include <cstdint>
#include <optional>

// 64-bit arithmetic that answers nothing where the result does not fit.
namespace CheckedInteger {

inline std::optional<int64_t> add(int64_t left, int64_t right) {
  int64_t sum = 0;
  if (__builtin_add_overflow(left, right, &sum)) return std::nullopt;
  return sum;
}

inline std::optional<int64_t> subtract(int64_t left, int64_t right) {
  int64_t difference = 0;
  if (__builtin_sub_overflow(left, right, &difference)) return std::nullopt;
  return difference;
}

inline std::optional<int64_t> multiply(int64_t left, int64_t right) {
  int64_t product = 0;
  if (__builtin_mul_overflow(left, right, &product)) return std::nullopt;
  return product;
}

// Rounded toward negative infinity: -7 by 2 gives -4. The divisor must not be 0.
inline std::optional<int64_t> floor_divide(int64_t value, int64_t divisor) {
  if (value == INT64_MIN && divisor == -1) return std::nullopt;
  const int64_t quotient = value / divisor;
  const int64_t remainder = value % divisor;
  return remainder != 0 && (remainder < 0) != (divisor < 0) ? quotient - 1 : quotient;
}

}  // namespace CheckedInteger
