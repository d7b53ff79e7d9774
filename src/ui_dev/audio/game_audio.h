#pragma once

#include <array>
#include <map>
#include <memory>
#include <optional>
#include <string>

#include "core/booking.h"
#include "engine/sound/sound_player.h"
#include "engine/tree/node.h"
#include "ui_dev/audio/audio_cue_catalog.h"
#include "ui_dev/audio/audio_loop_channel.h"
#include "ui_dev/audio/audio_scene_rules.h"
#include "ui_dev/audio/cue_sounds.h"

// Plays all that is heard. The game's screen has one of these, made right after its
// GamePreferences, and only tells it what happens; what that sounds like is decided here and in the
// AudioSceneRules.
//
//   audio.sync_context(shell_page, model, battle_playing, surface, cycle);  // after each page
//   audio.begin_playback(battle_id);                  // a fight is shown from its beginning
//   audio.update_playback(snapshot);                  // with each of its steps, and then
//   audio.playback_events(visuals, complete, winner);
//   audio.command_finished(response);                 // after each command
//   audio.click_player.play();                        // under each button
//
// On the settings page play_preview() lets the music be heard as it is, until stop_preview().
class GameAudio : public Node {
 public:
  GameAudio();

  // Brings everything in line with what the screen shows: `surface` is the page within it.
  void sync_context(const std::string& shell_page, const Value& model, bool battle_playing,
                    const std::string& surface = "", const Value& meta_cycle = {});

  void begin_playback(const std::string& battle_id);
  // Takes the snapshot of a BattlePlaybackModel.
  void update_playback(const Value& snapshot);
  // Takes the visual events of one step; `winner` is "player", "enemy" or "".
  void playback_events(const Value& visuals, bool complete, const std::string& winner);

  void command_finished(const Value& response);

  // False when there is no music to be heard.
  bool play_preview();
  void stop_preview();

  void play_sfx(const std::string& cue);
  void set_music(const std::string& cue, double seconds = 1.6);
  // Silences everything and forgets what went on.
  void stop_all();

  std::shared_ptr<const Sound> stream_for(const std::string& cue) {
    return _sounds.stream_for(cue);
  }
  // Whether an action's receipt shows that the player has gained something.
  static bool receipt_has_reward(const Value& receipt);
  static std::string music_for(const std::string& shell_page, const Value& model,
                               bool battle_playing, const Value& cycle = {}) {
    return AudioSceneRules::resolve(shell_page, model, battle_playing, cycle).music;
  }
  // For diagnostics.
  Value audio_state() const;

  SoundPlayer click_player{Bus::kSfx};
  SoundPlayer preview_player{Bus::kMusic};
  SoundPlayer result_player{Bus::kSfx};
  std::array<SoundPlayer, 4> effect_players;
  AudioLoopChannel& music_channel;
  AudioLoopChannel& ambience_channel;
  AudioLoopChannel& danger_channel;

 protected:
  void ready() override;

 private:
  void adopt(const AudioScene& scene, const Value& model, bool battle_playing);
  void play_changes(const std::string& shell_page, const Value& model, const std::string& surface);
  void request(AudioLoopChannel& channel, const std::string& cue, double seconds);
  void take_arrived(const std::string& path);
  void judge_health(int64_t hp, int64_t max_hp);
  void set_levels();
  void play_result(const std::string& cue);
  void result_finished();
  void fade_preview(float to, std::function<void()> then = {});

  CueSounds& _sounds;
  std::map<std::string_view, double> _started;  // when each file was last begun

  std::string _music_cue;
  std::optional<AudioScene> _scene;
  bool _previewing = false;
  bool _standalone = false;  // the preview plays on its own, not in the music's channel
  float _preview_db = 0;
  Animation _preview_fade;
  Booking _preview_end;

  bool _critical = false;  // the prince may fall with the next blow
  bool _playback_complete = false;
  std::string _battle_id;
  std::string _finished_battle;  // whose end was already heard
  std::string _run_id;
  std::string _location_key;
  std::string _surface_key;
  std::string _receipt_id;
  std::string _pending_result;
};
