#include "engine/tree/easing.h"

#include <cmath>
#include <numbers>

namespace ease {

// Goes evenly.
float linear(float time) {
  return time;
}

// Begins and ends gently.
float sine_in_out(float time) {
  return (1 - std::cos(std::numbers::pi_v<float> * time)) / 2;
}

// Ends gently.
float sine_out(float time) {
  return std::sin(std::numbers::pi_v<float> * time / 2);
}

// Ends slowly.
float quadratic_out(float time) {
  return time * (2 - time);
}

// Begins and ends slowly.
float quadratic_in_out(float time) {
  return time < 0.5f ? 2 * time * time : 1 - 2 * (1 - time) * (1 - time);
}

// Begins very slowly.
float cubic_in(float time) {
  return time * time * time;
}

// Ends very slowly.
float cubic_out(float time) {
  return 1 - cubic_in(1 - time);
}

// Shoots a little beyond the end and comes back.
float back_out(float time) {
  constexpr float kSwing = 1.7f;  // a tenth of the way
  const float left = 1 - time;
  return 1 + left * left * (kSwing - (kSwing + 1) * left);
}

}  // namespace ease
