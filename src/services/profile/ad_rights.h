#pragma once

#include <string>

#include "services/profile/profile_change.h"

// What the player may have for watching an advertisement: his settlement twice, a better choice of
// upgrades, the fastest battles, or a lost battle once more. He asks before it is shown, and gets
// it with the outcome.
struct AdRights {
  static Value request(ProfileChange& change);
  // Takes the outcome. What has become impossible meanwhile is not granted, and that is no failure.
  // An outcome that was told before is `duplicate_callback`.
  static Value callback(ProfileChange& change);
  // Gives up the requests that the game was ended over; tells whether there were any.
  static bool cancel_pending(Value& cycle);

  // Whether a battle may be shown at that speed.
  static bool speed_available(const Value& settings, int64_t speed, const Value& cycle);
  // {ok, choice}: the better upgrades in place of an open choice, always the same ones for the same
  // run.
  static Value advanced_upgrade(const ContentDB& content, const Value& run, const Value& context);
};
