#pragma once

#include <set>
#include <string>

#include "services/content/content_db.h"

// What the first week leaves in a run, for whoever asks whether a condition can ever hold.
struct FirstWeek {
  using Names = std::set<std::string, std::less<>>;

  // With all that events can change, as the first one leaves it.
  static Value begun(const ContentDB& content);
  // The flags that the program, earlier journeys and what happens in rooms may have set.
  static Names noted_flags(const ContentDB& content);
};
