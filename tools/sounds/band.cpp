#include "band.h"

#include <algorithm>
#include <array>
#include <numbers>
#include <utility>

#include "filter.h"
#include "things.h"

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

// Adds a plucked string: its bend runs round and round, and loses a little of its edge each time.
void add_plucked(Signal& sound, double hz, double rings, double strength, float level,
                 Random& random) {
  const double softening =
      std::clamp(0.5 * std::pow(230 / hz, 0.9), 0.12, 0.5);  // high strings are hard
  const double period = kRate / hz;
  const auto size = static_cast<size_t>(period - softening - 0.1);
  const double rest = period - softening - static_cast<double>(size);
  const auto tuning = static_cast<float>((1 - rest) / (1 + rest));

  // The finger pulls the string aside at a sixth of its length; a soft one makes a round corner.
  Signal string(size);
  const size_t finger =
      std::max<size_t>(1, size * (14 + static_cast<size_t>(6 * random.next())) / 100);
  Filter touch(1500 + 5200 * strength, 1.6);
  for (int round = 0; round < 2; ++round) {
    for (size_t i = 0; i < size; ++i) {
      const float bend =
          i < finger ? 1.0f : -static_cast<float>(finger) / static_cast<float>(size - finger);
      touch.take(bend + 0.12f * random.noise());
      string[i] = touch.low;
    }
  }

  const float loss = static_cast<float>(std::pow(0.001, 1 / (hz * rings)));
  float before = 0;
  float in = 0;
  float out = 0;
  for (size_t i = 0, at = 0; i < sound.size(); ++i, at = at + 1 == size ? 0 : at + 1) {
    const float now = string[at];
    const float softened = loss * (now + static_cast<float>(softening) * (before - now));
    before = now;
    out = tuning * (softened - out) + in;
    in = softened;
    string[at] = out;
    sound[i] += level * now;
  }
}

// A pipe's tone at a moment of its turn. The higher a partial lies, the more it needs an edge.
float blown(double phase, float edge) {
  constexpr float kPartials[] = {0.4f, 0.22f, 0.1f, 0.063f};
  const auto turn = static_cast<float>(2 * std::cos(phase));
  float before = 0;
  auto now = static_cast<float>(std::sin(phase));
  float tone = now;
  float share = 1;
  for (const float partial : kPartials) {
    before = std::exchange(now, turn * now - before);
    share *= edge;
    tone += share * partial * now;
  }
  return tone;
}

// Lets a sound die away from a moment on, as under a hand.
void damp(Signal& sound, double from, double seconds) {
  const float fade = fading(seconds);
  float level = 1;
  for (size_t i = samples_in(from); i < sound.size(); ++i) sound[i] *= level *= fade;
}

}  // namespace

Signal Band::string(const Note& note, Random& random) {
  const double rings = std::clamp(3.4 * std::pow(196 / note.hz, 0.35), 1.6, 5.0);
  const double held = std::min(rings, 1.8 * note.seconds + 0.6);
  Signal sound(samples_in(held + 0.5));
  add_plucked(sound, note.hz, rings, note.strength, 0.8f, random);
  add_plucked(sound, note.hz * 1.0006, 1.5 * rings, note.strength, 0.45f, random);
  // The wooden body answers at pitches of its own.
  Filter air(108, 0.35);
  Filter top(205, 0.4);
  Filter back(410, 0.5);
  Filter rumble(50);
  // High strings are thin: the player gives them more.
  const double thin = std::clamp(std::pow(note.hz / 220, 0.65), 0.6, 2.2);
  const auto level = static_cast<float>(thin * (0.35 + 0.65 * note.strength));
  for (float& sample : sound) {
    air.take(sample);
    top.take(sample);
    back.take(sample);
    rumble.take(sample);
    sample = level * (0.6f * rumble.high + 0.2f * air.band + 0.12f * top.band + 0.12f * back.band);
  }
  damp(sound, held, 0.45);
  return sound;
}

Signal Band::bell(const Note& note, Random& random) {
  Signal sound =
      Things::struck(note.hz, "bell", 5.5 * std::pow(880 / note.hz, 0.4), note.strength, random);
  for (float& sample : sound) sample *= static_cast<float>(0.4 * note.strength);
  return sound;
}

Signal Band::drum(const Note& note, Random& random) {
  const bool middle = note.hz < 100;
  Signal sound = Things::struck(note.hz, "skin", middle ? 0.75 : 0.2, note.strength, random);
  const Signal hand = middle ? Things::noise({60, 700}, 0.002, 0.05, random)
                             : Things::noise({900, 4200}, 0.001, 0.06, random);
  const float slap = middle ? 0.5f : 0.8f;
  for (size_t i = 0; i < std::min(sound.size(), hand.size()); ++i) sound[i] += slap * hand[i];
  for (float& sample : sound) sample *= static_cast<float>(0.9 * note.strength);
  return sound;
}

Signal Band::flute(const std::vector<Note>& melody, Random& random) {
  if (melody.empty()) return {};
  Signal sound(samples_in(melody.back().at + melody.back().seconds + 0.3));
  Filter breath(melody[0].hz, 0.5);
  double phase = 0;
  double hz = melody[0].hz;
  double sway = 0;
  float level = 0;
  for (size_t n = 0; n < melody.size(); ++n) {
    const Note& note = melody[n];
    const double end = note.at + note.seconds;
    const bool slurred = n > 0 && note.at - melody[n - 1].at - melody[n - 1].seconds < 0.02;
    const bool goes_on = n + 1 < melody.size() && melody[n + 1].at - end < 0.02;
    const size_t stop = goes_on ? samples_in(melody[n + 1].at) : sound.size();
    if (!slurred) hz = note.hz * 0.985;  // a breath begins a little low
    breath.tune(2 * note.hz);
    const auto bright = static_cast<float>(650 / note.hz);
    for (size_t i = samples_in(note.at); i < stop; ++i) {
      const double time = static_cast<double>(i) / kRate - note.at;
      hz += (note.hz - hz) * (slurred ? 0.0011 : 0.0006);
      const double depth = 0.0045 * std::clamp((time - 0.3) / 0.7, 0.0, 1.0);
      sway += kTurn * (4.7 + 0.3 * std::sin(0.7 * note.at)) / kRate;
      phase += kTurn * hz * (1 + depth * std::sin(sway)) / kRate;
      if (phase > kTurn) phase -= kTurn;

      // A slur dips for a moment; a long note swells and then thins out.
      const double dip = slurred && time < 0.09 ? 0.72 + 3.1 * time : 1;
      const double share = std::clamp(time / note.seconds, 0.0, 1.0);
      const double swell = 0.62 + 0.38 * std::sin(std::numbers::pi * std::pow(share, 0.65));
      const bool blows = time < note.seconds - (goes_on ? 0 : 0.05);
      const double wanted =
          blows ? note.strength * dip * swell * (1 + 12 * depth * std::sin(sway - 0.6)) : 0;
      level += static_cast<float>(wanted - level) * (blows ? 0.0006f : 0.0003f);

      breath.take(random.noise());
      const auto chiff = static_cast<float>(slurred ? 0 : 0.35 * std::exp(-time / 0.035));
      sound[i] = level * (0.62f * blown(phase, std::sqrt(level * bright)) +
                          (0.09f + chiff) * (0.5f * breath.band + 0.06f * breath.high));
    }
  }
  return sound;
}
