/*
 * Echoes a sound sample by sample: four short delays per ear smear it, then eight longer loops
 * repeat it, duller and weaker at each pass. Their buffers carry over between calls, so samples
 * have to come in order.
 */
#include "room.h"

#include <algorithm>
#include <numbers>

Room::Room(double seconds, double hz)
    : dullness_(static_cast<float>(1 - std::exp(-2 * std::numbers::pi * hz / kRate))) {
  // Without common divisors, so that their echoes never fall together.
  constexpr size_t kLengths[] = {1553, 1907, 2251, 2683, 3109, 3581, 4153, 4871};
  constexpr size_t kWalls[2][4] = {{167, 281, 443, 619}, {179, 307, 421, 641}};
  for (size_t ear = 0; ear < 2; ++ear) {
    for (size_t i = 0; i < 4; ++i) walls_[ear][i].air.resize(kWalls[ear][i]);
  }
  for (size_t i = 0; i < ways_.size(); ++i) {
    ways_[i].air.resize(kLengths[i]);
    // Longer ways lose more per pass, so they fade together: for 2 seconds, 1553 samples keep
    // about 0.89 and 4871 about 0.70.
    ways_[i].loss = static_cast<float>(std::pow(0.001, kLengths[i] / (seconds * kRate)));
  }
}

float Room::Wall::blur(float sample) {
  constexpr float kShare = 0.62f;
  const float before = air[at];
  const float now = sample - kShare * before;
  air[at] = now;
  at = at + 1 == air.size() ? 0 : at + 1;
  return before + kShare * now;
}

std::array<float, 2> Room::answer(float left, float right) {
  for (size_t i = 0; i < walls_[0].size(); ++i) {
    left = walls_[0][i].blur(left);
    right = walls_[1][i].blur(right);
  }
  std::array<float, 2> heard{};
  float sum = 0;
  for (size_t i = 0; i < ways_.size(); ++i) {
    Way& way = ways_[i];
    way.dull += dullness_ * (way.air[way.at] * way.loss - way.dull);
    heard[i % 2] += i % 4 < 2 ? way.dull : -way.dull;
    sum += way.dull;
  }
  for (size_t i = 0; i < ways_.size(); ++i) {
    Way& way = ways_[i];
    // A quarter is two divided by the eight ways, which makes this mixing keep the energy; another
    // number of ways needs another divisor.
    way.air[way.at] = (i % 2 ? right : left) + way.dull - sum / 4;
    way.at = way.at + 1 == way.air.size() ? 0 : way.at + 1;
  }
  return {0.35f * heard[0], 0.35f * heard[1]};
}
