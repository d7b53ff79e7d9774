#include "engine/sound/vorbis_reader.h"

#define STB_VORBIS_HEADER_ONLY
#include <stb_vorbis.h>

#include <algorithm>
#include <utility>

std::unique_ptr<VorbisReader> VorbisReader::open(std::shared_ptr<const std::string> file) {
  const auto* const bytes = reinterpret_cast<const uint8_t*>(file->data());
  stb_vorbis* const decoder =
      stb_vorbis_open_memory(bytes, static_cast<int>(file->size()), nullptr, nullptr);
  if (!decoder) return nullptr;
  return std::unique_ptr<VorbisReader>(new VorbisReader(std::move(file), decoder));
}

VorbisReader::VorbisReader(std::shared_ptr<const std::string> file, stb_vorbis* decoder)
    : file_(std::move(file)),
      decoder_(decoder),
      count_(stb_vorbis_stream_length_in_samples(decoder)),
      rate_(static_cast<int>(stb_vorbis_get_info(decoder).sample_rate)) {}

VorbisReader::~VorbisReader() {
  stb_vorbis_close(decoder_);
}

size_t VorbisReader::read(float* pairs, size_t count) {
  size_t done = 0;
  while (done < count) {
    const int given = stb_vorbis_get_samples_float_interleaved(
        decoder_, 2, pairs + 2 * done, static_cast<int>(2 * (count - done)));
    if (given <= 0) break;
    done += static_cast<size_t>(given);
  }
  return done;
}

void VorbisReader::seek(int64_t pair) {
  stb_vorbis_seek(decoder_, static_cast<unsigned>(std::clamp<int64_t>(pair, 0, count_)));
}
