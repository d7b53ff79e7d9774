#pragma once

#include <array>
#include <functional>
#include <memory>

#include "engine/sound/mixer.h"
#include "engine/sound/sound.h"

// Plays one sound at a time.
class SoundPlayer {
 public:
  explicit SoundPlayer(Bus bus);
  SoundPlayer(const SoundPlayer&) = delete;
  ~SoundPlayer();

  // What it plays next; what it plays now stops.
  void set_sound(std::shared_ptr<const Sound> sound);
  const std::shared_ptr<const Sound>& sound() const { return sound_; }

  // Begins at a time in seconds; without a sound nothing happens.
  void play(double from = 0);
  void stop();
  void seek(double to);
  void set_paused(bool paused);
  bool paused() const { return paused_; }
  // True also while it is paused.
  bool playing() const;
  // In seconds since the sound's beginning, also after a repetition.
  double position() const;

  void set_loops(bool loops);
  // From 0 to 1, or louder. It changes without a crack.
  void set_volume(float volume);
  float volume() const { return volume_; }
  static float volume_of(float decibels);

  // Called in the frame after the sound came to its end; not when it is stopped.
  std::function<void()> on_end;

 private:
  friend class Mixer;
  using Pair = std::array<float, 2>;

  void mix(float* pairs, size_t count, float bus_level);
  bool read_next();
  void go_to(double seconds);

  Bus bus_;
  std::shared_ptr<const Sound> sound_;
  bool paused_ = false;
  bool loops_ = false;
  float volume_ = 1;

  // The rest belongs to the mixer's thread as well, and is only touched under its lock.
  std::unique_ptr<SoundReader> reader_;  // while it plays
  std::array<Pair, 256> read_{};         // a piece that was read ahead
  size_t read_count_ = 0;
  size_t read_next_ = 0;
  int64_t next_pair_ = 0;  // of the sound
  Pair seam_{};        // from the sound's end to its beginning, which is closed little by little
  int seam_left_ = 0;  // pairs until then
  Pair before_{};      // the two pairs between which the next sample lies, and where
  Pair after_{};
  double way_ = 0;
  float level_ = -1;  // that was heard last; none before the first
  bool ended_ = false;
};
