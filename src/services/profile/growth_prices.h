#pragma once

#include <string>

#include "core/value.h"

// What it costs the profile to grow.
struct GrowthPrices {
  // The price of the next level of a direction; -1 when there is none to be had.
  static int64_t price(const Value& settings, const std::string& direction, int64_t level);

  // Exact arithmetic on numbers of any length, written out.
  static std::string _multiply_decimal(const std::string& decimal, int64_t factor);
  // {quotient, remainder}
  static Value _divide_decimal(const std::string& decimal, int64_t divisor);
};
