#include "scene.h"

#include <algorithm>
#include <numbers>

#include "filter.h"
#include "loudness.h"

namespace {

// Rounds off what would be too loud, without an edge.
float rounded(float sample) {
  constexpr float kSoft = 0.5f;
  constexpr float kMost = 0.8f;
  const float size = std::abs(sample);
  if (size <= kSoft) return sample;
  return std::copysign(kSoft + (kMost - kSoft) * std::tanh((size - kSoft) / (kMost - kSoft)),
                       sample);
}

// Takes the high tones from what comes a long way.
Signal through_air(Signal sound, double far) {
  Filter air(16000 * std::pow(0.1, far));
  for (float& sample : sound) {
    air.take(sample);
    sample = air.low;
  }
  return sound;
}

}  // namespace

Scene::Scene(double seconds, bool repeats)
    : left_(samples_in(seconds)),
      right_(left_.size()),
      to_room_left_(left_.size()),
      to_room_right_(left_.size()),
      repeats_(repeats) {}

void Scene::add(const Signal& sound, double at, const Place& place) {
  put(through_air(sound, place.far), at, place);
}

void Scene::add_lasting(const Signal& sound, const Place& place) {
  const Signal heard = through_air(sound, place.far);
  Signal whole(heard.begin(), heard.begin() + static_cast<ptrdiff_t>(left_.size()));
  const size_t overlap = heard.size() - whole.size();
  for (size_t i = 0; i < overlap; ++i) {
    // Two noises that know nothing of each other are as loud as one if their squares add up to it.
    const double share = static_cast<double>(i) / static_cast<double>(overlap);
    whole[i] = static_cast<float>(whole[i] * std::sqrt(share) +
                                  heard[whole.size() + i] * std::sqrt(1 - share));
  }
  put(whole, 0, place);
}

// Adds a sound as it is; what is far off is heard by its echoes.
void Scene::put(const Signal& sound, double at, const Place& place) {
  const double angle = (place.side + 1) * std::numbers::pi / 4;
  const float level = decibels(place.level);
  const auto near = static_cast<float>(1 - 0.85 * place.far);
  const auto wet = static_cast<float>(0.25 + 0.75 * place.far);
  const float left = level * static_cast<float>(std::cos(angle));
  const float right = level * static_cast<float>(std::sin(angle));
  size_t to = samples_in(std::max(0.0, at));
  for (const float sample : sound) {
    if (to >= left_.size()) {
      if (!repeats_) return;
      to %= left_.size();
    }
    left_[to] += near * left * sample;
    right_[to] += near * right * sample;
    to_room_left_[to] += wet * left * sample;
    to_room_right_[to] += wet * right * sample;
    ++to;
  }
}

void Scene::finish(Room room, double room_level, double loudness) {
  const float level = decibels(room_level);
  // What repeats has been heard before: the room still answers to its end.
  const size_t before = repeats_ ? std::min(left_.size(), samples_in(6)) : 0;
  for (size_t i = left_.size() - before; i < left_.size(); ++i) {
    room.answer(to_room_left_[i], to_room_right_[i]);
  }
  for (size_t i = 0; i < left_.size(); ++i) {
    const std::array<float, 2> answer = room.answer(to_room_left_[i], to_room_right_[i]);
    left_[i] += level * answer[0];
    right_[i] += level * answer[1];
  }
  if (!repeats_) end_softly();
  const float change = decibels(loudness - loudness_of(left_, right_));
  for (Signal* const side : {&left_, &right_}) {
    for (float& sample : *side) sample = rounded(change * sample);
  }
}

// Lets what is still heard at the end die away, so that it isn't cut off.
void Scene::end_softly() {
  const size_t count = std::min(left_.size() / 4, samples_in(0.3));
  for (Signal* const side : {&left_, &right_}) {
    for (size_t i = 0; i < count; ++i) {
      const double left = static_cast<double>(i) / static_cast<double>(count);
      (*side)[side->size() - 1 - i] *= static_cast<float>(std::sin(left * std::numbers::pi / 2));
    }
  }
}
