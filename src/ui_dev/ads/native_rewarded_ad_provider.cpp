/*
 * Passes requests for rewarded advertisements on to a plugin, and its signals back to whoever
 * listens here. bind sets plugin_ only after it has found each required method and signal, so
 * those need no further check while plugin_ is set; the optional methods are looked up with can
 * before use. left undoes the connection, and entered or retry_initialization can bind again.
 * diagnostics lets the plugin's own report through field by field, each after a check.
 */
#include "ui_dev/ads/native_rewarded_ad_provider.h"

#include <algorithm>
#include <cmath>
#include <tuple>

#include "core/host.h"
#include "core/json.h"

namespace {

constexpr const char* kMethods[] = {"is_available", "request_rewarded", "cancel_rewarded"};
constexpr const char* kSignals[] = {"availability_changed", "ad_started", "ad_result"};

// A word of the plugin's report, which may be shown and sent on.
Value word(const Value& value) {
  const std::string& text = value.as_text();
  // "init_failed" passes, while "Error 5" has a capital, a blank and a digit and becomes
  // "unknown". This keeps free text out of the record.
  const bool is_word =
      !text.empty() && text.size() <= 48 && std::ranges::all_of(text, [](char letter) {
        return (letter >= 'a' && letter <= 'z') || letter == '_';
      });
  return is_word ? value : "unknown";
}

Value truth(const Value& value) {
  return value.as_bool();
}

Value code(const Value& value) {
  const double number = value.as_real();
  // The range is tested before the cast, because converting a double that doesn't fit into int64_t
  // is undefined; NaN fails the test too. 1001.7 gives 1001, and 3000000000 gives 0.
  return std::abs(number) <= 2147483647.0 ? static_cast<int64_t>(number) : int64_t{0};
}

Value version(const Value& value) {
  // Only this exact version is passed on; with another one the record says "unknown" until this
  // constant is changed.
  constexpr char kKnown[] = "5.3.1.8";
  return value == kKnown ? value : "unknown";
}

struct Field {
  const char* name;
  Value (*checked)(const Value& value);
};
// Other fields of the report are dropped. A new one needs an entry with a check here.
constexpr Field kFields[] = {{"status", word},        {"stage", word}, {"consent_granted", truth},
                             {"ready", truth},        {"busy", truth}, {"sdk_error_code", code},
                             {"sdk_version", version}};

}  // namespace

// Connects with the plugin if it has everything that is needed.
void NativeRewardedAdProvider::bind() {
  // Keeps a repeated call, as from a retry, from listening to the signals twice.
  if (plugin_) return;
  detail_.clear();
  if (!has_tag("android") || !has_tag("taptap")) {
    status_ = "platform_unsupported";
    return;
  }
  const auto found = host().plugins.find(SINGLETON);
  if (found == host().plugins.end()) {
    status_ = "plugin_missing";
    return;
  }
  Plugin& plugin = *found->second;
  for (const char* const method : kMethods) {
    if (plugin.has_method(method)) continue;
    status_ = "plugin_method_missing";
    detail_ = method;
    return;
  }
  for (const char* const signal : kSignals) {
    if (plugin.has_signal(signal)) continue;
    status_ = "plugin_signal_missing";
    detail_ = signal;
    return;
  }
  plugin_ = &plugin;
  status_ = "connected";
  // The listeners capture this, so left() has to let go of them.
  listening_ = {
      plugin.listen("availability_changed", [this](const Value&) { availability_changed.emit(); }),
      plugin.listen("ad_started",
                    [this](const Value& values) { ad_started.emit(values[0].to_text()); }),
      plugin.listen("ad_result", [this](const Value& values) {
        ad_result.emit(values[0].to_text(), values[1].to_text());
      })};
}

void NativeRewardedAdProvider::left() {
  listening_.clear();
  plugin_ = nullptr;
  status_ = "not_bound";
}

bool NativeRewardedAdProvider::is_available(const std::string& placement) {
  return plugin_ && plugin_->call("is_available", Value::array({placement})).as_bool();
}

bool NativeRewardedAdProvider::request_rewarded(const std::string& request_id,
                                                const std::string& placement) {
  // is_available has to come before the call: it is false without a plugin, which keeps a null
  // plugin_ from being used.
  return std::ranges::find(PLACEMENTS, placement) != PLACEMENTS.end() && is_available(placement) &&
         plugin_->call("request_rewarded", Value::array({request_id, placement})).as_bool();
}

void NativeRewardedAdProvider::cancel_rewarded(const std::string& request_id) {
  if (plugin_) std::ignore = plugin_->call("cancel_rewarded", Value::array({request_id}));
}

Value NativeRewardedAdProvider::diagnostics() const {
  // These values stand until the plugin's report replaces them. connection keeps the state of the
  // binding while status can change: a plugin without get_diagnostics gives "connected" and
  // "diagnostics_missing".
  Value record = Object{{"connection", status_}, {"detail", detail_},   {"status", status_},
                        {"stage", "bridge"},     {"sdk_error_code", 0}, {"consent_granted", false},
                        {"ready", false},        {"busy", false},       {"sdk_version", "unknown"}};
  if (!plugin_) return record;
  if (!can("get_diagnostics")) {
    record.set("status", "diagnostics_missing");
    return record;
  }
  const Value report =
      Json::parse(plugin_->call("get_diagnostics", Value::array()).as_text()).value;
  if (!report.is_object()) {
    record.set("status", "diagnostics_invalid");
    return record;
  }
  for (const Field& field : kFields) record.set(field.name, field.checked(report[field.name]));
  return record;
}

bool NativeRewardedAdProvider::retry_initialization() {
  // Looks for the plugin again if it was not bound before; otherwise this changes nothing.
  bind();
  return can("retry_initialization") &&
         plugin_->call("retry_initialization", Value::array()).as_bool();
}

void NativeRewardedAdProvider::show_privacy_options() {
  if (can("show_privacy_options"))
    std::ignore = plugin_->call("show_privacy_options", Value::array());
}
