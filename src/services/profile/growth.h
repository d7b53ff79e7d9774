#pragma once

#include "services/profile/profile_change.h"

// What the player buys with the World Essence of his earlier runs.
struct Growth {
  // The next level of a `direction`.
  static Value purchase(ProfileChange& change);
  // Gives everything back for a fee.
  static Value reset(ProfileChange& change);
};
