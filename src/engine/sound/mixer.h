#pragma once

#include <SDL.h>

#include <array>
#include <cstdint>
#include <mutex>
#include <vector>

#include "core/booking.h"

class SoundPlayer;

// What a sound belongs to. The master's volume counts for all of them.
enum class Bus : uint8_t { kMaster, kMusic, kSfx, kAmbience };

// Mixes all sounds that play. Where there is no loudspeaker, or the browser doesn't allow any sound
// yet, they go on unheard, so everything that waits for their end goes on too.
class Mixer {
 public:
  // Begins to be heard.
  void open();

  // From 0 to 1, or louder.
  void set_volume(Bus bus, float volume);
  float volume(Bus bus) const { return volumes_[static_cast<size_t>(bus)]; }
  void set_muted(Bus bus, bool muted);
  bool muted(Bus bus) const { return muted_[static_cast<size_t>(bus)]; }

  // Gives the next so many pairs of samples, at 48000 a second.
  void mix(float* pairs, size_t count);

 private:
  friend class SoundPlayer;
  static constexpr int kRate = 48000;

  float level(Bus bus) const;
  void answer_device(float* pairs, size_t count);
  void add(SoundPlayer* player);
  void remove(SoundPlayer* player);
  void advance(double seconds);
  SoundPlayer* take_ended();

  std::mutex mutex_;  // the device asks for samples from a thread of its own
  std::vector<SoundPlayer*> players_;
  std::array<float, 4> volumes_{1, 1, 1, 1};
  std::array<bool, 4> muted_{};
  SDL_AudioDeviceID device_ = 0;
  bool was_heard_ = false;
  uint64_t last_answer_ = 0;  // in milliseconds
  float entry_ = 0;           // how far the sound has come in since it was last allowed
  double unheard_seconds_ = 0;
  Booking each_frame_;
};

Mixer& mixer();
