/*
 * Does the arithmetic of battle quantities so that a result outside the range of is_safe becomes
 * an error, not a wrong number. add, multiply and multiply_divide return an Exact whose error must
 * be looked at before its value; scale builds on the last of them and turns its error into a
 * labelled Failure. clamped_sum reports nothing and limits its result instead.
 */
#include "sim/battle/exact_integer.h"

#include <algorithm>

namespace battles {
namespace {

constexpr char kUnsafeOperand[] = "integer operand exceeds safe range";
constexpr char kOverflow[] = "integer overflow";

// The negation is done unsigned, which holds even for the lowest int64_t.
uint64_t magnitude(int64_t integer) {
  return integer < 0 ? -static_cast<uint64_t>(integer) : static_cast<uint64_t>(integer);
}

}  // namespace

Exact add(int64_t left, int64_t right) {
  if (!is_safe(left) || !is_safe(right)) return {.error = kUnsafeOperand};
  if (!is_safe(left + right)) return {.error = kOverflow};
  return {.value = left + right};
}

Exact multiply(int64_t left, int64_t right) {
  if (left == 0 || right == 0) return {};
  if (!is_safe(left) || !is_safe(right)) return {.error = kUnsafeOperand};
  int64_t product = 0;
  if (__builtin_mul_overflow(left, right, &product) || !is_safe(product)) {
    return {.error = kOverflow};
  }
  return {.value = product};
}

// Works on magnitudes and puts the sign on last: 7 times -5000 over 10000 gives -3, with a
// remainder of 5000 that is never negative.
Exact multiply_divide(int64_t value, int64_t multiplier, int64_t divisor) {
  if (divisor <= 0) return {.error = "division requires a positive divisor"};
  const uint64_t factor = magnitude(multiplier);
  const uint64_t wholes = magnitude(value) / static_cast<uint64_t>(divisor);
  const uint64_t bound = Json::kSafeIntegerMax;
  if (wholes != 0 && factor != 0 && (wholes > bound || factor > bound)) {
    return {.error = kUnsafeOperand};
  }
  // Two 64-bit magnitudes always fit into 128 bits, so the product is exact and only the quotient
  // can overflow.
  const unsigned __int128 product = static_cast<unsigned __int128>(magnitude(value)) * factor;
  const unsigned __int128 quotient = product / static_cast<uint64_t>(divisor);
  if (quotient > bound) return {.error = kOverflow};
  const auto rounded = static_cast<int64_t>(quotient);
  return {.value = (value < 0) != (multiplier < 0) ? -rounded : rounded,
          .remainder = static_cast<int64_t>(product % static_cast<uint64_t>(divisor))};
}

Failure scale(int64_t& amount, int64_t basis_points, const char* label) {
  const Exact scaled = multiply_divide(amount, basis_points, kWhole);
  if (scaled.error) return {label, scaled.error};
  amount = scaled.value;
  return {};
}

// Pads but never cuts: a serial of nine digits keeps all nine.
std::string serial_text(int64_t serial) {
  const std::string digits = std::to_string(serial);
  return std::string(digits.size() < 8 ? 8 - digits.size() : 0, '0') + digits;
}

int64_t clamped_sum(int64_t left, int64_t right, int64_t lowest, int64_t highest) {
  const __int128 sum = static_cast<__int128>(left) + right;
  return static_cast<int64_t>(std::clamp<__int128>(sum, lowest, highest));
}

}  // namespace battles
