#pragma once

#include "services/content/content_db.h"

// Makes the run that the player has drafted.
struct RunActivation {
  // Builds it on its first morning and keeps it in the draft, so that an activation which is
  // interrupted goes on with the same run.
  static Value build(const ContentDB& content, Value& cycle);
  // Whether a run is the one that the player has drafted.
  static bool is_as_chosen(const Value& run, const Value& cycle);
  // Has the profile play it.
  static void complete(Value& cycle);
};
