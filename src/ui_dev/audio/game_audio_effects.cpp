/*
 * Turns the steps of a shown fight and the responses to commands into short sounds. Both ways lead
 * to play_sfx, which drops unknown cues and close repeats and then picks a player: the result
 * player for a level-up or a defeat, an idle effect player for the rest. A level-up that finds the
 * result player busy waits in _pending_result until result_finished takes it up.
 */
#include <algorithm>

#include "core/loop.h"
#include "services/documents/interaction_feedback.h"
#include "ui_dev/audio/game_audio.h"

namespace {

using Cue = AudioCueCatalog::Cue;
using Kind = AudioCueCatalog::Kind;

// What the steps of a fight sound like. What matters more comes first, since sounds of one file
// don't begin together.
struct Heard {
  std::string_view kind;
  const char* cue;

  // The motion type counts only for an "action": an action that moves as "magic" is heard as
  // magic, while a "damage" visual with the same motion is heard as a hit alone.
  bool is_heard_in(const Value& visual) const {
    const std::string& own = visual.text("visual_kind");
    return own == kind ||
           (own == "action" && kind == "magic" && visual.text("motion_type") == kind);
  }
};
constexpr Heard kHeard[] = {{"damage", "hit"},    {"healing", "heal"},  {"shield", "shield"},
                            {"resist", "resist"}, {"summon", "summon"}, {"magic", "magic"}};

// Has a player begin a cue's sound at the cue's level.
void begin(SoundPlayer& player, const std::string& cue, std::shared_ptr<const Sound> sound) {
  player.set_sound(std::move(sound));
  player.set_volume(SoundPlayer::volume_of(AudioCueCatalog::gain_of(cue, 0)));
  player.play();
}

}  // namespace

void GameAudio::playback_events(const Value& visuals, bool complete, const std::string& winner) {
  // Asks for a cue once per call, however many visuals share the kind: three of damage and one of
  // healing give one hit and one heal.
  for (const Heard& one : kHeard) {
    if (std::any_of(visuals.begin(), visuals.end(),
                    [&](const Value& visual) { return one.is_heard_in(visual); })) {
      play_sfx(one.cue);
    }
  }
  // Remembering the battle's id, whoever won, keeps a repeated call from sounding the defeat
  // twice.
  if (!complete || _battle_id.empty() || _finished_battle == _battle_id) return;
  _finished_battle = _battle_id;
  if (winner == "enemy") play_sfx("defeat");
}

void GameAudio::play_sfx(const std::string& cue) {
  constexpr double kApart = 0.09;
  const Cue* const found = AudioCueCatalog::find(cue);
  if (!found || found->kind != Kind::kSfx) return;
  const double now = loop().time();
  // Keyed by file and not by cue, so cues that share a file hold each other back. After a start at
  // 10.00, a request at 10.05 is dropped and one at 10.10 passes.
  const auto started = _started.find(found->path);
  if (started != _started.end() && now - started->second < kApart) return;
  _started[found->path] = now;
  std::shared_ptr<const Sound> sound = stream_for(cue);
  if (!sound) return;
  if (cue == "level_up" && result_player.playing()) {
    _pending_result = cue;
  } else if (cue == "level_up" || cue == "defeat") {
    play_result(cue);
  } else {
    const auto idle = std::ranges::find(effect_players, false, &SoundPlayer::playing);
    // With no idle player the effect is dropped, so that none already sounding is cut off.
    if (idle != effect_players.end()) begin(*idle, cue, std::move(sound));
  }
}

// Plays how something has ended, while the music steps back.
void GameAudio::play_result(const std::string& cue) {
  begin(result_player, cue, stream_for(cue));
  set_levels();
}

void GameAudio::result_finished() {
  // The slot is emptied before playing, or the same cue would start again each time the result
  // player finishes.
  const std::string next = std::exchange(_pending_result, "");
  if (!next.empty()) {
    play_result(next);
  } else {
    set_levels();
  }
}

void GameAudio::command_finished(const Value& response) {
  if (!response.flag("ok")) {
    play_sfx("denied");
    return;
  }
  const Value receipt = InteractionFeedback::pending(AudioSceneRules::chapter_of(response));
  const std::string id = receipt.text("id");
  // The same receipt may still be pending at later commands; its id keeps it from sounding again.
  if (id.empty() || id == _receipt_id) return;
  _receipt_id = id;
  if (receipt["after"].integer("level") > receipt["before"].integer("level")) {
    play_sfx("level_up");
  } else if (receipt_has_reward(receipt)) {
    play_sfx("reward");
  }
}

bool GameAudio::receipt_has_reward(const Value& receipt) {
  const Value before = receipt["before"];
  const Value after = receipt["after"];
  for (const char* const number : {"gold", "xp", "level"}) {
    if (after.integer(number) > before.integer(number)) return true;
  }
  // Compares sizes only, so one item exchanged for another is no reward.
  for (const char* const bag : {"inventory", "pending_loot"}) {
    for (const char* const items : {"artifact_ids", "equipment_ids"}) {
      if (after[bag][items].size() > before[bag][items].size()) return true;
    }
  }
  return false;
}
