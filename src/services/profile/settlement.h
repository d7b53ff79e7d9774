#pragma once

#include "services/profile/profile_change.h"

// What happens in the profile once a run is over.
struct Settlement {
  // Takes an upgrade or a trait that the last victory has left to choose.
  static Value choose(ProfileChange& change);
  // Pays the profile for what the run has achieved.
  static Value settle(ProfileChange& change);
  // Goes on to the next run: away from the settlement, or from a run that is given up.
  static Value leave(ProfileChange& change);
  // Accepts the loss of a battle that could have been fought again.
  static Value decline_revive(ProfileChange& change);
};
