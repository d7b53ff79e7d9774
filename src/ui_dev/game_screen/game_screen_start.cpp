// How the game's screen comes to its first page.
#include "core/host.h"
#include "core/loop.h"
#include "services/saves/web_persistence_bridge.h"
#include "services/text/filled_text.h"
#include "services/text/player_text.h"
#include "ui_dev/audio/game_audio.h"
#include "ui_dev/game_screen/button_texts.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/game_screen/saved_response.h"
#include "ui_dev/settings/game_preferences.h"
#include "ui_dev/ui_confirm_panel.h"

namespace {

using button_texts::kBack;
using button_texts::kPlayAnyway;

constexpr double kPatience = 20;

constexpr char kForgets[] = "session_only_confirmation_required";
constexpr char kTemporary[] = "text_code_ui_game_screen_start_d71c0ff41f4d";
constexpr char kForgetsText[] = "text_code_ui_game_screen_start_cdade26ad2aa";

constexpr char kNoContent[] = "text_code_ui_phase7_ui_8049138a2f00";
constexpr char kNoProfile[] = "text_code_ui_phase7_ui_7073f44fada6";
constexpr char kTooSlow[] = "text_code_ui_phase7_ui_9ea613a94869";
constexpr char kNotOpened[] = "text_code_ui_phase7_ui_13c2e8607e14";

// Whether the profile only opens for somebody who agrees to lose it again.
bool needs_consent(const Value& profile) {
  return profile.text("status") == kForgets;
}

// Why nothing of what is played now will last.
std::string reason_to_forget() {
  const std::string hindrance = WebPersistenceBridge::hindrance();
  return hindrance.empty() ? kForgetsText : hindrance;
}

}  // namespace

// Opens what the game is played with, and then the title.
Task<> GameScreen::start_up() {
  if (!open_content()) {
    redraw();
    co_return;
  }
  await_start();
  const Value profile = co_await services_->open_profile(false);
  if (profile.flag("ok")) {
    has_started_ = true;
    cycle = profile["cycle"];
    if (state.profile_error == kTooSlow) state.profile_error.clear();
  } else if (needs_consent(profile)) {
    has_started_ = true;
    state.profile_error = reason_to_forget();
  } else {
    const std::string reason =
        reason_of(profile, profile.text_or("status", profile.text_or("error", "unknown")));
    state.profile_error = filled_text(kNoProfile, {reason});
    state.damage = profile.text("status");
  }
  if (state.shell_page.empty()) {
    co_await refresh(true, true);
  } else {
    redraw();
  }
  if (needs_consent(profile)) ask_to_play_temporarily([this] { open_profile_again(true); });
  co_await check_storage();
  if (!state.storage_trouble.empty()) redraw();
}

// Nobody should hear only in the evening that his day can't be written down.
Task<> GameScreen::check_storage() {
  state.storage_trouble = storage_trouble(co_await services_->check_storage());
}

// Without its content the game never touches what the player has saved.
bool GameScreen::open_content() {
  has_content_ = has_content_ || services_->open().flag("ok");
  if (!has_content_) state.profile_error = kNoContent;
  return has_content_;
}

// Where the browser keeps nothing, the player has to know before he begins.
void GameScreen::ask_to_play_temporarily(std::function<void()> play) {
  UiConfirmPanel::open(dialogs, kTemporary, reason_to_forget(), kPlayAnyway, std::move(play),
                       kBack);
}

void GameScreen::open_profile_again(bool session_only_confirmed) {
  if (!open_content()) {
    redraw();
    return;
  }
  start(pump("recover", reopen_profile(session_only_confirmed), [this](Value answer) -> Task<> {
    if (!needs_consent(answer)) co_return co_await refresh(true, true);
    redraw();
    ask_to_play_temporarily([this] { open_profile_again(true); });
  }));
}

// Tells the player after a while that something is wrong, whatever it is.
void GameScreen::await_start() {
  watchdog_ = loop().after(kPatience, [this] {
    if (has_started_) return;
    state.profile_error = kTooSlow;
    redraw();
  });
}

void GameScreen::retry_profile() {
  open_profile_again(false);
}

void GameScreen::save_settings() {
  start(pump("settings", preferences.save_preferences(state.settings_draft),
             [this](Value answer) { return leave_settings(std::move(answer)); }));
}

// Goes back to the title, unless the settings could not be kept.
Task<> GameScreen::leave_settings(Value answer) {
  state.settings_error = answer.flag("ok") ? "" : answer.text("error");
  if (answer.flag("ok")) {
    audio.stop_preview();
    state.shell_page = "main";
  }
  redraw();
  co_return;
}

void GameScreen::leave_run() {
  start(pump("leave", put_run_aside(), [this](const Value&) { return refresh(true, true); }));
}

// Puts what is damaged aside first, or nothing new could be written. A journey that could not be
// read may be there again, and goes on then.
Task<Value> GameScreen::put_run_aside() {
  if (!state.damage.empty() && state.damage != "unplayable") {
    const Value found = co_await services_->answer({"ExplorationService.snapshot"});
    if (found.flag("ok")) {
      state.shell_page.clear();
      state.profile_error.clear();
      state.error.clear();
      co_return found;
    }
  }
  if (state.damage == "abandon_run") {
    const Value put_aside = co_await services_->answer({"SaveService.abandon_corrupt_run"});
    if (!put_aside.flag("ok")) {
      state.profile_error = reason_of(put_aside, kNotOpened);
      co_return put_aside;
    }
  }
  state.damage.clear();
  state.error.clear();
  model = Object{};
  co_return co_await change_profile("prepare", Object{});
}

// One that can be read again isn't put aside, and opens.
void GameScreen::reset_profile() {
  start(pump("reset", put_profile_aside(), [this](const Value&) { return refresh(true, false); }));
}

Task<Value> GameScreen::put_profile_aside() {
  const Value put_aside =
      co_await services_->answer({"SaveService.confirm_reset_corrupt_meta", {true}});
  cycle = Object{};
  const Value opened = co_await reopen_profile(false);
  if (!put_aside.flag("ok") && !opened.flag("ok")) {
    state.profile_error = reason_of(put_aside, kNotOpened);
  }
  co_return opened;
}

Task<Value> GameScreen::reopen_profile(bool session_only_confirmed) {
  // Whoever plays for now, or agrees to, would lose that.
  if (cycle.empty() && !session_only_confirmed) co_await WebPersistenceBridge::take_over();
  state.profile_error.clear();
  state.error.clear();
  const Value answer = co_await services_->open_profile(session_only_confirmed);
  if (answer.flag("ok")) {
    has_started_ = true;
  } else {
    state.profile_error =
        needs_consent(answer) ? reason_to_forget() : reason_of(answer, kNotOpened);
  }
  // What is not surely put aside yet can still be left.
  if (answer.text("step") != "quarantine_sync_pending") state.damage = answer.text("status");
  co_await check_storage();
  co_return answer;
}
