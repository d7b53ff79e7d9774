#pragma once

#include <cstdint>

// A number, or the bounds between which one is chosen anew each time.
struct Range {
  double from = 0;
  double to = 0;
};

// The same draws in every build, so that a sound stays as it was judged.
class Random {
 public:
  explicit Random(uint64_t seed) : state_(seed * 0x9e3779b97f4a7c15u + 1) {}

  // From 0 to 1.
  double next() {
    state_ ^= state_ << 13;
    state_ ^= state_ >> 7;
    state_ ^= state_ << 17;
    return static_cast<double>(state_ >> 11) * 0x1p-53;
  }
  double in(const Range& range) { return range.from + (range.to - range.from) * next(); }
  // White noise.
  float noise() { return static_cast<float>(2 * next() - 1); }

 private:
  uint64_t state_;
};
