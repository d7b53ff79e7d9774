// How the game's screen has the player watch advertisements. The profile notes each before it
// begins, and grants its reward only with the outcome.
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/game_screen/game_screen.h"

namespace {

constexpr char kFailed[] = "failed";

}  // namespace

// Every request has the revision of the profile in its name, so the profile is read first.
Task<Value> GameScreen::request_ad(std::string placement) {
  if (!co_await read_profile()) co_return Object{{"ok", false}};
  const Value cycle = game_->cycle;
  const std::string request =
      cycle.text("profile_id") + "/ad/" + std::to_string(cycle.integer("revision"));
  co_return co_await change_profile("ad_request",
                                    Object{{"reward_type", placement}, {"request_id", request}});
}

Task<> GameScreen::watch_ad(std::string placement) {
  ScreenState& state = game_->state;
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
  const ScreenState& state = game_->state;
  if (state.ad_request.empty() || state.ad_outcome.empty()) return;
  game_->send_profile("ad_callback",
                      Object{{"request_id", state.ad_request}, {"outcome", state.ad_outcome}});
}
