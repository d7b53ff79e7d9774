#include "engine/sound/sound_player.h"

#include <algorithm>
#include <cmath>
#include <utility>

SoundPlayer::SoundPlayer(Bus bus) : bus_(bus) {
  mixer().add(this);
}

SoundPlayer::~SoundPlayer() {
  mixer().remove(this);
}

void SoundPlayer::set_sound(std::shared_ptr<const Sound> sound) {
  stop();
  sound_ = std::move(sound);
}

void SoundPlayer::play(double from) {
  std::unique_ptr<SoundReader> reader = sound_ ? sound_->open() : nullptr;
  const std::scoped_lock lock(mixer().mutex_);
  reader_ = std::move(reader);
  ended_ = false;
  level_ = -1;
  if (reader_) go_to(from);
}

void SoundPlayer::stop() {
  const std::scoped_lock lock(mixer().mutex_);
  reader_.reset();
  ended_ = false;
}

void SoundPlayer::seek(double to) {
  const std::scoped_lock lock(mixer().mutex_);
  if (reader_) go_to(to);
}

void SoundPlayer::set_paused(bool paused) {
  const std::scoped_lock lock(mixer().mutex_);
  paused_ = paused;
}

bool SoundPlayer::playing() const {
  const std::scoped_lock lock(mixer().mutex_);
  return reader_ != nullptr;
}

double SoundPlayer::position() const {
  const std::scoped_lock lock(mixer().mutex_);
  return reader_ ? static_cast<double>(next_pair_) / reader_->rate() : 0;
}

// Lets the sound begin anew whenever it ends.
void SoundPlayer::set_loops(bool loops) {
  const std::scoped_lock lock(mixer().mutex_);
  loops_ = loops;
}

void SoundPlayer::set_volume(float volume) {
  const std::scoped_lock lock(mixer().mutex_);
  volume_ = volume;
}

// The volume that many decibels are, 0 being as recorded.
float SoundPlayer::volume_of(float decibels) {
  return std::pow(10.0f, decibels / 20);
}

// Makes a time of the sound the next to be heard.
void SoundPlayer::go_to(double seconds) {
  next_pair_ = std::max<int64_t>(0, std::llround(seconds * reader_->rate()));
  reader_->seek(next_pair_);
  read_count_ = read_next_ = 0;
  seam_left_ = 0;
  before_ = after_ = {};
  way_ = 1;
}

// Reads the next pair of the sound, from its beginning again if it loops. Tells whether there is
// one. What was compressed doesn't end quite where it begins, which would crack.
bool SoundPlayer::read_next() {
  constexpr int kSeam = 480;
  if (read_next_ == read_count_) {
    read_next_ = 0;
    read_count_ = reader_->read(read_[0].data(), read_.size());
    if (read_count_ == 0 && loops_) {
      reader_->seek(0);
      next_pair_ = 0;
      read_count_ = reader_->read(read_[0].data(), read_.size());
      for (size_t side = 0; side < 2; ++side) seam_[side] = after_[side] - read_[0][side];
      seam_left_ = kSeam;
    }
    if (read_count_ == 0) return false;
  }
  before_ = std::exchange(after_, read_[read_next_++]);
  if (seam_left_ > 0) {
    const float share = static_cast<float>(seam_left_--) / kSeam;
    for (size_t side = 0; side < 2; ++side) after_[side] += share * seam_[side];
  }
  ++next_pair_;
  return true;
}

// Adds the next piece of the sound to what others play.
void SoundPlayer::mix(float* pairs, size_t count, float bus_level) {
  if (!reader_ || paused_) return;
  const double step = static_cast<double>(reader_->rate()) / Mixer::kRate;
  const float wanted = volume_ * bus_level;
  float level = level_ < 0 ? wanted : level_;
  const float change = (wanted - level) / static_cast<float>(count);
  for (size_t i = 0; i < count; ++i) {
    for (; way_ >= 1; way_ -= 1) {
      if (read_next()) continue;
      reader_.reset();
      ended_ = true;
      return;
    }
    const auto way = static_cast<float>(way_);
    for (size_t side = 0; side < 2; ++side) {
      pairs[2 * i + side] += level * (before_[side] + (after_[side] - before_[side]) * way);
    }
    way_ += step;
    level += change;
  }
  level_ = wanted;
}
