// How the game's screen has the player watch advertisements. The profile notes each before it
// begins, and grants its reward only with the outcome.
#include <tuple>
#include <utility>

#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/game_screen/pages/pages.h"
#include "ui_dev/game_screen/saved_response.h"

namespace {

constexpr char kFailed[] = "failed";
constexpr char kSpeed[] = "unlock_battle_speed";
constexpr char kNoAd[] = "text_code_ui_game_screen_ads_5375efe10218";
constexpr char kNotSaved[] = "text_code_ui_game_screen_ads_06f091275043";

}  // namespace

// Every request has the revision of the profile in its name, so the profile is read first.
Task<Value> GameScreen::request_ad(std::string placement) {
  if (!co_await read_profile()) co_return Object{{"ok", false}};
  // One is open at a time. If the older one cannot be settled, this one is refused.
  if (!state.speed_outcome.empty()) std::ignore = co_await save_speed();
  const std::string request =
      cycle.text("profile_id") + "/ad/" + std::to_string(cycle.integer("revision"));
  co_return co_await change_profile("ad_request",
                                    Object{{"reward_type", placement}, {"request_id", request}});
}

void GameScreen::watch_ad(std::string placement) {
  start(show_ad(std::move(placement)));
}

Task<> GameScreen::show_ad(std::string placement) {
  if (in_flight_ || !state.ad_request.empty() || !PlatformAds::available(placement)) co_return;
  state.shell_page.clear();
  state.ad_outcome.clear();
  co_await pump("ad_request", request_ad(placement),
                [this](const Value&) { return refresh(true, false); });
  if (state.ad_request.empty() || PlatformAds::mock_enabled()) co_return;
  state.ad_outcome = PlatformAds::instance ? co_await PlatformAds::instance->request_rewarded(
                                                 placement, state.ad_request)
                                           : kFailed;
  finish_ad();
}

// Tells the profile how it went. While that can't be saved, the request stays open.
void GameScreen::finish_ad() {
  if (state.ad_request.empty() || state.ad_outcome.empty()) return;
  send_profile("ad_callback",
               Object{{"request_id", state.ad_request}, {"outcome", state.ad_outcome}});
}

void GameScreen::offer_speed() {
  start(open_speed_offer());
}

// Has a battle stand still while its fastest speed is offered.
Task<> GameScreen::open_speed_offer() {
  if (in_flight_ || state.speed_offer || !replay.loaded || replay.settling ||
      !PlatformAds::available(kSpeed)) {
    co_return;
  }
  state.speed_offer = true;
  co_await pump("ad_request", request_speed(), [this](const Value&) -> Task<> {
    redraw();
    co_return;
  });
}

// The request has a name of its own, since the battle stays where it is.
Task<Value> GameScreen::request_speed() {
  if (state.speed_outcome == "success") co_return Object{{"ok", true}};  // it only has to be saved
  const Value answer = co_await request_ad(kSpeed);
  if (!answer.flag("ok")) state.profile_error = reason_of(answer, kNoAd);
  state.speed_request = std::exchange(state.ad_request, "");
  co_return answer;
}

void GameScreen::watch_speed_ad() {
  start(show_speed_ad());
}

Task<> GameScreen::show_speed_ad() {
  if (in_flight_ || state.speed_request.empty()) co_return;
  in_flight_ = true;
  std::string outcome = kFailed;
  if (PlatformAds::instance) {
    outcome = co_await PlatformAds::instance->request_rewarded(kSpeed, state.speed_request);
  }
  in_flight_ = false;
  co_await close_speed_offer(std::move(outcome));
}

void GameScreen::end_speed_offer(std::string outcome) {
  start(close_speed_offer(std::move(outcome)));
}

// Goes on with the battle once the profile has the outcome. Who has watched to the end may try to
// save that again; anybody else is not kept waiting.
Task<> GameScreen::close_speed_offer(std::string outcome) {
  if (in_flight_) co_return;
  const bool is_earned = outcome == "success";
  state.speed_outcome = std::move(outcome);
  co_await pump("ad_callback", save_speed(), [this, is_earned](Value answer) -> Task<> {
    if (answer.flag("ok") || !is_earned) {
      resume_battle();
    } else {
      redraw();
    }
    co_return;
  });
}

// The request itself has changed the profile, so that is read before.
Task<Value> GameScreen::save_speed() {
  co_await read_profile();
  const Value answer = co_await change_profile(
      "ad_callback", Object{{"request_id", state.speed_request}, {"outcome", state.speed_outcome}});
  if (!answer.flag("ok")) {
    state.profile_error = reason_of(answer, kNotSaved);
    co_return answer;
  }
  state.speed_request.clear();
  state.speed_outcome.clear();
  co_await read_profile();
  if (can_have_speed(*this, 6)) std::ignore = replay.playback.set_speed(6);
  co_return answer;
}

void GameScreen::resume_battle() {
  state.speed_offer = false;
  state.profile_error.clear();
  redraw();
  run_replay(replay.loaded && !replay.playback.is_complete());
}
