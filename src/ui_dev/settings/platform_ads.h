#pragma once

// Who decides whether the game may be heard at all: the player, and the platform that it runs on.
class PlatformAds {
 public:
  // The player wants silence.
  inline static bool preference_muted = false;
  // The platform wants it: by its own setting, or while an advertisement plays.
  inline static bool platform_muted = false;

  // Has the mixer follow the two. Nobody else mutes it as a whole.
  static void apply_audio_policy();
};
