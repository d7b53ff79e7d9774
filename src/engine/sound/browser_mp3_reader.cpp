#include <dr_mp3.h>

#include <utility>

#include "engine/sound/mp3_reader.h"

namespace {

class BrowserMp3Reader : public Mp3Reader {
 public:
  explicit BrowserMp3Reader(std::shared_ptr<const std::string> file) : file_(std::move(file)) {
    readable_ = drmp3_init_memory(&decoder_, file_->data(), file_->size(), nullptr);
    if (readable_) count_ = static_cast<int64_t>(drmp3_get_pcm_frame_count(&decoder_));
  }
  ~BrowserMp3Reader() override {
    if (readable_) drmp3_uninit(&decoder_);
  }

  bool readable() const { return readable_ && count_ > 0; }
  size_t read(float* pairs, size_t count) override {
    const size_t given = drmp3_read_pcm_frames_f32(&decoder_, count, pairs);
    if (decoder_.channels == 1) {
      for (size_t i = given; i-- > 0;) pairs[2 * i] = pairs[2 * i + 1] = pairs[i];
    }
    return given;
  }
  void seek(int64_t pair) override {
    drmp3_seek_to_pcm_frame(&decoder_, static_cast<drmp3_uint64>(pair));
  }
  int64_t count() const override { return count_; }
  int rate() const override { return static_cast<int>(decoder_.sampleRate); }

 private:
  std::shared_ptr<const std::string> file_;
  drmp3 decoder_{};
  bool readable_ = false;
  int64_t count_ = 0;
};

}  // namespace

std::unique_ptr<SoundReader> Mp3Reader::open(std::shared_ptr<const std::string> file) {
  auto reader = std::make_unique<BrowserMp3Reader>(std::move(file));
  return reader->readable() ? std::move(reader) : nullptr;
}
