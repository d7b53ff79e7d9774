#pragma once

#include "core/value.h"

// Which of the things that battles are made of a battle has shown.
struct BattleCoverage {
  // {formation, formation_summary, intent, status, summon, boss_phase}: truths, beside the summary.
  static Value of(const Value& teams, const Value& events);
  // Who stands where in both teams: the lines of a table, each an array of its cells.
  static Value formation_lines(const Value& teams);
};
