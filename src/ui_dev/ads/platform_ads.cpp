/*
 * Gives the game one way to ask for rewarded advertisements on several platforms. ready chooses
 * the route: on the portal a script in the page is asked and then polled, while on the other
 * supported platforms an installed provider answers by signals. request_rewarded allows one
 * request at a time and ends with "success", "cancelled" or "failed". The sound is off while
 * either platform_muted or the player's preference says so, which is why a change of
 * platform_muted is followed by apply_audio_policy.
 */
#include "ui_dev/ads/platform_ads.h"

#include <algorithm>
#include <utility>

#include "core/host.h"
#include "core/loop.h"
#include "core/wait.h"
#include "engine/sound/mixer.h"
#include "ui_dev/ads/native_rewarded_ad_provider.h"
#include "ui_dev/ads/tap_h5_rewarded_provider.h"

namespace {

constexpr double kPollSeconds = 0.05;
constexpr double kMostSeconds = 180;

bool is_on_portal() {
  return has_tag("web") && has_tag("crazygames");
}

bool is_on_h5() {
  return has_tag("web") && has_tag("taptap_h5");
}

// The page answers in text, so a condition holds only if it comes out as exactly "true".
bool page_says(const std::string& condition) {
  return host().page->evaluate(condition) == "true";
}

}  // namespace

PlatformAds::PlatformAds() {
  set_name("PlatformAds");
  set_never_paused(true);
}

bool PlatformAds::mock_enabled() {
  return has_tag("debug") && has_tag("ad_mock");
}

bool PlatformAds::speed_requires_ad() {
  return mock_enabled() ||
         ((is_on_portal() || is_on_h5()) && page_says("window.VELMOR_REWARDED_ADS===true"));
}

bool PlatformAds::available(const std::string& placement) {
  if (mock_enabled()) return true;
  if (instance && instance->provider_) return instance->provider_->is_available(placement);
  return is_on_portal() && page_says("VelmorPlatform.ready&&VelmorPlatform.adsEnabled");
}

void PlatformAds::update_h5_context(const Value& model) {
  if (!is_on_h5() || !instance) return;
  auto* const provider = dynamic_cast<TapH5RewardedProvider*>(instance->provider_.get());
  if (provider) provider->set_context_eligible(model["chapter1"].integer("day") >= 2);
}

void PlatformAds::apply_audio_policy() {
  mixer().set_muted(Bus::kMaster, preference_muted || platform_muted);
}

void PlatformAds::gameplay(bool active) {
  // The wish is kept apart from what is reported, so that resume_gameplay can bring it back. After
  // gameplay(false) during a suspension, the resumption reports false.
  desired_gameplay_ = active;
  report(active && !art_suspended_);
}

void PlatformAds::suspend_gameplay() {
  art_suspended_ = true;
  report(false);
}

void PlatformAds::resume_gameplay() {
  art_suspended_ = false;
  report(desired_gameplay_);
}

// Nobody plays during an advertisement.
void PlatformAds::report(bool active) {
  if (!is_on_portal()) return;
  const bool plays = active && !(instance && instance->active_);
  host().page->evaluate("window.VelmorPlatform?.gameplay(" + std::string(plays ? "true" : "false") +
                        ")");
}

void PlatformAds::ready() {
  instance = this;
  if (is_on_portal()) {
    host().page->evaluate(host().resources->read("src/platform/ads_page.js").text.as_text());
    // The portal's state is polled in frame(), whereas providers announce their changes by
    // signals.
    set_working(true);
  } else if (is_on_h5()) {
    if (speed_requires_ad()) install_provider(std::make_unique<TapH5RewardedProvider>());
  } else if (has_tag("android") && has_tag("taptap")) {
    install_provider(std::make_unique<NativeRewardedAdProvider>());
  }
}

void PlatformAds::left() {
  // Another instance may have taken the place already, and then has to keep it.
  if (instance == this) instance = nullptr;
}

