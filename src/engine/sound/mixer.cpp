#include "engine/sound/mixer.h"

#include <algorithm>

#include "core/log.h"
#include "core/loop.h"
#include "engine/sound/sound_player.h"

namespace {

// How much the device asks for at once. The more it is, the later sounds are heard; but in the
// browser the game's frames hold up the mixer, and it has to last for a late one.
#ifdef __EMSCRIPTEN__
constexpr uint16_t kPairsAtOnce = 2048;
#else
constexpr uint16_t kPairsAtOnce = 1024;
#endif

}  // namespace

// The one mixer of the game.
Mixer& mixer() {
  static auto* const mixer = new Mixer;
  return *mixer;
}

void Mixer::open() {
  SDL_AudioSpec form{};
  form.freq = kRate;
  form.format = AUDIO_F32SYS;
  form.channels = 2;
  form.samples = kPairsAtOnce;
  form.userdata = this;
  form.callback = [](void* mixer, uint8_t* bytes, int size) {
    static_cast<Mixer*>(mixer)->answer_device(reinterpret_cast<float*>(bytes),
                                              static_cast<size_t>(size) / (2 * sizeof(float)));
  };
  SDL_InitSubSystem(SDL_INIT_AUDIO);
  device_ = SDL_OpenAudioDevice(nullptr, false, &form, nullptr, 0);
  if (!device_) Log::info(std::string("There is no sound: ") + SDL_GetError());
  SDL_PauseAudioDevice(device_, false);
}

void Mixer::set_volume(Bus bus, float volume) {
  const std::scoped_lock lock(mutex_);
  volumes_[static_cast<size_t>(bus)] = volume;
}

// Silences a bus and keeps its volume.
void Mixer::set_muted(Bus bus, bool muted) {
  const std::scoped_lock lock(mutex_);
  muted_[static_cast<size_t>(bus)] = muted;
}

// How loud a bus is in the end.
float Mixer::level(Bus bus) const {
  const float master = muted(Bus::kMaster) ? 0 : volume(Bus::kMaster);
  if (bus == Bus::kMaster) return master;
  return muted(bus) ? 0 : master * volume(bus);
}

void Mixer::mix(float* pairs, size_t count) {
  std::fill_n(pairs, 2 * count, 0.0f);
  const std::scoped_lock lock(mutex_);
  for (SoundPlayer* const player : players_) player->mix(pairs, count, level(player->bus_));
}

// Gives the device what it asks for. After a silence, as before the first touch of a page, a sound
// that is long under way comes in softly instead of with full force.
void Mixer::answer_device(float* pairs, size_t count) {
  constexpr uint64_t kSilence = 1000;
  constexpr float kEntry = 1.0f / (0.6f * kRate);
  const uint64_t now = SDL_GetTicks64();
  if (now - std::exchange(last_answer_, now) > kSilence) entry_ = 0;
  mix(pairs, count);
  for (size_t i = 0; i < count && entry_ < 1; ++i) {
    pairs[2 * i] *= entry_;
    pairs[2 * i + 1] *= entry_;
    entry_ += kEntry;
  }
  const std::scoped_lock lock(mutex_);
  was_heard_ = true;
}

// Hears a player from now on, and begins to tell players of the ends of their sounds.
void Mixer::add(SoundPlayer* player) {
  const std::scoped_lock lock(mutex_);
  players_.push_back(player);
  if (!each_frame_.pending()) {
    each_frame_ = loop().each_frame([this](double seconds) { advance(seconds); });
  }
}

// Forgets a player that goes.
void Mixer::remove(SoundPlayer* player) {
  const std::scoped_lock lock(mutex_);
  std::erase(players_, player);
}

// Lets sounds that nobody hears go on, and tells the players whose sound has ended.
void Mixer::advance(double seconds) {
  constexpr double kPatience = 0.25;  // a device asks several times in this time
  unheard_seconds_ = std::exchange(was_heard_, false) ? 0 : unheard_seconds_ + seconds;
  if (!device_ || unheard_seconds_ > kPatience) {
    std::array<float, 2048> unheard;
    auto left = static_cast<size_t>(std::exchange(unheard_seconds_, 0) * kRate + 0.5);
    while (left > 0) {
      const size_t count = std::min(left, unheard.size() / 2);
      mix(unheard.data(), count);
      left -= count;
    }
  }
  // A player that is told may end itself or others.
  while (const SoundPlayer* const ended = take_ended()) {
    if (const std::function<void()> tell = ended->on_end) tell();
  }
}

// Gives a player whose sound has ended since the last time, if there is one.
SoundPlayer* Mixer::take_ended() {
  const std::scoped_lock lock(mutex_);
  for (SoundPlayer* const player : players_) {
    if (std::exchange(player->ended_, false)) return player;
  }
  return nullptr;
}
