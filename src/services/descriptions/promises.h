#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// What an action is good for on a later day: how many wait for the prince at the end of the week,
// what somebody's trust is worth, who is free to join him, and what his companions have learned.
struct Promises {
  // A line for each, already in the player's language, from what `InteractionFeedback` captured
  // before and after.
  static Value lines(const ContentDB& content, const Value& before, const Value& after);
};
