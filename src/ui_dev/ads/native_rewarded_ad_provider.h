#pragma once

#include <memory>
#include <string>
#include <vector>

#include "core/plugin.h"
#include "core/value.h"
#include "ui_dev/ads/rewarded_ad_provider.h"

// Advertisements from the plugin of the Android build. One that lacks something is not used, and
// the diagnostics say what it was.
class NativeRewardedAdProvider : public RewardedAdProvider {
 public:
  static constexpr const char* SINGLETON = "VelmorRewardedAds";

  bool is_available(const std::string& placement = "") override;
  bool request_rewarded(const std::string& request_id, const std::string& placement) override;
  void cancel_rewarded(const std::string& request_id) override;

  // {connection, detail, status, stage, sdk_error_code, consent_granted, ready, busy, sdk_version}:
  // only what is known to be harmless of the plugin's own report.
  Value diagnostics() const;
  // Tells whether the plugin begins anew.
  bool retry_initialization();
  void show_privacy_options();

 protected:
  void entered() override { bind(); }
  void left() override;

 private:
  void bind();
  bool can(const std::string& method) const { return plugin_ && plugin_->has_method(method); }

  Plugin* plugin_ = nullptr;
  std::vector<std::shared_ptr<const Plugin::Listener>> listening_;
  std::string status_ = "not_bound";
  std::string detail_;  // the name of what is missing
};
