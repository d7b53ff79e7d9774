// How the game's screen shows a battle, step by step.
#include <algorithm>

#include "core/loop.h"
#include "core/wait.h"
#include "services/campaign/battle_revive_rules.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/settings/game_preferences.h"

namespace {

constexpr double kStep = 0.34;
constexpr double kLastLook = 0.45;  // at the finished battle

bool hurts(const Value& event) {
  return event.text("visual_kind") == "damage";
}

// Lets a paper tremble for a moment.
void shake(Control& paper) {
  constexpr Vec2 kAside{4, 0};
  constexpr double kSeconds = 0.04;
  paper.animate()
      .to(kShift, kAside, kSeconds)
      .to(kShift, -kAside, kSeconds)
      .to(kShift, {}, kSeconds);
}

}  // namespace

void GameScreen::run_replay(bool runs) {
  pulse_ = runs ? loop().every(kStep, [this] { advance_replay(); }) : Booking();
}

void GameScreen::advance_replay() {
  const bool rests = busy || state.speed_offer || replay.playback.is_paused();
  if (!replay.loaded || replay.settling || rests) return;
  const Value step = replay.playback.advance(false);
  if (!step.flag("ok")) {
    replay.error = step.text_or("error", step.text_or("code", "unknown"));
    run_replay(false);
    redraw();
    return;
  }
  const Value snapshot = step["snapshot"];
  const Value events = step["visual_events"];
  audio.update_playback(snapshot);
  audio.playback_events(events, snapshot.flag("complete"), snapshot.text("winner"));
  replay.remember(events);
  show_battle(*this);
  contract_.publish_battle(*this);
  if (!UiMotion::reduced_motion) animate_blows(events);
  if (replay.playback.is_complete()) {
    run_replay(false);
    replay.settling = true;
    start(settle_battle());
  }
}

void GameScreen::animate_blows(const Value& visual_events) {
  animate_battle(*this, visual_events, shell.battle_fx);
  if (dialog_ && preferences.values.flag("screen_shake") &&
      std::ranges::any_of(visual_events, hurts)) {
    shake(*dialog_);
  }
}

// Gives the run what the battle has brought, once the player has seen its end. A chapter's last
// battle that was lost may first be offered to him once more.
Task<> GameScreen::settle_battle() {
  co_await seconds(kLastLook);
  while (in_flight_) co_await next_frame();
  if (!replay.loaded || !replay.playback.is_complete()) co_return;
  co_await pump("settle", settle(), [this](Value answer) {
    return state.revive_offer ? refresh(true, false) : show_answer(std::move(answer));
  });
}

Task<Value> GameScreen::settle() {
  if (co_await read_profile() && BattleReviveRules::available(cycle, run())) {
    state.revive_offer = true;
    co_return Object{{"ok", true}};
  }
  co_return co_await act(BattleReplay::settlement(model));
}
