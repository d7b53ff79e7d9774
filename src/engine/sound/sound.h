#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "engine/sound/sound_reader.h"

// A sound that any number of players can play. Long ones are kept as their file and decoded while
// they play.
class Sound {
 public:
  virtual ~Sound() = default;

  // The Ogg Vorbis, WAV or MP3 file in the resource folder, or nothing if it can't be read.
  static std::shared_ptr<const Sound> load(const std::string& path);
  // The same from a file's content.
  static std::shared_ptr<const Sound> read(std::string file);
  // A sound made in memory, with one channel.
  static std::shared_ptr<const Sound> make(const std::vector<int16_t>& samples, int rate);

  virtual std::unique_ptr<SoundReader> open() const = 0;
  // In seconds; 0 if that isn't known.
  double length() const;
};
