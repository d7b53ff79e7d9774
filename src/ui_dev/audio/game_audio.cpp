/*
 * Turns what the screen reports into requests and volumes for three looping layers and some single
 * players. sync_context() resolves a scene, hands its cues to the music and ambience channels,
 * sets the levels and then plays the sounds for a change of page or place. While a fight is shown,
 * update_playback() judges the danger from snapshots instead of the model. Both call set_levels(),
 * which works out the volumes anew from _scene, _critical, _playback_complete and _previewing, so
 * a change to one of these is heard after its next call.
 */
#include "ui_dev/audio/game_audio.h"

#include <algorithm>

#include "core/loop.h"

namespace {

using Cue = AudioCueCatalog::Cue;

constexpr char kDanger[] = "danger_pulse";
constexpr double kPreviewSeconds = 15;
constexpr float kSilence = -80;

}  // namespace

GameAudio::GameAudio()
    : effect_players{SoundPlayer(Bus::kSfx), SoundPlayer(Bus::kSfx), SoundPlayer(Bus::kSfx),
                     SoundPlayer(Bus::kSfx)},
      music_channel(add<AudioLoopChannel>(Bus::kMusic)),
      ambience_channel(add<AudioLoopChannel>(Bus::kAmbience)),
      danger_channel(add<AudioLoopChannel>(Bus::kMusic)),
      _sounds(add<CueSounds>()) {
  set_name("GameAudio");
}

void GameAudio::ready() {
  click_player.set_sound(stream_for("ui_click"));
  click_player.set_volume(SoundPlayer::volume_of(AudioCueCatalog::gain_of("ui_click", 0)));
  preview_player.on_end = [this] { stop_preview(); };
  result_player.on_end = [this] { result_finished(); };
  _sounds.arrived.connect([this](const std::string& path) { take_arrived(path); });
}

// Plays what was asked for before its file had come. Who was asked remembers that, and would take a
// second request for the same cue as already done.
void GameAudio::take_arrived(const std::string& path) {
  const auto is_from_it = [&](const std::string& cue) {
    const Cue* const found = AudioCueCatalog::find(cue);
    return found && found->path == path;
  };
  // Has to come first, or stream_for() would give back the remembered miss.
  _sounds.forget(path);
  if (is_from_it("ui_click")) click_player.set_sound(stream_for("ui_click"));
  for (AudioLoopChannel* const channel : {&music_channel, &ambience_channel, &danger_channel}) {
    // A copy, since forget_request() clears the original.
    const std::string cue = channel->requested_cue;
    if (!is_from_it(cue)) continue;
    channel->forget_request();
    request(*channel, cue, 1.6);
  }
}

void GameAudio::request(AudioLoopChannel& channel, const std::string& cue, double seconds) {
  // Tested here as well, so that no sound is looked up for a cue that is already asked for.
  if (channel.requested_cue != cue) channel.request(cue, stream_for(cue), seconds);
}

void GameAudio::set_music(const std::string& cue, double seconds) {
  if (cue == _music_cue) return;
  _music_cue = cue;
  request(music_channel, cue, seconds);
}

void GameAudio::sync_context(const std::string& shell_page, const Value& model, bool battle_playing,
                             const std::string& surface, const Value& meta_cycle) {
  if (shell_page != "settings") stop_preview();
  const Value run = model["document"];
  // _run_id still holds the run of the last call; play_changes() needs that too and replaces it at
  // its end.
  if (run.text("run_id") != _run_id) {
    _receipt_id.clear();
    _finished_battle.clear();
    _critical = false;
  }
  const std::string battle_id = run["battle_in_progress"].text("battle_id");
  // A different id, also an empty one, ends what was known of the last fight.
  if (battle_id != _battle_id) {
    _playback_complete = false;
    _critical = false;
    _battle_id = battle_id;
  }
  // A fight whose last step was shown counts as over, even if the caller still says it is playing.
  const bool playing = battle_playing && !_playback_complete;
  const AudioScene scene = AudioSceneRules::resolve(shell_page, model, playing, meta_cycle);
  if (!scene.hold) {
    // Settings opened before anything else have no scene to hold, so they get the title's.
    adopt(scene, model, battle_playing);
  } else if (!_scene) {
    _scene = AudioSceneRules::resolve("main", {}, false);
    set_music(_scene->music);
  }
  set_levels();
  play_changes(shell_page, model, surface);
}

