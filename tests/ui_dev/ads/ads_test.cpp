#include <algorithm>
#include <map>

#include "core/finish.h"
#include "core/json.h"
#include "engine/sound/mixer.h"
#include "ui_dev/ads/native_ad_status_view.h"
#include "ui_dev/ads/native_rewarded_ad_provider.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/ads/tap_h5_rewarded_provider.h"
#include "ui_dev/paper_fixture.h"

namespace {

class AdsTest : public PaperFixture {
 protected:
  ~AdsTest() override {
    PlatformAds::preference_muted = PlatformAds::platform_muted = false;
    PlatformAds::apply_audio_policy();
  }

  PlatformAds& open(std::set<std::string> tags) {
    host().tags = std::move(tags);
    return stage_.add<PlatformAds>();
  }
  // Asks for an advertisement; the outcome comes into `outcome_`.
  void ask(PlatformAds& ads, const char* placement = "unlock_battle_speed") {
    outcome_.clear();
    start(&ads, [this, &ads, placement]() -> Task<> {
      outcome_ = co_await ads.request_rewarded(placement, "request");
    });
  }
  static bool muted() { return mixer().muted(Bus::kMaster); }

  std::string outcome_;
};

// A provider that does what a test says.
class FakeProvider : public RewardedAdProvider {
 public:
  bool is_available(const std::string& placement) override { return placement != "empty"; }
  bool request_rewarded(const std::string& request_id, const std::string&) override {
    id = request_id;
    return accepts;
  }
  void cancel_rewarded(const std::string& request_id) override { cancelled.push_back(request_id); }

