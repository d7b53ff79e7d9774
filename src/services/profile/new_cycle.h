#pragma once

#include "core/value.h"

// The `cycle` of a profile: what the player is doing, and all that he keeps from run to run.
struct NewCycle {
  // That of a profile which has none yet. An older profile brings what it has bought in the
  // `values` of its permanent state.
  static Value create(const Value& values, const std::string& legacy_root);
  // Has the profile play the run that it brings along from the time before there were profiles.
  static void adopt(Value& cycle, const Value& run);
  // Adds what came later than the profile.
  static void _normalize_growth(Value& cycle);
};
