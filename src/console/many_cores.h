#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/value.h"

// Counts in several processes at once what is much to count, such as the ends of many runs.
struct ManyCores {
  // Counts something, by its number from 0 on: a document of numbers.
  using Count = std::function<Value(int64_t number)>;
  // Takes notice of a number whose process ended while counting it.
  using Lost = std::function<void(int64_t number)>;

  // What all numbers up to the limit give together.
  static Value count(int64_t limit, const Count& count, const Lost& lost);
  // Adds the numbers of two documents; of everything else the first one's stays.
  static Value sum(const Value& one, const Value& other);
};