  bool accepts = true;
  std::string id;
  std::vector<std::string> cancelled;
};

TEST_F(AdsTest, AProviderPlaysOneAdvertisementAtATime) {
  PlatformAds& ads = open({"debug"});
  EXPECT_FALSE(PlatformAds::available("battle_revive"));
  EXPECT_FALSE(ads.install_provider(nullptr));
  auto owned = std::make_unique<FakeProvider>();
  FakeProvider& provider = *owned;
  EXPECT_TRUE(ads.install_provider(std::move(owned)));
  EXPECT_FALSE(ads.install_provider(std::make_unique<FakeProvider>()));

  const std::pair<const char*, const char*> kOutcomes[] = {
      {"success", "success"}, {"cancelled", "cancelled"}, {"error", "failed"}, {"", "failed"}};
  for (const auto& [told, outcome] : kOutcomes) {
    const std::string earlier = provider.id;
    ask(ads);
    provider.ad_started.emit(provider.id);
    EXPECT_TRUE(muted());
    EXPECT_EQ(finish(ads.request_rewarded("battle_revive", "second")), "failed");
    provider.ad_result.emit(earlier, "success");
    frames(10);
    EXPECT_EQ(outcome_, "");
    provider.ad_result.emit(provider.id, told);
    provider.ad_result.emit(provider.id, "success");  // it has ended
    frames(10);
    EXPECT_EQ(outcome_, outcome);
    EXPECT_EQ(provider.cancelled.back(), provider.id);
    EXPECT_FALSE(muted());
  }
  ask(ads, "empty");
  EXPECT_EQ(outcome_, "failed");
  ask(ads, "another");
  EXPECT_EQ(outcome_, "failed");
  provider.accepts = false;
  ask(ads);
  EXPECT_EQ(outcome_, "failed");
  provider.accepts = true;
  ask(ads);
  loop().advance(179);
  EXPECT_EQ(outcome_, "");
  loop().advance(2);
  EXPECT_EQ(outcome_, "failed");
  ask(ads);
  provider.free();
  PlatformAds::preference_muted = true;
  frames(10);
  EXPECT_EQ(outcome_, "failed");
  EXPECT_TRUE(muted());
}

TEST_F(AdsTest, OnlySomeBuildsHaveAdvertisements) {
  std::string flag = "true";
  world_.page.answer = [&](const std::string& script) {
    return script == "window.VELMOR_REWARDED_ADS===true" ? flag : "";
  };
  const struct {
    std::set<std::string> tags;
    bool available;
    bool speed_requires_ad;
  } kBuilds[] = {{{"debug", "ad_mock"}, true, true},
                 {{"ad_mock"}, false, false},
                 {{"web", "crazygames"}, false, true},
                 {{"web", "taptap_h5"}, false, true},
                 {{"web"}, false, false},
                 {{"android", "taptap"}, false, false}};
  for (const auto& [tags, available, speed_requires_ad] : kBuilds) {
    PlatformAds& ads = open(tags);
    EXPECT_EQ(PlatformAds::available("battle_revive"), available);
    EXPECT_EQ(PlatformAds::speed_requires_ad(), speed_requires_ad);
    EXPECT_EQ(finish(ads.request_rewarded("battle_revive", "a")), "failed");
    ads.take_out();
  }
  flag = "false";
  host().tags = {"web", "crazygames"};
  EXPECT_FALSE(PlatformAds::speed_requires_ad());
}

// The page's own script is tested apart; here its fields are given.
TEST_F(AdsTest, ThePortalsPageShowsThem) {
  std::map<std::string, std::string> page = {
      {"VelmorPlatform.ready&&VelmorPlatform.adsEnabled", "true"},
      {"VelmorPlatform.request()", "true"}};
  std::string gameplay;
  world_.page.answer = [&](const std::string& script) {
    constexpr char kGameplay[] = "window.VelmorPlatform?.gameplay(";
    if (script.starts_with(kGameplay)) gameplay += script.substr(sizeof kGameplay - 1);
    return page[script];
  };
  PlatformAds& ads = open({"web", "crazygames"});
  int changes = 0;
  ads.availability_changed.connect([&] { ++changes; });
  EXPECT_FALSE(ads.install_provider(std::make_unique<FakeProvider>()));
  frames(6);
  EXPECT_EQ(changes, 1);
  page["VelmorPlatform.mute||VelmorPlatform.started"] = "true";
  frames(6);
  EXPECT_TRUE(muted());

  for (const auto& [told, outcome] : {std::pair("success", "success"), {"failed", "failed"}}) {
    page["VelmorPlatform.busy"] = "true";
    ask(ads);
    frames(20);
    EXPECT_EQ(outcome_, "");
    page["VelmorPlatform.outcome"] = told;
    page["VelmorPlatform.busy"] = "false";
    frames(6);
    EXPECT_EQ(outcome_, outcome);
  }
  PlatformAds::gameplay(true);
  PlatformAds::gameplay(true);
  PlatformAds::suspend_gameplay();
  PlatformAds::gameplay(true);
  PlatformAds::resume_gameplay();
  EXPECT_EQ(gameplay, "true)true)false)false)true)");
  PlatformAds::gameplay(false);
}

// Plays the H5 channel's script.
TEST_F(AdsTest, TheH5PageOffersOnlyTheSpeed) {
  std::map<std::string, std::string> page = {
      {"window.VELMOR_REWARDED_ADS===true", "true"},
      {"window.VelmorTapH5Rewarded?.version", "1"},
      {R"(VelmorTapH5Rewarded.is_available("unlock_battle_speed"))", "true"}};
  std::string id;
  std::string events = "[]";
  std::vector<std::string> context;
  world_.page.answer = [&](const std::string& script) -> std::string {
    constexpr char kRequest[] = "VelmorTapH5Rewarded.request_rewarded(";
    if (script.starts_with("VelmorTapH5Rewarded.set_context")) context.push_back(script);
    if (script == "JSON.stringify(VelmorTapH5Rewarded.drain_events())") {
      return std::exchange(events, "[]");
    }
    if (!script.starts_with(kRequest)) return page[script];
    id = script.substr(sizeof kRequest - 1, script.find(',') - sizeof kRequest + 1);
    return "true";
  };
  world_.resources.make_folder("src/platform");
  world_.resources.write(TapH5RewardedProvider::BRIDGE_PATH, "the channel's script");
  host().resources = &world_.resources;
  PlatformAds& ads = open({"web", "taptap_h5"});
  EXPECT_TRUE(PlatformAds::available("unlock_battle_speed"));
  EXPECT_FALSE(PlatformAds::available("settlement_double"));
  for (const int day : {1, 2}) {
    PlatformAds::update_h5_context(Object{{"chapter1", Object{{"day", day}}}});
  }
  EXPECT_EQ(context, (std::vector<std::string>{"VelmorTapH5Rewarded.set_context_eligible(false)",
                                               "VelmorTapH5Rewarded.set_context_eligible(false)",
                                               "VelmorTapH5Rewarded.set_context_eligible(true)"}));

  const std::pair<const char*, const char*> kOutcomes[] = {
      {R"("success")", "success"}, {R"("cancelled")", "cancelled"}, {"3", "failed"}};
  for (const auto& [told, outcome] : kOutcomes) {
    ask(ads);
    EXPECT_FALSE(PlatformAds::available("unlock_battle_speed"));
    events = R"([7, {"type": "result", "request_id": "other", "outcome": "success"}])";
    frames(10);
    EXPECT_EQ(outcome_, "");
    events = R"([{"type": "started", "request_id": )" + id + "}]";
    frames(10);
    EXPECT_TRUE(muted());
    events = R"([{"type": "result", "request_id": )" + id + R"(, "outcome": )" + told + "}]";
    frames(15);
    EXPECT_EQ(outcome_, outcome);
    EXPECT_TRUE(PlatformAds::available("unlock_battle_speed"));
  }
}

// The plugin of the Android build, or one that lacks something.
class FakePlugin : public Plugin {
 public:
  bool has_method(const std::string& name) const override { return name != missing; }
  bool has_signal(const std::string& name) const override { return name != missing; }
  Value call(const std::string& method, const Value& arguments) override {
    calls.push_back(method);
    if (method == "request_rewarded") id = arguments[0].to_text();
    if (method == "get_diagnostics") return report;
    return true;
  }
  using Plugin::emit;

