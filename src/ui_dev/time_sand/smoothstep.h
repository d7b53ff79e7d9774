#pragma once

#include <algorithm>

// Goes from 0 to 1 between two moments, gently at both ends.
inline float smoothstep(double begin, double end, double now) {
  const double share = std::clamp((now - begin) / (end - begin), 0.0, 1.0);
  return static_cast<float>(share * share * (3 - 2 * share));
}