void PlatformAds::frame(double seconds) {
  since_poll_ += seconds;
  if (since_poll_ < kPollSeconds) return;
  since_poll_ = 0;
  platform_muted = page_says("VelmorPlatform.mute||VelmorPlatform.started");
  apply_audio_policy();
  const bool is_available = available();
  // std::exchange stores the new state and returns the old one, so the signal is sent only on a
  // change.
  if (std::exchange(was_available_, is_available) != is_available) availability_changed.emit();
}

bool PlatformAds::install_provider(std::unique_ptr<RewardedAdProvider> provider) {
  if (is_on_portal() || active_ || provider_ || !provider) return false;
  provider_ = provider.get();
  // The signals are connected before add takes the ownership, which leaves this pointer empty.
  provider->availability_changed.connect(this, [this] { availability_changed.emit(); });
  // Only the running request is heard, and only until its first outcome. Late answers to an
  // earlier request carry another id.
  const auto is_awaited = [this](const std::string& id) {
    return active_ && id == request_id_ && outcome_.empty();
  };
  provider->ad_started.connect(this, [is_awaited](const std::string& id) {
    if (!is_awaited(id)) return;
    platform_muted = true;
    apply_audio_policy();
  });
  provider->ad_result.connect(
      this, [this, is_awaited](const std::string& id, const std::string& outcome) {
        if (!is_awaited(id)) return;
        outcome_ = outcome == "success" || outcome == "cancelled" ? outcome : "failed";
      });
  add(std::move(provider));
  return true;
}

// The strings are taken by value, because the coroutine can go on after the caller's arguments are
// gone.
Task<std::string> PlatformAds::request_rewarded(std::string placement, std::string request_id) {
  if (active_ || mock_enabled() || !available(placement)) co_return "failed";
  if (!provider_) co_return co_await request_from_portal();
  const auto& known = RewardedAdProvider::PLACEMENTS;
  if (std::ranges::find(known, placement) == known.end()) co_return "failed";
  co_return co_await request_from_provider(std::move(placement), std::move(request_id));
}

Task<std::string> PlatformAds::request_from_provider(std::string placement,
                                                     std::string request_id) {
  // The request's state has to be set before the provider is asked: if the answer came within that
  // call, is_awaited would otherwise turn it away.
  active_ = true;
  // An id "a" becomes something like "a/1200/1", so two requests with the same id can still be
  // told apart.
  request_id_ = request_id + "/" + std::to_string(host().clock->microseconds()) + "/" +
                std::to_string(++requests_);
  outcome_.clear();
  report(false);
  if (!provider_->request_rewarded(request_id_, placement)) outcome_ = "failed";
  // After 180 seconds without an answer, or once the provider is gone, the request counts as
  // failed.
  const double end = loop().time() + kMostSeconds;
  while (outcome_.empty() && provider_ && loop().time() < end) co_await seconds(kPollSeconds);

  const std::string outcome = outcome_.empty() ? "failed" : outcome_;
  // The id and active_ are cleared before the cancellation, so that an answer to it changes
  // nothing. The provider is told even after a success.
  const std::string finished = std::exchange(request_id_, "");
  active_ = false;
  if (provider_) provider_->cancel_rewarded(finished);
  platform_muted = false;
  apply_audio_policy();
  report(desired_gameplay_ && !art_suspended_);
  co_return outcome;
}

// The page ends a request that takes too long by itself.
Task<std::string> PlatformAds::request_from_portal() {
  // While active_ is set, gameplay(true) is reported to the page as false and a further request
  // fails.
  active_ = page_says("VelmorPlatform.request()");
  if (!active_) co_return "failed";
  while (page_says("VelmorPlatform.busy")) co_await seconds(kPollSeconds);
  active_ = false;
  co_return host().page->evaluate("VelmorPlatform.outcome") == "success" ? "success" : "failed";
}
