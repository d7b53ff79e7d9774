/*
 * Builds sounds from nothing but sines, filtered noise and random draws. A blow is a sum of fading
 * sines from a table of materials, noise is cut to a range by two filters, a whistle is one
 * gliding sine, and a voice is a buzz shaped by three filters that move between vowels. Each
 * function returns a new signal and advances the caller's Random, so the order of calls and draws
 * decides how everything after them sounds.
 */
#include "things.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <cstdlib>
#include <numbers>
#include <utility>
#include <vector>

#include "filter.h"

namespace {

constexpr double kTurn = 2 * std::numbers::pi;

struct Tone {
  double pitch;  // times the lowest one's
  double level;
  double rings;  // times the lowest one's
};
struct Material {
  const char* name;
  double bend;  // by how much it sounds higher just after the blow
  std::vector<Tone> tones;
};
// Pitches and ringing times are factors on what struck is given, so one entry serves at any
// height. Water bends the other way: it starts at 0.65 of its pitch and climbs.
const Material kMaterials[] = {
    {"bell",
     0,
     {{0.5, 0.1, 1.2},
      {1, 1, 1},
      {1.0016, 0.45, 1.1},
      {2.0, 0.16, 0.55},
      {2.756, 0.32, 0.3},
      {5.404, 0.16, 0.12},
      {8.93, 0.06, 0.05}}},
    {"skin",
     0.14,
     {{1, 1, 1},
      {1.59, 0.5, 0.7},
      {2.14, 0.3, 0.5},
      {2.3, 0.25, 0.45},
      {2.65, 0.2, 0.4},
      {2.92, 0.14, 0.3},
      {3.6, 0.1, 0.25}}},
    {"wood", 0.02, {{1, 1, 1}, {2.57, 0.5, 0.6}, {4.1, 0.3, 0.4}, {6.3, 0.14, 0.25}}},
    {"metal",
     0,
     {{1, 0.7, 1},
      {1.483, 0.8, 0.9},
      {2.32, 0.7, 0.8},
      {2.94, 0.5, 0.8},
      {4.07, 0.45, 0.6},
      {5.6, 0.35, 0.5},
      {7.31, 0.25, 0.4},
      {9.2, 0.15, 0.3}}},
    {"stone", 0, {{1, 1, 1}, {1.72, 0.7, 0.8}, {2.41, 0.6, 0.6}, {3.93, 0.4, 0.5}}},
    {"cup", 0, {{1, 1, 1}, {1.007, 0.5, 1}, {2.31, 0.5, 0.6}, {4.25, 0.3, 0.4}, {6.63, 0.15, 0.3}}},
    {"water", -0.35, {{1, 1, 1}, {1.9, 0.12, 0.5}}},
};

// Ends the program on an unknown name, so the reference it returns is to an entry of the table.
const Material& material(const std::string& name) {
  for (const Material& one : kMaterials) {
    if (name == one.name) return one;
  }
  std::fprintf(stderr, "There is nothing like \"%s\" to strike.\n", name.c_str());
  std::exit(1);
}

// Where the mouth makes a vowel: the three frequencies that it lets through best.
using Vowel = std::array<double, 3>;
constexpr Vowel kVowels[] = {
    {730, 1090, 2440}, {530, 1840, 2480}, {390, 1990, 2550}, {570, 840, 2410}, {440, 1020, 2240}};

}  // namespace

