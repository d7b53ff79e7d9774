#pragma once

#include <memory>
#include <string>

#include "core/task.h"
#include "core/value.h"
#include "ui_dev/ads/rewarded_ad_provider.h"

// Everything between the game and the platform that it runs on: advertisements that players watch
// for a reward, when they play, and whether the game may be heard. It grants nothing: the screen
// tells the outcome to whoever keeps the rewards.
//
//   if (PlatformAds::available("battle_revive")) …              // offer it
//   const std::string outcome = co_await PlatformAds::instance->request_rewarded(
//       "battle_revive", request_id);                            // "success", "cancelled",
//       "failed"
//
// The advertisements come from the games portal's page, from the page of the H5 channel or from a
// plugin, as the build's tags say. Most builds have none.
class PlatformAds : public Node {
 public:
  PlatformAds();

  inline static PlatformAds* instance = nullptr;
  Signal<> availability_changed;

  // Whether a debug build plays the outcomes by itself.
  static bool mock_enabled();
  // Whether the fastest speed of battles has to be unlocked.
  static bool speed_requires_ad();
  static bool available(const std::string& placement = "");
  // Tells the H5 channel's page with each model of the screen whether it may offer anything yet.
  static void update_h5_context(const Value& model);

  // The player wants silence.
  inline static bool preference_muted = false;
  // The platform wants it: by its own setting, or while an advertisement plays.
  inline static bool platform_muted = false;
  // Has the mixer follow the two. Nobody else mutes it as a whole.
  static void apply_audio_policy();

  // Tells the portal whether the player is playing. Nobody does while pictures hold up the game.
  static void gameplay(bool active);
  static void suspend_gameplay();
  static void resume_gameplay();

  // Takes the only one who shows advertisements, if there can be one.
  bool install_provider(std::unique_ptr<RewardedAdProvider> provider);
  // Shows one advertisement and gives its outcome. A second one at the same time fails at once.
  Task<std::string> request_rewarded(std::string placement = "", std::string request_id = "");

 protected:
  void ready() override;
  void left() override;
  void frame(double seconds) override;

 private:
  static void report(bool active);
  Task<std::string> request_from_provider(std::string placement, std::string request_id);
  Task<std::string> request_from_portal();

  inline static bool desired_gameplay_ = false;
  inline static bool art_suspended_ = false;

  Weak<RewardedAdProvider> provider_;
  bool active_ = false;
  double since_poll_ = 0;
  bool was_available_ = false;
  std::string request_id_;  // as the provider knows it
  std::string outcome_;     // "" until there is one
  int requests_ = 0;
};
