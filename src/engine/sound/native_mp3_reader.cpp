#include <mpg123.h>

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

#include "engine/sound/mp3_reader.h"

namespace {

// The file's content, as the decoder reads it.
struct Stream {
  std::shared_ptr<const std::string> file;
  size_t place = 0;

  static ssize_t read(void* stream, void* target, size_t size) {
    auto& [file, place] = *static_cast<Stream*>(stream);
    const size_t given = std::min(size, file->size() - place);
    std::memcpy(target, file->data() + place, given);
    place += given;
    return static_cast<ssize_t>(given);
  }
  static off_t seek(void* stream, off_t offset, int from) {
    auto& [file, place] = *static_cast<Stream*>(stream);
    const auto size = static_cast<off_t>(file->size());
    const off_t start = from == SEEK_SET ? 0 : from == SEEK_CUR ? static_cast<off_t>(place) : size;
    if (start + offset < 0 || start + offset > size) return -1;
    place = static_cast<size_t>(start + offset);
    return start + offset;
  }
};

class NativeMp3Reader : public Mp3Reader {
 public:
  explicit NativeMp3Reader(std::shared_ptr<const std::string> file) : stream_{std::move(file)} {
    mpg123_param(decoder_, MPG123_ADD_FLAGS,
                 MPG123_FORCE_STEREO | MPG123_FORCE_FLOAT | MPG123_QUIET, 0);
    mpg123_replace_reader_handle(decoder_, Stream::read, Stream::seek, nullptr);
    int channels = 0;
    int form = 0;
    readable_ = !mpg123_open_handle(decoder_, &stream_) && !mpg123_scan(decoder_) &&
                !mpg123_getformat(decoder_, &rate_, &channels, &form);
  }
  ~NativeMp3Reader() override { mpg123_delete(decoder_); }

  bool readable() const { return readable_; }
  size_t read(float* pairs, size_t count) override {
    constexpr size_t kPair = 2 * sizeof(float);
    size_t done = 0;
    while (done < count * kPair) {
      size_t given = 0;
      const int result = mpg123_read(decoder_, reinterpret_cast<unsigned char*>(pairs) + done,
                                     count * kPair - done, &given);
      done += given;
      if (result != MPG123_OK && result != MPG123_NEW_FORMAT) break;
    }
    return done / kPair;
  }
  void seek(int64_t pair) override { mpg123_seek(decoder_, pair, SEEK_SET); }
  int64_t count() const override { return std::max<int64_t>(0, mpg123_length(decoder_)); }
  int rate() const override { return static_cast<int>(rate_); }

 private:
  Stream stream_;
  mpg123_handle* decoder_ = mpg123_new(nullptr, nullptr);
  bool readable_ = false;
  long rate_ = 0;
};

}  // namespace

std::unique_ptr<SoundReader> Mp3Reader::open(std::shared_ptr<const std::string> file) {
  auto reader = std::make_unique<NativeMp3Reader>(std::move(file));
  return reader->readable() ? std::move(reader) : nullptr;
}
