#include "room.h"

#include <algorithm>
#include <numbers>

Room::Room(double seconds, double hz)
    : dullness_(static_cast<float>(1 - std::exp(-2 * std::numbers::pi * hz / kRate))) {
  // Without common divisors, so that their echoes never fall together.
  constexpr size_t kLengths[] = {1553, 1907, 2251, 2683, 3109, 3581, 4153, 4871};
  for (size_t i = 0; i < ways_.size(); ++i) {
    ways_[i].air.resize(kLengths[i]);
    ways_[i].loss = static_cast<float>(std::pow(0.001, kLengths[i] / (seconds * kRate)));
  }
}

std::array<float, 2> Room::answer(float left, float right) {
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
    way.air[way.at] = (i % 2 ? right : left) + way.dull - sum / 4;
    way.at = way.at + 1 == way.air.size() ? 0 : way.at + 1;
  }
  return {0.35f * heard[0], 0.35f * heard[1]};
}