  std::string missing;
  std::string report;
  std::string id;
  std::vector<std::string> calls;
};

TEST_F(AdsTest, ThePluginIsUsedOnlyWhole) {
  FakePlugin plugin;
  const std::pair<const char*, const char*> kMissing[] = {
      {"cancel_rewarded", "plugin_method_missing"}, {"ad_result", "plugin_signal_missing"}};
  host().tags = {"android", "taptap"};
  auto& provider = stage_.add<NativeRewardedAdProvider>();
  EXPECT_EQ(provider.diagnostics().text("status"), "plugin_missing");
  host().plugins[NativeRewardedAdProvider::SINGLETON] = &plugin;
  for (const auto& [missing, status] : kMissing) {
    plugin.missing = missing;
    EXPECT_FALSE(provider.retry_initialization());
    EXPECT_FALSE(provider.is_available());
    EXPECT_EQ(provider.diagnostics().text("status"), status);
    EXPECT_EQ(provider.diagnostics().text("detail"), missing);
  }
  plugin.missing = "";
  EXPECT_TRUE(provider.retry_initialization());
  provider.take_out();
  plugin.emit("ad_started", Value::array({"a"}));  // nobody listens any more

  PlatformAds& ads = open({"android", "taptap"});
  for (const char* const outcome : {"success", "cancelled", "failed"}) {
    ask(ads, "battle_revive");
    plugin.emit("ad_started", Value::array({plugin.id}));
    EXPECT_TRUE(muted());
    plugin.emit("ad_result", Value::array({plugin.id, outcome}));
    frames(10);
    EXPECT_EQ(outcome_, outcome);
  }
}

TEST_F(AdsTest, ThePlayerReadsWhatIsWrongAndNothingElse) {
  FakePlugin plugin;
  host().tags = {"android", "taptap"};
  host().plugins[NativeRewardedAdProvider::SINGLETON] = &plugin;
  auto& provider = stage_.add<NativeRewardedAdProvider>();
  plugin.report = R"({"status": "init_failed", "stage": "Stage 7", "sdk_error_code": 3.0,
                      "ready": "yes", "sdk_version": "6", "secret": "token"})";
  const Value shown = NativeAdStatusView::information(&provider);
  EXPECT_EQ(shown, Json::parse(R"({"connection": "connected", "detail": "", "status": "init_failed",
      "stage": "unknown", "sdk_error_code": 3, "consent_granted": false, "ready": false,
      "busy": false, "sdk_version": "unknown", "client_version": "unknown"})")
                       .value);
  EXPECT_EQ(NativeAdStatusView::summary(shown), "广告服务初始化失败\n错误：3");
  plugin.report = R"({"sdk_error_code": 3000000000})";
  EXPECT_EQ(provider.diagnostics().integer("sdk_error_code"), 0);
  plugin.report = "broken";
  EXPECT_EQ(NativeAdStatusView::summary(provider.diagnostics()), "暂时无法读取广告状态");

  auto& page = screen_.add<Column>().cover();
  int refreshed = 0;
  NativeAdStatusView::build(page, nullptr, [&] { ++refreshed; });
  frames(1);
  EXPECT_FALSE(player_.press("重试连接"));
  EXPECT_FALSE(player_.press("隐私选项"));
  EXPECT_TRUE(player_.press("刷新状态"));
  EXPECT_TRUE(player_.press("查看诊断信息"));
  EXPECT_NE(player_.read().find("provider_missing"), std::string::npos);
  page.clear();
  plugin.report = R"({"status": "failed", "consent_granted": true})";
  NativeAdStatusView::build(page, &provider, [&] { ++refreshed; });
  frames(1);
  EXPECT_TRUE(player_.press("重试连接"));
  EXPECT_TRUE(player_.press("隐私选项"));
  frames(1);
  EXPECT_EQ(refreshed, 2);
  EXPECT_EQ(plugin.calls.back(), "show_privacy_options");
}

}  // namespace