void GameAudio::adopt(const AudioScene& scene, const Value& model, bool battle_playing) {
  constexpr double kAmbienceFade = 2.2;
  _scene = scene;
  set_music(scene.music, scene.fade);
  request(ambience_channel, scene.ambience, kAmbienceFade);
  if (!scene.live) {
    _critical = false;
  } else if (!battle_playing) {
    // Reached only when the caller shows no fight. Until then the snapshots decide, even after the
    // last step.
    const Value prince = AudioSceneRules::chapter_of(model)["prince"];
    judge_health(prince.integer("current_hp"), prince.integer("max_hp"));
  }
}

// Lets a page turn when another one is shown, and steps be heard when the prince is elsewhere.
void GameAudio::play_changes(const std::string& shell_page, const Value& model,
                             const std::string& surface) {
  const std::string surface_key = shell_page + "/" + surface;
  // The first page has nothing before it and stays silent.
  if (!_surface_key.empty() && surface_key != _surface_key) play_sfx("page");
  _surface_key = surface_key;

  std::string location_key = AudioSceneRules::chapter_of(model).text("location_id");
  const Value exploration = AudioSceneRules::exploration_of(model);
  if (!exploration.empty()) {
    location_key += "/" + exploration.text("exploration_id") + "/" +
                    exploration.text("current_room_instance_id");
  }
  const std::string run_id = model["document"].text("run_id");
  // Another run or a title page changes the place without a step; the new place is stored all the
  // same.
  const bool same_run = shell_page.empty() && run_id == _run_id;
  if (same_run && !_location_key.empty() && location_key != _location_key) play_sfx("move");
  _run_id = run_id;
  _location_key = location_key;
}

// Danger begins at a quarter of the health, and is over only when there is clearly more.
void GameAudio::judge_health(int64_t hp, int64_t max_hp) {
  // Of 100, 25 begins it, 30 leaves it as it was and 40 ends it, so health near one limit doesn't
  // switch the danger on and off. Health of zero or less counts as a share of 1 and ends it.
  constexpr double kBegins = 0.25;
  constexpr double kEnds = 0.4;
  const double share =
      hp <= 0 || max_hp <= 0 ? 1 : static_cast<double>(hp) / static_cast<double>(max_hp);
  if (share <= kBegins) _critical = true;
  if (share >= kEnds) _critical = false;
}

// Brings all layers to how loud they should be to each other now.
void GameAudio::set_levels() {
  const AudioScene scene = _scene.value_or(AudioScene());
  // Quietens the danger once the last step is shown, before sync_context() brings another scene.
  const bool ended = scene.battle && _playback_complete;
  const bool danger = scene.live && (_critical || scene.tension) && !ended && !_previewing;
  request(danger_channel, danger ? kDanger : "", danger ? 0.7 : 1.3);
  danger_channel.target_gain = SoundPlayer::volume_of(_critical ? -6 : -13);
  if (_previewing) {
    // Neither ducked nor scaled by the scene, so the preview has the cue's own level.
    music_channel.target_gain = SoundPlayer::volume_of(
        AudioCueCatalog::gain_of(_music_cue, AudioCueCatalog::gain_of("menu", 0)));
    ambience_channel.target_gain = 0;
    return;
  }
  // Both factors can meet: 0.72 * 0.65 = 0.468. The ambience isn't ducked.
  const float ducked = (danger ? 0.72f : 1) * (result_player.playing() ? 0.65f : 1);
  music_channel.target_gain =
      SoundPlayer::volume_of(AudioCueCatalog::gain_of(_music_cue, -3)) * scene.music_scale * ducked;
  ambience_channel.target_gain =
      SoundPlayer::volume_of(AudioCueCatalog::gain_of(scene.ambience, -22)) * scene.ambience_scale;
}

