#pragma once

#include <cmath>
#include <cstddef>
#include <vector>

// What one ear hears, or one microphone.
using Signal = std::vector<float>;

constexpr int kRate = 48000;  // samples in a second, as many as the game's mixer gives

inline size_t samples_in(double seconds) {
  return static_cast<size_t>(std::llround(seconds * kRate));
}
// The factor that so many decibels are.
inline float decibels(double level) {
  return static_cast<float>(std::pow(10, level / 20));
}
// By what a sound is multiplied in each sample that fades by 60 decibels in so many seconds.
inline float fading(double seconds) {
  return static_cast<float>(std::pow(0.001, 1 / (seconds * kRate)));
}
