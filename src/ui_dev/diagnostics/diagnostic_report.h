#pragma once

#include "core/value.h"

// Tells what the diagnostics have found to those who can't see the screen.
struct DiagnosticReport {
  // Sets data attributes of the page that the game runs in. Truths are written as "pass" and
  // "fail".
  static void publish(const Value& facts);
  // Prints one line to the console: PHASE1_DIAGNOSTICS={…}
  static void print(int phase, const Value& facts);
};
