#pragma once

#include <array>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <vector>

#include "core/value.h"
#include "engine/sound/sound_player.h"
#include "engine/tree/node.h"

// One layer of sound that goes on and on, such as the music. It changes to another sound without a
// gap, and a sound that comes back goes on where it was left.
//
//   auto& music = add<AudioLoopChannel>(Bus::kMusic);
//   music.request("journey", sound);    // fades over
//   music.target_gain = 0.5f;           // the whole layer gets softer
class AudioLoopChannel : public Node {
 public:
  explicit AudioLoopChannel(Bus bus = Bus::kMusic);

  // Has a sound be the one that is heard, after a fade. No cue or no sound asks for silence. Asking
  // twice for the same changes nothing.
  void request(const std::string& cue, std::shared_ptr<const Sound> stream, double seconds = 1.6);
  // Lets the same cue be asked for again, when its sound has only come now.
  void forget_request() { requested_cue.clear(); }
  // Holds everything where it is, fades too.
  void set_paused(bool value);
  void stop_all();

  // The one that is heard more.
  SoundPlayer* dominant_player() { return &players[gains[1] > gains[0] ? 1 : 0]; }
  // For diagnostics.
  Value state() const;

  std::array<SoundPlayer, 2> players;
  std::array<std::string, 2> cues;  // what they play; "" for one that is free
  std::array<float, 2> gains{};     // how far each is faded in
  std::string requested_cue;
  float gain = 1;         // of the whole layer
  float target_gain = 1;  // where that goes, step by step

 protected:
  void ready() override { set_working(true); }
  void frame(double seconds) override;

 private:
  struct Request {
    std::string cue;
    std::shared_ptr<const Sound> stream;
    double seconds = 0;
  };

  void schedule(const Request& request);
  void fade_to(std::array<float, 2> targets, double seconds);
  void advance_fade(double seconds);
  void retire(size_t voice);
  void keep_position(const std::string& cue, double position);
  double position_of(const std::string& cue, const Sound& stream) const;
  void set_loudness();

  std::array<float, 2> _from{};
  std::array<float, 2> _to{};
  double _duration = 0;
  double _elapsed = 0;
  bool _fading = false;
  bool _paused = false;
  Request _pending;                                        // until a voice is free; or none
  std::vector<std::pair<std::string, double>> _positions;  // where sounds were left, oldest first
};
