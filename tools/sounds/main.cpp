// Makes the sound of a score: make_sound SCORE TARGET.wav
//
// A score is a text: written music (see Tune), things that happen (see Happenings), or both, and
//   seconds 40          how long it lasts, where no music says so
//   loudness -20        as people hear it, in decibels below the loudest; see loudness_of
//   room 1.8 3000 -12   how many seconds it answers, up to which frequency, and how loud
//   once                it doesn't repeat
//   seed 7              other draws for all that is left to chance
// Each note and noise is worked out here; nothing is recorded. A sound for one ear alone is enough
// for what doesn't repeat.

#include <cstdint>
#include <fstream>

#include "happenings.h"
#include "line.h"
#include "scene.h"
#include "tune.h"

namespace {

struct Settings {
  double seconds = 0;
  double loudness = -20;
  double room_seconds = 1.5;
  double room_hz = 4000;
  double room_level = -10;
  bool repeats = true;
  uint64_t seed = 1;

  bool read(const Line& line) {
    const std::string& name = line.words[0];
    if (name == "seconds") {
      seconds = line.number_at(1);
    } else if (name == "loudness") {
      loudness = line.number_at(1);
    } else if (name == "room") {
      room_seconds = line.number_at(1);
      room_hz = line.number_at(2);
      room_level = line.number_at(3);
    } else if (name == "once") {
      repeats = false;
    } else if (name == "seed") {
      seed = static_cast<uint64_t>(line.number_at(1));
    } else {
      return false;
    }
    return true;
  }
};

template <class Number>
void put(std::string& bytes, Number number) {
  for (size_t i = 0; i < sizeof(Number); ++i) bytes += static_cast<char>(number >> 8 * i);
}

// Writes the samples as a WAV file with 16 bits for each.
bool write_wave(const std::string& path, const std::vector<const Signal*>& sides) {
  const auto channels = static_cast<uint16_t>(sides.size());
  std::string samples;
  for (size_t i = 0; i < sides[0]->size(); ++i) {
    for (const Signal* const side : sides) {
      put(samples, static_cast<uint16_t>(static_cast<int16_t>(std::lround(32767 * (*side)[i]))));
    }
  }
  std::string head = "RIFF";
  put(head, static_cast<uint32_t>(36 + samples.size()));
  head += "WAVEfmt ";
  put(head, uint32_t{16});
  put(head, uint16_t{1});
  put(head, channels);
  put(head, uint32_t{kRate});
  put(head, static_cast<uint32_t>(2 * channels * kRate));
  put(head, static_cast<uint16_t>(2 * channels));
  put(head, uint16_t{16});
  head += "data";
  put(head, static_cast<uint32_t>(samples.size()));
  std::ofstream file(path, std::ios::binary);
  file << head << samples;
  return file.good();
}

}  // namespace

int main(int argc, char** argv) {
  if (argc != 3) return 2;
  Settings settings;
  Tune tune;
  Happenings happenings;
  for (const Line& line : read_lines(argv[1])) {
    if (!settings.read(line) && !happenings.read(line) && !tune.read(line)) {
      line.fail("\"" + line.words[0] + "\" means nothing here");
    }
  }
  const double seconds = tune.seconds() > 0 ? tune.seconds() : settings.seconds;
  Random random(settings.seed);
  Scene scene(seconds, settings.repeats);
  tune.play(scene, random);
  happenings.play(scene, seconds, random);
  scene.finish(Room(settings.room_seconds, settings.room_hz), settings.room_level,
               settings.loudness);
  std::vector<const Signal*> sides{&scene.left()};
  if (settings.repeats) sides.push_back(&scene.right());
  return write_wave(argv[2], sides) ? 0 : 1;
}
