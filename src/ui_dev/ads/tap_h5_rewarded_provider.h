#pragma once

#include <string>

#include "core/value.h"
#include "ui_dev/ads/rewarded_ad_provider.h"

// Advertisements from the page of the H5 channel, which offers them only for the speed of battles.
// The channel's own script comes with its build; without it there are none.
class TapH5RewardedProvider : public RewardedAdProvider {
 public:
  static constexpr const char* BRIDGE_PATH = "src/platform/tap_h5_rewarded_bridge.js";
  static constexpr const char* PLACEMENT = "unlock_battle_speed";
  static constexpr const char* BRIDGE_GLOBAL = "VelmorTapH5Rewarded";

  TapH5RewardedProvider() { set_never_paused(true); }

  // Whether the game allows any just now.
  void set_context_eligible(bool eligible);
  bool is_available(const std::string& placement = "") override;
  bool request_rewarded(const std::string& request_id, const std::string& placement) override;
  void cancel_rewarded(const std::string& request_id) override;
  // What the page tells about itself, or {available: false, code}.
  Value diagnostics() const;

 protected:
  void ready() override;
  void left() override;
  void frame(double seconds) override;

 private:
  static std::string call(const std::string& function, const std::string& arguments = "");
  void poll();
  void take_event(const Value& event);

  bool installed_ = false;
  bool eligible_ = false;
  bool was_available_ = false;
  std::string active_;  // the request that the page works on
  double since_poll_ = 0;
};
