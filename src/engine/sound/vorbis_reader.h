#pragma once

#include <array>
#include <memory>
#include <string>

#include "engine/sound/sound_reader.h"

struct stb_vorbis;

// Decodes an Ogg Vorbis file. The encoder hears nothing of what comes after the end, so a sound
// that goes on from its beginning would tick there: its two ends are bent towards each other.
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
  using Pair = std::array<float, 2>;

  VorbisReader(std::shared_ptr<const std::string> file, stb_vorbis* decoder);
  size_t decode(float* pairs, size_t count);
  Pair pair_at(int64_t place);
  void bend(float* pairs, size_t count) const;

  std::shared_ptr<const std::string> file_;
  stb_vorbis* decoder_;
  int64_t count_;
  int rate_;
  int64_t next_ = 0;  // pair to be read
  Pair gap_{};        // from the last pair up to the first one
};
