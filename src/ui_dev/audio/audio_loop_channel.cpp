/*
 * Crossfades one layer of looping sound between two voices. A request goes to a voice that still
 * plays its cue, else to a free one, else it waits in _pending for the running fade to end.
 * frame() moves the layer's gain and the fade, and sets both volumes from their product. A voice
 * that has faded out is retired, which keeps its position for the next time.
 */
#include "ui_dev/audio/audio_loop_channel.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr float kInaudible = 0.00001f;
constexpr size_t kMostPositions = 16;
constexpr float kGainPerSecond = 1.4f;

}  // namespace

AudioLoopChannel::AudioLoopChannel(Bus bus) : players{SoundPlayer(bus), SoundPlayer(bus)} {
  for (SoundPlayer& player : players) player.set_loops(true);
  set_loudness();
}

void AudioLoopChannel::request(const std::string& cue, std::shared_ptr<const Sound> stream,
                               double seconds) {
  // The cue is kept even when its sound was missing, so a later request with the sound is ignored
  // until forget_request().
  if (cue == requested_cue) return;
  requested_cue = cue;
  _pending = {};
  schedule({cue, std::move(stream), seconds});
}

// Begins to bring a sound in, or has it wait while both voices are heard.
void AudioLoopChannel::schedule(const Request& request) {
  if (request.cue.empty() || !request.stream) {
    fade_to({0, 0}, request.seconds);
    return;
  }
  // A voice that is fading out with this cue is turned round from its present gain, so the cue
  // doesn't play twice.
  for (size_t voice = 0; voice < 2; ++voice) {
    if (cues[voice] != request.cue || !players[voice].playing()) continue;
    fade_to({voice == 0 ? 1.0f : 0.0f, voice == 1 ? 1.0f : 0.0f}, request.seconds);
    return;
  }
  for (size_t voice = 0; voice < 2; ++voice) {
    if (players[voice].playing() && gains[voice] > kInaudible) continue;
    // Retiring comes first: it saves the position under the old cue and puts the gain at 0, where
    // the new fade starts.
    retire(voice);
    cues[voice] = request.cue;
    players[voice].set_sound(request.stream);
    players[voice].play(position_of(request.cue, *request.stream));
    players[voice].set_paused(_paused);
    fade_to({voice == 0 ? 1.0f : 0.0f, voice == 1 ? 1.0f : 0.0f}, request.seconds);
    return;
  }
  // Both voices are heard only during a fade, as each fade has a target of zero; its end takes
  // this up.
  _pending = request;
}

void AudioLoopChannel::fade_to(std::array<float, 2> targets, double seconds) {
  _from = gains;
  _to = targets;
  // advance_fade() divides by this, so a fade of 0 seconds takes 0.01.
  _duration = std::max(0.01, seconds);
  _elapsed = 0;
  _fading = true;
}

void AudioLoopChannel::frame(double seconds) {
  if (_paused) return;
  const float most = kGainPerSecond * static_cast<float>(seconds);
  // With frames of 0.1 seconds, the way from 1 to 0.5 goes 0.86, 0.72, 0.58, 0.5.
  gain += std::clamp(target_gain - gain, -most, most);
  if (_fading) advance_fade(seconds);
  set_loudness();
}

void AudioLoopChannel::advance_fade(double seconds) {
  _elapsed += seconds;
  const auto way = static_cast<float>(std::min(1.0, _elapsed / _duration));
  // Starts and ends gently: a quarter of the time gives 0.0625 * 2.5 = 0.156 of the way, half of
  // it gives 0.5.
  const float share = way * way * (3 - 2 * way);
  for (size_t voice = 0; voice < 2; ++voice) {
    gains[voice] = _from[voice] + (_to[voice] - _from[voice]) * share;
  }
  if (_elapsed < _duration) return;
  _fading = false;
  for (size_t voice = 0; voice < 2; ++voice) {
    if (_to[voice] == 0) retire(voice);
  }
  // Emptied before the call, since schedule() may fill it again. A voice that was just retired is
  // free for it.
  if (!_pending.cue.empty()) schedule(std::exchange(_pending, {}));
}

void AudioLoopChannel::set_loudness() {
  constexpr float kSilence = 0.0001f;
  for (size_t voice = 0; voice < 2; ++voice) {
    players[voice].set_volume(std::max(kSilence, gains[voice] * gain));
  }
}

// Frees a voice, and remembers where its sound was.
void AudioLoopChannel::retire(size_t voice) {
  if (players[voice].playing() && !cues[voice].empty()) {
    keep_position(cues[voice], players[voice].position());
  }
  players[voice].set_sound(nullptr);
  cues[voice].clear();
  gains[voice] = 0;
}

void AudioLoopChannel::keep_position(const std::string& cue, double position) {
  // Taken out and put at the end, so that a cue has one entry and the 17th pushes out the one left
  // longest ago.
  std::erase_if(_positions, [&](const auto& kept) { return kept.first == cue; });
  _positions.emplace_back(cue, position);
  if (_positions.size() > kMostPositions) _positions.erase(_positions.begin());
}

double AudioLoopChannel::position_of(const std::string& cue, const Sound& stream) const {
  const auto kept = std::ranges::find(_positions, cue, &std::pair<std::string, double>::first);
  if (kept == _positions.end()) return 0;
  const double length = stream.length();
  // A position of 130 seconds in a sound of 60 goes on at 10.
  return length > 0 ? std::fmod(kept->second, length) : kept->second;
}

void AudioLoopChannel::set_paused(bool value) {
  _paused = value;
  for (SoundPlayer& player : players) player.set_paused(value);
}

void AudioLoopChannel::stop_all() {
  _pending = {};
  _fading = false;
  set_paused(false);
  requested_cue.clear();
  for (size_t voice = 0; voice < 2; ++voice) retire(voice);
  // After the voices, since retiring them stores positions.
  _positions.clear();
}

Value AudioLoopChannel::state() const {
  Value positions = Object();
  for (const auto& [cue, position] : _positions) positions.set(cue, position);
  return Object{{"requested", requested_cue},
                {"cues", Value::array({cues[0], cues[1]})},
                {"gains", Value::array({gains[0], gains[1]})},
                {"pending", _pending.cue},
                {"fading", _fading},
                {"paused", _paused},
                {"gain", gain},
                {"target_gain", target_gain},
                {"positions", positions}};
}
