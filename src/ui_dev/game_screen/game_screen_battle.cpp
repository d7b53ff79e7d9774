// How the game's screen shows a battle, step by step.
#include "core/loop.h"
#include "core/wait.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/game_screen.h"

namespace {

constexpr double kStep = 0.34;
constexpr double kLastLook = 0.45;  // at the finished battle

}  // namespace

void GameScreen::run_replay(bool runs) {
  pulse_ = runs ? loop().every(kStep, [this] { advance_replay(); }) : Booking();
}

// Shows what comes next in the battle.
void GameScreen::advance_replay() {
  BattleReplay& replay = game_->replay;
  if (!replay.loaded || game_->busy || replay.settling || replay.playback.is_paused()) return;
  const Value step = replay.playback.advance(false);
  if (!step.flag("ok")) {
    replay.error = step.text_or("error", step.text_or("code", "unknown"));
    run_replay(false);
    render();
    return;
  }
  const Value snapshot = step["snapshot"];
  audio_.update_playback(snapshot);
  audio_.playback_events(step["visual_events"], snapshot.flag("complete"), snapshot.text("winner"));
  replay.remember(step["visual_events"]);
  render();
  if (replay.playback.is_complete()) {
    run_replay(false);
    replay.settling = true;
    start(settle_battle());
  }
}

// Gives the run what the battle has brought, once the player has seen its end.
Task<> GameScreen::settle_battle() {
  const BattleReplay& replay = game_->replay;
  co_await seconds(kLastLook);
  while (in_flight_) co_await next_frame();
  if (!replay.loaded || !replay.playback.is_complete()) co_return;
  game_->send(BattleReplay::settlement(game_->model));
}
