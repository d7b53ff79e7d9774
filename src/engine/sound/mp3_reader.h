#pragma once

#include <memory>
#include <string>

#include "engine/sound/sound_reader.h"

// Decodes an MP3 file, with the decoder that the system or the browser's build has.
class Mp3Reader : public SoundReader {
 public:
  // Gives nothing if the file can't be read.
  static std::unique_ptr<SoundReader> open(std::shared_ptr<const std::string> file);
};
