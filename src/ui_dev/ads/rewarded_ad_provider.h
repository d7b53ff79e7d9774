#pragma once

#include <array>
#include <string>
#include <string_view>

#include "engine/tree/node.h"
#include "engine/tree/signal.h"

// Somebody who can show an advertisement that the player watches for a reward. Each accepted
// request gets one `ad_result`: "success", "cancelled", or anything else for a failure.
class RewardedAdProvider : public Node {
 public:
  // What there is to be had.
  static constexpr std::array<std::string_view, 4> PLACEMENTS = {
      "settlement_double", "advanced_upgrade", "unlock_battle_speed", "battle_revive"};

  Signal<> availability_changed;
  Signal<std::string> ad_started;              // request id
  Signal<std::string, std::string> ad_result;  // request id, outcome

  virtual bool is_available(const std::string& placement = "") = 0;
  // Tells whether the request was accepted.
  virtual bool request_rewarded(const std::string& request_id, const std::string& placement) = 0;
  // May come for a request that has ended.
  virtual void cancel_rewarded(const std::string& request_id) = 0;
};
