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

constexpr std::pair<const char*, const char*> kStatuses[] = {
    {"ready", "广告服务已连接"},
    {"awaiting_consent", "等待隐私选择"},
    {"consent_declined", "广告功能未启用"},
    {"initializing", "正在连接广告服务……"},
    {"init_failed", "广告服务初始化失败"},
    {"init_timeout", "广告服务连接超时"},
    {"loader_failed", "广告加载器未能启动"},
    {"loading", "正在加载广告……"},
    {"showing", "广告正在播放"},
    {"failed", "上次广告未能完成"},
    {"cancelled", "上次广告已取消"},
    {"success", "上次广告已完成"},
    {"plugin_missing", "广告插件未加载"},
    {"provider_missing", "游戏尚未连接广告插件"},
    {"plugin_method_missing", "广告插件接口未连接"},
    {"plugin_signal_missing", "广告插件回调未连接"},
    {"diagnostics_missing", "广告插件未提供诊断信息"},
    {"diagnostics_invalid", "暂时无法读取广告状态"},
    {"platform_unsupported", "当前版本未启用 Android 广告"},
};

Button& add_button(Column& body, const char* caption, std::function<void()> action) {
  auto& button = body.add<Button>(PlayerText::resolve(caption), 32);
  button.set_min_height(96).grow_width().on_press(std::move(action));
  return Phase8Art::decorate_button(button);
}

}  // namespace

Value NativeAdStatusView::information(const NativeRewardedAdProvider* provider) {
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
  std::string text = "广告暂时不可用";
  for (const auto& [status, words] : kStatuses) {
    if (information.text("status") == status) text = words;
  }
  text = PlayerText::resolve(text);
  const Value code = information["sdk_error_code"];
  if (code.as_int() == 0) return text;
  return text + "\n" + TextFormat::fill(PlayerText::resolve("错误：%d"), {code});
}

void NativeAdStatusView::build(Column& body, NativeRewardedAdProvider* provider,
                               std::function<void()> refresh) {
  const Value shown = information(provider);
  const bool is_connected = shown.text("connection") == "connected";
  const bool is_busy = shown.flag("busy");
  const Weak<NativeRewardedAdProvider> ads = provider;
  body.add(UiDesign::text(summary(shown), 38));
  body.add(UiDesign::text("可以重试连接，或复制诊断信息反馈问题。重试不会播放广告。", 30,
                          UiDesign::MUTED));
  Label& result = body.add(UiDesign::text("", 28, UiDesign::MUTED));
  const auto tell = [&result](const char* text) { result.set_text(PlayerText::resolve(text)); };

  add_button(body, "重试连接",
             [ads, refresh, tell, &body] {
               if (ads && ads->retry_initialization()) {
                 body.at_frame_end(refresh);
               } else {
                 tell("暂时无法重试，请先查看当前状态。");
               }
             })
      .set_disabled(!provider || shown.flag("ready") || is_busy ||
                    shown.text("status") == "initializing" ||
                    (is_connected && !shown.flag("consent_granted")));
  add_button(body, "隐私选项", [ads] {
    if (ads) ads->show_privacy_options();
  }).set_disabled(!provider || !is_connected || is_busy);
  add_button(body, "刷新状态", refresh);
  add_button(body, "复制诊断信息", [ads, tell] {
    window().copy(Json::write(information(ads.get())));
    tell("已复制，请把这段信息发给开发者。");
  });
  // Lines of text lose the blanks that they begin with, but not the wide ones.
  const std::string record = TextTools::replace_all(Json::write_indented(shown), "\n  ", "\n　");
  auto details = UiDesign::text(record, 25, UiDesign::MUTED);
  details->hide();
  add_button(body, "查看诊断信息",
             [&details = *details] { details.set_visible(!details.visible()); });
  body.add(std::move(details));
}
