#pragma once

#include <functional>
#include <string>

#include "core/value.h"
#include "engine/control/box.h"

class NativeRewardedAdProvider;

// The settings' page on which a player finds out why there are no advertisements, and can send that
// to the developers.
struct NativeAdStatusView {
  // The provider's diagnostics and the version of the game. There may be no provider.
  static Value information(const NativeRewardedAdProvider* provider);
  // The state in words of the display language.
  static std::string summary(const Value& information);
  // Fills a column. `refresh` builds the page anew.
  static void build(Column& body, NativeRewardedAdProvider* provider,
                    std::function<void()> refresh);
};