// Adds up one sine for each tone of the material. At strength 1 the tones keep their levels; at
// 0.5 the factor is 0.675 to the power of pitch minus 1, which leaves metal's tone at 9.2 about 4
// percent of its level.
Signal Things::struck(double hz, const std::string& like, double rings, double strength,
                      Random& random) {
  const Material& body = material(like);
  // A tone of level 1 that rings as long as asked is at 0.001^1.25, about 0.00018, by then. That
  // is below the 0.0002 at which the loop stops, so no audible end is cut off.
  Signal sound(samples_in(1.25 * rings));
  for (const Tone& tone : body.tones) {
    const double pitch = hz * tone.pitch * (1 + 0.004 * (random.next() - 0.5));
    // Tones above 19200 Hz are left out, because past half the sample rate they would fold back as
    // wrong, lower ones.
    if (pitch > 0.4 * kRate) continue;
    // A soft blow wakes few of the high tones.
    const double level =
        tone.level * std::pow(0.35 + 0.65 * strength, std::max(0.0, tone.pitch - 1));
    const float fade = fading(rings * tone.rings);
    const float bend_fade = fading(0.12);
    double phase = 0;
    double bend = body.bend;
    auto loud = static_cast<float>(level);
    for (size_t i = 0; i < sound.size() && loud > 0.0002f; ++i) {
      // A rise over 48 samples, one millisecond, keeps the start from clicking.
      const float begins = std::min(1.0f, static_cast<float>(i) / 48);
      sound[i] += begins * loud * static_cast<float>(std::sin(phase));
      // The phase is summed step by step, since the pitch changes while the bend fades; computing
      // it from the time would make it jump.
      phase += kTurn * pitch * (1 + bend) / kRate;
      bend *= bend_fade;
      loud *= fade;
    }
  }
  return sound;
}

Signal Things::noise(const Range& hz, double rises, double fades, Random& random) {
  Signal sound(samples_in(rises + fades));
  Filter low(hz.from);
  Filter high(hz.to);
  const float fade = fading(fades);
  const auto rise = static_cast<float>(rises * kRate);
  float level = 1;
  for (size_t i = 0; i < sound.size(); ++i) {
    // The first filter takes away what lies below the range, the second what lies above it.
    low.take(random.noise());
    high.take(low.high);
    const auto time = static_cast<float>(i);
    if (time > rise) level *= fade;
    // With no rise the first case never holds, so nothing is divided by zero.
    sound[i] = high.low * (time < rise ? time / rise : level);
  }
  return sound;
}

Signal Things::lasting_noise(const Range& hz, double seconds, double swell,
                             const Range& swell_seconds, Random& random) {
  Signal sound(samples_in(seconds));
  Filter low(hz.from);
  Filter high(hz.to);
  double from = random.next();
  double to = random.next();
  float level = 1;
  // The inner loop alone moves i, so swell_seconds has to give lengths of at least one sample.
  for (size_t i = 0; i < sound.size();) {
    // From one strength to the next in a soft curve; what is stronger is also brighter.
    const size_t count = samples_in(random.in(swell_seconds));
    for (size_t step = 0; step < count && i < sound.size(); ++step, ++i) {
      // The curve and the filter are renewed every 64 samples to save work, and at step 0 of each
      // stretch.
      if (step % 64 == 0) {
        const double share = 0.5 - 0.5 * std::cos(std::numbers::pi * static_cast<double>(step) /
                                                  static_cast<double>(count));
        const double strength = from + (to - from) * share;
        high.tune(hz.to * std::pow(2, swell * (strength - 0.5)));
        // With a swell of 0.5 the level runs from 0.5 to 1, while the upper limit moves a quarter
        // of an octave down or up.
        level = static_cast<float>(1 - swell + swell * strength);
      }
      low.take(random.noise());
      high.take(low.high);
      sound[i] = high.low * level;
    }
    // The old goal becomes the new start, so two stretches meet without a jump.
    from = std::exchange(to, random.next());
  }
  return sound;
}

