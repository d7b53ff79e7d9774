#pragma once

#include "services/profile/profile_change.h"

// Before a run the player picks the artifacts that it begins with, one after the other, each from a
// new offer. All offers come from one random stream of the run that is about to begin.
//
// The draft keeps what it was made with, the pool of artifacts and the prices, so that an offer
// never changes beneath the player.
struct StartingDraft {
  // Makes the draft of a new run, in the cycle that is asked for, with its first offer.
  static Value begin(ProfileChange& change);
  // Pays for another offer.
  static Value reroll(ProfileChange& change);
  // Takes an artifact. After the last one the run can begin.
  static Value select(ProfileChange& change);

  // Has a draft that was made with older content go on with this one, and gives up one that cannot,
  // for what was paid. Tells whether it changed anything.
  static bool carry_over(const ContentDB& content, Value& cycle);

  // The artifacts that a run can begin with, each with its texts.
  static Value legal_artifacts(const ContentDB& content);
  // {ok, ids, rng}: what is offered next. After a previous offer at least one artifact is another.
  static Value starting_offer(const Value& settings, const Value& draft,
                              const Value& previous = Value::array());
  static int64_t starting_pick_count(const Value& draft);
  static Value starting_selected_ids(const Value& draft);
};
