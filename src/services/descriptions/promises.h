#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// What the effects of an answer mean for those who walk with the prince, or may do so later: what
// they learn, whose trust he wins and who is free to join him. No receipt tells of it.
struct CompanionOutlook {
  // A line for each companion, already in the player's language.
  static Value lines(const ContentDB& content, const Value& effects);
};