Signal Things::whistle(double from_hz, double to_hz, double seconds, double warble,
                       Random& random) {
  Signal sound(samples_in(seconds));
  double phase = 0;
  const double speed = kTurn * (16 + 10 * random.next()) / kRate;
  for (size_t i = 0; i < sound.size(); ++i) {
    const double share = static_cast<double>(i) / static_cast<double>(sound.size());
    // Equal times give equal intervals: from 2000 to 4000 Hz, the middle is at about 2828. Neither
    // frequency may be 0.
    const double hz = from_hz * std::pow(to_hz / from_hz, share);
    phase += kTurn * hz * (1 + warble * std::sin(speed * static_cast<double>(i))) / kRate;
    // The power of 0.6 puts the loudest moment at about a third of the whistle. The share stays
    // below 1, so the sine isn't negative and its root exists.
    const double level = std::pow(std::sin(std::numbers::pi * std::pow(share, 0.6)), 1.5);
    sound[i] = static_cast<float>(level * (std::sin(phase) + 0.12 * std::sin(2 * phase)));
  }
  return sound;
}

Signal Things::voice(double hz, double seconds, bool sung, Random& random) {
  Signal sound(samples_in(seconds));
  std::array<Filter, 3> mouth{Filter(500, 0.18), Filter(1500, 0.12), Filter(2500, 0.1)};
  Vowel vowel = kVowels[3];
  Vowel next = vowel;
  double phase = 0;
  double pitch = hz;
  double next_pitch = hz;
  double begin = 0;  // of the syllable
  double end = 0;
  double strength = 0;
  double hiss = 0;
  float loud = 0;
  for (size_t i = 0; i < sound.size(); ++i) {
    const double time = static_cast<double>(i) / kRate;
    // Since end starts at 0, the first sample already opens a syllable and sets all that the rest
    // relies on.
    if (time >= end) {
      begin = time;
      end = time + (sung ? 0.9 + 1.4 * random.next() : 0.11 + 0.17 * random.next());
      // Speech picks from all five vowels, song from the last three. A draw stays below 1, so the
      // index can't run past the table.
      next = kVowels[static_cast<size_t>((sung ? 3 : 5) * random.next()) + (sung ? 2 : 0)];
      // A sentence falls, and stresses a word now and then. People also think before the next one.
      next_pitch = sung ? hz : hz * (1.14 - 0.28 * time / seconds + 0.22 * (random.next() - 0.5));
      // About one spoken syllable in six is silent, and its hiss with it; song has no such gaps.
      strength = sung || random.next() > 0.16 ? 0.5 + 0.5 * random.next() : 0;
      hiss = !sung && random.next() < 0.45 ? strength : 0;
    }
    if (i % 32 == 0) {
      for (size_t part = 0; part < 3; ++part) {
        // This happens 1500 times a second, so a spoken vowel covers most of its way in about 22
        // milliseconds, a sung one in about 220.
        vowel[part] += (next[part] - vowel[part]) * (sung ? 0.003 : 0.03);
        mouth[part].tune(vowel[part]);
      }
      pitch += (next_pitch - pitch) * 0.015;
      // The lips close between two syllables.
      const double share = (time - begin) / (end - begin);
      const double open =
          sung ? 1 : std::pow(std::sin(std::numbers::pi * std::min(1.0, share)), 0.7);
      loud = static_cast<float>(strength * open);
    }
    phase += pitch * (1 + (sung ? 0.006 * std::sin(kTurn * 4.9 * time) : 0)) / kRate;
    if (phase >= 1) phase -= 1;
    // The falling square averages a third over a turn; taking that off leaves the buzz without a
    // constant offset. The phase counts turns here, not radians.
    const auto throat = static_cast<float>((1 - phase) * (1 - phase) - 0.333);
    const auto teeth = static_cast<float>(hiss * std::exp(-(time - begin) / 0.025));
    const double edge =
        std::min({1.0, time / (sung ? 0.7 : 0.05), (seconds - time) / (sung ? 1.2 : 0.08)});
    float out = 0;
    for (size_t part = 0; part < 3; ++part) {
      constexpr float kShares[] = {0.75f, 0.4f, 0.2f};
      mouth[part].take(loud * throat + (part == 2 ? 1.5f * teeth * random.noise() : 0));
      out += kShares[part] * mouth[part].band;
    }
    sound[i] = static_cast<float>(edge) * out;
  }
  return sound;
}
