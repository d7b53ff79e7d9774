#pragma once

#include <cstdint>
#include <string>

#include "core/value.h"

// Whose work it was that the enemies of a finished battle lost health. A wound that bleeds is told
// once for all its layers, whoever opened them; here everyone is credited with a share.
struct LabDamageLedger {
  // The units of the player's side that hurt an enemy: unit to {direct, bleed, total}. `teams` says
  // for each unit whether it is "player" or "enemy". Only health counts, not what shields took.
  static Value read(const Value& record, const Value& teams);

  // Divides an amount by weights (id to weight), so that the shares add up to it: what is left over
  // goes to those who came closest to one more.
  static Value proportional(int64_t amount, const Value& weights);

  // Credits an amount, unless its source fights for the enemy.
  static void _add(Value& credits, const Value& teams, const std::string& source,
                   const std::string& kind, int64_t amount);
};