void GameAudio::begin_playback(const std::string& battle_id) {
  // Set here so that the snapshots match. Showing the same fight again starts afresh too, which
  // sync_context() couldn't tell from the id.
  _battle_id = battle_id;
  _playback_complete = false;
  _finished_battle.clear();
  _critical = false;
}

void GameAudio::update_playback(const Value& snapshot) {
  // Needs sync_context() to have adopted a fight's scene before; earlier snapshots and those of
  // other fights are dropped.
  if (!_scene || !_scene->battle || snapshot.text("battle_id") != _battle_id) return;
  _playback_complete = snapshot.flag("complete");
  if (_playback_complete) {
    _critical = false;
    _scene->tension = false;
  } else {
    for (const Value& unit : snapshot["units"]) {
      if (unit.text("team") != "player" || unit.text("definition_id") != "unit_ch1_prince")
        continue;
      judge_health(unit.integer("hp"), unit.integer("max_hp"));
      break;
    }
  }
  set_levels();
}

bool GameAudio::play_preview() {
  if (_previewing) return true;
  // The channel's music is used where some is playing; else the menu's is played on its own.
  _standalone = !music_channel.dominant_player()->playing();
  if (_standalone) {
    const std::shared_ptr<const Sound> sound = stream_for("menu");
    if (!sound) return false;
    preview_player.set_sound(sound);
    _preview_db = kSilence;
    preview_player.set_volume(SoundPlayer::volume_of(kSilence));
    preview_player.play();
    fade_preview(AudioCueCatalog::gain_of("menu", 0));
  }
  // Set before set_levels(), which reads it, and after the failing return, which thus leaves
  // nothing to undo.
  _previewing = true;
  set_levels();
  _preview_end = loop().after(kPreviewSeconds, [this] { stop_preview(); });
  return true;
}

void GameAudio::stop_preview() {
  if (!_previewing) return;
  _previewing = false;
  // Else the timer of this preview could cut short the next one.
  _preview_end.call_off();
  if (_standalone) fade_preview(kSilence, [this] { preview_player.stop(); });
  set_levels();
}

void GameAudio::fade_preview(float to, std::function<void()> then) {
  // Stopped first, as it moves the same level. The new one starts from there, so a preview that is
  // stopped halfway in turns back without a jump.
  _preview_fade.stop();
  _preview_fade = animate();
  _preview_fade.pass(_preview_db, to, 0.25, ease::linear, [this](float level) {
    _preview_db = level;
    preview_player.set_volume(SoundPlayer::volume_of(level));
  });
  if (then) _preview_fade.then(std::move(then));
}

void GameAudio::stop_all() {
  // Comes before the channels, since its set_levels() may ask for the danger layer. The fade it
  // begins is stopped at once.
  stop_preview();
  _preview_fade.stop();
  preview_player.stop();
  for (AudioLoopChannel* const channel : {&music_channel, &ambience_channel, &danger_channel}) {
    channel->stop_all();
  }
  for (SoundPlayer& player : effect_players) player.stop();
  click_player.stop();
  result_player.stop();
  // With _music_cue empty, set_music() accepts the same cue again; the empty keys keep the next
  // page and place silent.
  for (std::string* const text : {&_pending_result, &_music_cue, &_battle_id, &_finished_battle,
                                  &_run_id, &_location_key, &_surface_key, &_receipt_id}) {
    text->clear();
  }
  _scene.reset();
  _critical = _playback_complete = false;
  _started.clear();
}

Value GameAudio::audio_state() const {
  const AudioScene scene = _scene.value_or(AudioScene());
  return Object{{"music", _music_cue},
                {"scene", Object{{"music", scene.music},
                                 {"ambience", scene.ambience},
                                 {"live", scene.live},
                                 {"battle", scene.battle},
                                 {"tension", scene.tension},
                                 {"music_scale", scene.music_scale},
                                 {"ambience_scale", scene.ambience_scale},
                                 {"fade", scene.fade},
                                 {"hold", scene.hold}}},
                {"critical", _critical},
                {"previewing", _previewing},
                {"music_channel", music_channel.state()},
                {"ambience_channel", ambience_channel.state()},
                {"danger_channel", danger_channel.state()},
                {"cache_size", _sounds.size()},
                {"battle_id", _battle_id}};
}
