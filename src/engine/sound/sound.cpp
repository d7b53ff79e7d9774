#include "engine/sound/sound.h"

#include <SDL.h>

#include <algorithm>
#include <utility>

#include "core/host.h"
#include "engine/sound/mp3_reader.h"
#include "engine/sound/vorbis_reader.h"

namespace {

using Samples = std::vector<float>;  // left and right in turn

// Reads samples that lie in memory.
class SampleReader : public SoundReader {
 public:
  SampleReader(std::shared_ptr<const Samples> samples, int rate)
      : samples_(std::move(samples)), rate_(rate) {}

  size_t read(float* pairs, size_t count) override {
    const size_t given = std::min(count, samples_->size() / 2 - next_);
    std::copy_n(samples_->data() + 2 * next_, 2 * given, pairs);
    next_ += given;
    return given;
  }
  void seek(int64_t pair) override {
    next_ = static_cast<size_t>(std::clamp<int64_t>(pair, 0, count()));
  }
  int64_t count() const override { return static_cast<int64_t>(samples_->size() / 2); }
  int rate() const override { return rate_; }

 private:
  std::shared_ptr<const Samples> samples_;
  int rate_;
  size_t next_ = 0;
};

class SampledSound : public Sound {
 public:
  SampledSound(Samples samples, int rate)
      : samples_(std::make_shared<Samples>(std::move(samples))), rate_(rate) {}
  std::unique_ptr<SoundReader> open() const override {
    return std::make_unique<SampleReader>(samples_, rate_);
  }

 private:
  std::shared_ptr<const Samples> samples_;
  int rate_;
};

// A file that is decoded anew by each reader.
template <typename Reader>
class CompressedSound : public Sound {
 public:
  explicit CompressedSound(std::shared_ptr<const std::string> file) : file_(std::move(file)) {}
  std::unique_ptr<SoundReader> open() const override { return Reader::open(file_); }

 private:
  std::shared_ptr<const std::string> file_;
};

// Reads a WAV file of any common form, or gives nothing.
std::shared_ptr<const Sound> read_wav(const std::string& file) {
  SDL_AudioSpec form{};
  uint8_t* bytes = nullptr;
  uint32_t size = 0;
  SDL_RWops* const stream = SDL_RWFromConstMem(file.data(), static_cast<int>(file.size()));
  if (!SDL_LoadWAV_RW(stream, 1, &form, &bytes, &size)) return nullptr;
  SDL_AudioCVT change{};
  SDL_BuildAudioCVT(&change, form.format, form.channels, form.freq, AUDIO_F32SYS, 2, form.freq);
  std::vector<uint8_t> buffer(size_t{size} * static_cast<size_t>(std::max(1, change.len_mult)));
  std::copy_n(bytes, size, buffer.begin());
  SDL_FreeWAV(bytes);
  change.buf = buffer.data();
  change.len = static_cast<int>(size);
  change.len_cvt = change.len;
  if (SDL_ConvertAudio(&change)) return nullptr;
  const auto* const samples = reinterpret_cast<const float*>(buffer.data());
  const size_t count = static_cast<size_t>(change.len_cvt) / sizeof(float) / 2 * 2;
  return std::make_shared<SampledSound>(Samples(samples, samples + count), form.freq);
}

}  // namespace

std::shared_ptr<const Sound> Sound::load(const std::string& path) {
  const FileText file = host().resources->read(path);
  return file.ok() ? read(file.text.as_text()) : nullptr;
}

std::shared_ptr<const Sound> Sound::read(std::string file) {
  if (file.starts_with("RIFF")) return read_wav(file);
  const auto kept = std::make_shared<const std::string>(std::move(file));
  std::shared_ptr<const Sound> sound;
  if (kept->starts_with("OggS")) {
    sound = std::make_shared<CompressedSound<VorbisReader>>(kept);
  } else {
    sound = std::make_shared<CompressedSound<Mp3Reader>>(kept);
  }
  return sound->open() ? sound : nullptr;
}

std::shared_ptr<const Sound> Sound::make(const std::vector<int16_t>& samples, int rate) {
  Samples pairs;
  pairs.reserve(2 * samples.size());
  for (const int16_t sample : samples) pairs.insert(pairs.end(), 2, sample / 32768.0f);
  return std::make_shared<SampledSound>(std::move(pairs), rate);
}

double Sound::length() const {
  const std::unique_ptr<SoundReader> reader = open();
  return static_cast<double>(reader->count()) / reader->rate();
}
