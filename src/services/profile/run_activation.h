#pragma once

#include <string>

#include "services/content/content_db.h"

// Makes the run that the player has drafted.
struct RunActivation {
  // The id of a new run, with a number behind it if the profile knows one of that name: a developer
  // can play a seed or a staged moment again, and each run is settled by its id.
  static std::string new_run_id(const Value& cycle, const std::string& name);

  // Whoever has lived these days before knows some things, and can say so. These are the flags by
  // which conditions ask for it, each with whether it holds.
  static Value past_journeys(int64_t journey, int64_t cycle);
  // Builds it on its first morning and keeps it in the draft, so that an activation which is
  // interrupted goes on with the same run.
  static Value build(const ContentDB& content, Value& cycle);
  // Whether a run is the one that the player has drafted.
  static bool is_as_chosen(const Value& run, const Value& cycle);
  // Has the profile play it.
  static void complete(Value& cycle);
  // Has the profile play a run, with nothing left of the last one.
  static void play(Value& cycle, const std::string& run_id);
};
