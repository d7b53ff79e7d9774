#pragma once

#include <memory>
#include <string>

#include "engine/sound/sound_reader.h"

struct stb_vorbis;

// Decodes an Ogg Vorbis file.
class VorbisReader : public SoundReader {
 public:
  // Gives nothing if the file can't be read.
  static std::unique_ptr<VorbisReader> open(std::shared_ptr<const std::string> file);
  ~VorbisReader() override;

  size_t read(float* pairs, size_t count) override;
  void seek(int64_t pair) override;
  int64_t count() const override { return count_; }
  int rate() const override { return rate_; }

 private:
  VorbisReader(std::shared_ptr<const std::string> file, stb_vorbis* decoder);

  std::shared_ptr<const std::string> file_;
  stb_vorbis* decoder_;
  int64_t count_;
  int rate_;
};
