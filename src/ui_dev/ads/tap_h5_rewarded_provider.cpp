#include "ui_dev/ads/tap_h5_rewarded_provider.h"

#include <utility>

#include "core/host.h"
#include "core/json.h"

namespace {

constexpr double kIdleSeconds = 2;
constexpr double kBusySeconds = 0.05;

std::string written(bool value) {
  return value ? "true" : "false";
}

}  // namespace

// Calls a function of the page's script and gives its answer as text.
std::string TapH5RewardedProvider::call(const std::string& function, const std::string& arguments) {
  return host().page->evaluate(std::string(BRIDGE_GLOBAL) + "." + function + "(" + arguments + ")");
}

void TapH5RewardedProvider::ready() {
  if (!has_tag("web") || !has_tag("taptap_h5")) return;
  const std::string script = host().resources->read(BRIDGE_PATH).text.as_text();
  if (script.empty()) return;
  host().page->evaluate(script);
  installed_ = host().page->evaluate(std::string("window.") + BRIDGE_GLOBAL + "?.version") == "1";
  if (!installed_) return;
  set_working(true);
  set_context_eligible(eligible_);
  poll();
}

// What is under way ends with this.
void TapH5RewardedProvider::left() {
  if (!active_.empty()) call("cancel_rewarded", Page::quoted(active_));
  active_.clear();
  installed_ = false;
}

void TapH5RewardedProvider::frame(double seconds) {
  since_poll_ += seconds;
  if (!installed_ || since_poll_ < (active_.empty() ? kIdleSeconds : kBusySeconds)) return;
  since_poll_ = 0;
  poll();
}

void TapH5RewardedProvider::set_context_eligible(bool eligible) {
  eligible_ = eligible;
  if (installed_) call("set_context_eligible", written(eligible));
}

bool TapH5RewardedProvider::is_available(const std::string& placement) {
  return installed_ && active_.empty() && (placement.empty() || placement == PLACEMENT) &&
         call("is_available", Page::quoted(PLACEMENT)) == "true";
}

bool TapH5RewardedProvider::request_rewarded(const std::string& request_id,
                                             const std::string& placement) {
  if (request_id.empty() || placement != PLACEMENT || !is_available(placement)) return false;
  active_ = request_id;
  const bool accepted =
      call("request_rewarded", Page::quoted(request_id) + "," + Page::quoted(placement)) == "true";
  if (!accepted) active_.clear();
  poll();
  return accepted;
}

// The page still tells how the request ended.
void TapH5RewardedProvider::cancel_rewarded(const std::string& request_id) {
  if (!installed_ || request_id.empty() || request_id != active_) return;
  call("cancel_rewarded", Page::quoted(request_id));
  poll();
}

Value TapH5RewardedProvider::diagnostics() const {
  if (!installed_) return Object{{"available", false}, {"code", "bridge_unavailable"}};
  const Value status = Json::parse(host().page->evaluate("JSON.stringify(" +
                                                         std::string(BRIDGE_GLOBAL) + ".status())"))
                           .value;
  return status.is_object() ? status
                            : Object{{"available", false}, {"code", "invalid_bridge_status"}};
}

// Takes what has happened since the last time.
void TapH5RewardedProvider::poll() {
  if (!installed_) return;
  const std::string events =
      host().page->evaluate("JSON.stringify(" + std::string(BRIDGE_GLOBAL) + ".drain_events())");
  for (const Value& event : Json::parse(events).value) take_event(event);
  const bool available = is_available(PLACEMENT);
  if (std::exchange(was_available_, available) != available) availability_changed.emit();
}

void TapH5RewardedProvider::take_event(const Value& event) {
  const std::string id = event.text("request_id");
  if (id.empty() || id != active_) return;
  if (event.text("type") == "started") ad_started.emit(id);
  if (event.text("type") != "result") return;
  active_.clear();
  const std::string& outcome = event.text("outcome");
  ad_result.emit(id, outcome == "success" || outcome == "cancelled" ? outcome : "failed");
}
