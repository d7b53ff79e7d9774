/*
 * Builds a page that tells the state of rewarded advertisements, with buttons to retry, to see the
 * privacy options, to refresh, to copy the record and to show it. information gathers the record,
 * summary turns its status into words, and build derives from the same record which buttons can be
 * used. The page doesn't follow later changes by itself; refresh has to build it anew. The actions
 * of the buttons hold the provider weakly, so they check that it is still there before they use
 * it.
 */
#include "ui_dev/ads/native_ad_status_view.h"

#include <utility>

#include "core/host.h"
#include "core/json.h"
#include "core/text_format.h"
#include "engine/window/window.h"
#include "services/text/player_text.h"
#include "services/text/text_tools.h"
#include "ui_dev/ads/native_rewarded_ad_provider.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr char kUnavailable[] = "text_code_ui_ad_status_unavailable";
constexpr char kError[] = "text_code_ui_ad_status_error";
constexpr char kAdvice[] = "text_code_ui_ad_status_advice";
constexpr char kRetry[] = "text_code_ui_ad_status_retry";
constexpr char kCannotRetry[] = "text_code_ui_ad_status_cannot_retry";
constexpr char kPrivacy[] = "text_code_ui_ad_status_privacy";
constexpr char kRefresh[] = "text_code_ui_ad_status_refresh";
constexpr char kCopy[] = "text_code_ui_ad_status_copy";
constexpr char kCopied[] = "text_code_ui_ad_status_copied";
constexpr char kShow[] = "text_code_ui_ad_status_show";

// Pairs a status from the diagnostics with the key of its text. One that is not listed here is
// shown as unavailable.
constexpr std::pair<const char*, const char*> kStatuses[] = {
    {"ready", "text_code_ui_ad_status_ready"},
    {"awaiting_consent", "text_code_ui_ad_status_awaiting_consent"},
    {"consent_declined", "text_code_ui_ad_status_consent_declined"},
    {"initializing", "text_code_ui_ad_status_initializing"},
    {"init_failed", "text_code_ui_ad_status_init_failed"},
    {"init_timeout", "text_code_ui_ad_status_init_timeout"},
    {"loader_failed", "text_code_ui_ad_status_loader_failed"},
    {"loading", "text_code_ui_ad_status_loading"},
    {"showing", "text_code_ui_ad_status_showing"},
    {"failed", "text_code_ui_ad_status_failed"},
    {"cancelled", "text_code_ui_ad_status_cancelled"},
    {"success", "text_code_ui_ad_status_success"},
    {"plugin_missing", "text_code_ui_ad_status_plugin_missing"},
    {"provider_missing", "text_code_ui_ad_status_provider_missing"},
    {"plugin_method_missing", "text_code_ui_ad_status_plugin_method_missing"},
    {"plugin_signal_missing", "text_code_ui_ad_status_plugin_signal_missing"},
    {"diagnostics_missing", "text_code_ui_ad_status_diagnostics_missing"},
    {"diagnostics_invalid", "text_code_ui_ad_status_diagnostics_invalid"},
    {"platform_unsupported", "text_code_ui_ad_status_platform_unsupported"},
};

// The caption is a key, which is resolved here. The button is returned so that the caller can go
// on to disable it.
Button& add_button(Column& body, const char* caption, std::function<void()> action) {
  auto& button = body.add<Button>(PlayerText::resolve(caption), 32);
  button.set_min_height(96).grow_width().on_press(std::move(action));
  return Phase8Art::decorate_button(button);
}

}  // namespace

Value NativeAdStatusView::information(const NativeRewardedAdProvider* provider) {
  // Without a provider the record still has the fields that summary and build read, so neither
  // needs a case of its own for it.
  Value record = provider ? provider->diagnostics()
                          : Object{{"connection", "provider_missing"},
                                   {"status", "provider_missing"},
                                   {"stage", "bridge"},
                                   {"ready", false},
                                   {"busy", false},
                                   {"consent_granted", false},
                                   {"sdk_error_code", 0}};
  const std::string& version = host().client_version;
  record.set("client_version", version.empty() ? "unknown" : version);
  return record;
}

std::string NativeAdStatusView::summary(const Value& information) {
  std::string text = kUnavailable;
  for (const auto& [status, words] : kStatuses) {
    if (information.text("status") == status) text = words;
  }
  text = PlayerText::resolve(text);
  const Value code = information["sdk_error_code"];
  // 0 stands for no error; another code goes on a second line.
  if (code.as_int() == 0) return text;
  return text + "\n" + TextFormat::fill(PlayerText::resolve(kError), {code});
}

void NativeAdStatusView::build(Column& body, NativeRewardedAdProvider* provider,
                               std::function<void()> refresh) {
  const Value shown = information(provider);
  const bool is_connected = shown.text("connection") == "connected";
  const bool is_busy = shown.flag("busy");
  const Weak<NativeRewardedAdProvider> ads = provider;
  body.add(UiDesign::text(summary(shown), 38));
  body.add(UiDesign::text(kAdvice, 30, UiDesign::MUTED));
  Label& result = body.add(UiDesign::text("", 28, UiDesign::MUTED));
  // Refers to the label itself, so it may only be called while the column stands. Its users are
  // buttons of that same column.
  const auto tell = [&result](const char* text) { result.set_text(PlayerText::resolve(text)); };

  // Retrying is possible while nothing is connected, since the provider then looks for the plugin
  // again. Consent only matters once there is a connection: with "plugin_missing" and no consent
  // the button works, with "connected" and no consent it doesn't.
  add_button(body, kRetry,
             [ads, refresh, tell, &body] {
               // The refresh is put off to the end of the frame, so that the page is not rebuilt
               // from within this press.
               if (ads && ads->retry_initialization()) {
                 body.at_frame_end(refresh);
               } else {
                 tell(kCannotRetry);
               }
             })
      .set_disabled(!provider || shown.flag("ready") || is_busy ||
                    shown.text("status") == "initializing" ||
                    (is_connected && !shown.flag("consent_granted")));
  add_button(body, kPrivacy, [ads] {
    if (ads) ads->show_privacy_options();
  }).set_disabled(!provider || !is_connected || is_busy);
  add_button(body, kRefresh, refresh);
  add_button(body, kCopy, [ads, tell] {
    // Reads the diagnostics again, so the copy can be newer than what the page shows.
    window().copy(Json::write(information(ads.get())));
    tell(kCopied);
  });
  // Lines of text lose the blanks that they begin with, but not the wide ones.
  const std::string record = TextTools::replace_all(Json::write_indented(shown), "\n  ", "\n　");
  auto details = UiDesign::text(record, 25, UiDesign::MUTED);
  details->hide();
  // The reference to the label is taken before the move below, which hands the label over to the
  // column and leaves the pointer here empty.
  add_button(body, kShow, [&details = *details] { details.set_visible(!details.visible()); });
  body.add(std::move(details));
}
