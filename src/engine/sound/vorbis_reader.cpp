/*
 * Decodes a Vorbis file held in memory with stb_vorbis and shifts both ends so that the last pair
 * and the first one meet. The constructor measures the gap between them once; each read then
 * decodes, bends by position and moves on. next_ and the decoder must stand at the same pair,
 * which seek() sees to.
 */
#include "engine/sound/vorbis_reader.h"

#define STB_VORBIS_HEADER_ONLY
#include <stb_vorbis.h>

#include <algorithm>
#include <utility>

std::unique_ptr<VorbisReader> VorbisReader::open(std::shared_ptr<const std::string> file) {
  const auto* const bytes = reinterpret_cast<const uint8_t*>(file->data());
  // The decoder reads these bytes in place, so the reader keeps the file for as long as the
  // decoder lives.
  stb_vorbis* const decoder =
      stb_vorbis_open_memory(bytes, static_cast<int>(file->size()), nullptr, nullptr);
  if (!decoder) return nullptr;
  return std::unique_ptr<VorbisReader>(new VorbisReader(std::move(file), decoder));
}

VorbisReader::VorbisReader(std::shared_ptr<const std::string> file, stb_vorbis* decoder)
    : file_(std::move(file)),
      decoder_(decoder),
      count_(stb_vorbis_stream_length_in_samples(decoder)),
      rate_(static_cast<int>(stb_vorbis_get_info(decoder).sample_rate)) {
  const Pair last = pair_at(count_ - 1);
  const Pair first = pair_at(0);
  for (size_t side = 0; side < gap_.size(); ++side) gap_[side] = first[side] - last[side];
  seek(0);
}

VorbisReader::~VorbisReader() {
  stb_vorbis_close(decoder_);
}

size_t VorbisReader::read(float* pairs, size_t count) {
  const size_t given = decode(pairs, count);
  // Needs next_ still at the first pair of this batch.
  bend(pairs, given);
  next_ += static_cast<int64_t>(given);
  return given;
}

size_t VorbisReader::decode(float* pairs, size_t count) {
  size_t done = 0;
  while (done < count) {
    // The size passed counts floats, the result counts pairs.
    const int given = stb_vorbis_get_samples_float_interleaved(
        decoder_, 2, pairs + 2 * done, static_cast<int>(2 * (count - done)));
    if (given <= 0) break;
    done += static_cast<size_t>(given);
  }
  return done;
}

VorbisReader::Pair VorbisReader::pair_at(int64_t place) {
  Pair pair{};
  seek(place);
  decode(pair.data(), 1);
  return pair;
}

// Closes half of the gap from each side, over a hundredth of a second.
void VorbisReader::bend(float* pairs, size_t count) const {
  const int64_t reach = rate_ / 100;
  for (size_t i = 0; i < count; ++i) {
    const int64_t after = next_ + static_cast<int64_t>(i);
    const int64_t before = count_ - 1 - after;
    if (after >= reach && before >= reach) continue;
    // At 44100 pairs a second reach is 441. The last pair weighs 441 and gains half the gap, the
    // first weighs -441 and loses half: ends at 0.2 and 0.6 both become 0.4.
    const int64_t weight =
        std::max<int64_t>(0, reach - before) - std::max<int64_t>(0, reach - after);
    const float share = static_cast<float>(weight) / static_cast<float>(2 * reach);
    for (size_t side = 0; side < gap_.size(); ++side) pairs[2 * i + side] += gap_[side] * share;
  }
}

void VorbisReader::seek(int64_t pair) {
  next_ = std::clamp<int64_t>(pair, 0, count_);
  stb_vorbis_seek(decoder_, static_cast<unsigned>(next_));
}
