#pragma once

#include "core/value.h"

// Fights a battle to its end. Battles play themselves: the same input gives the same battle, byte
// for byte, on every machine, so a stored one can be repeated and checked at any time.
struct BattleSimulator {
  static constexpr int64_t BATTLE_INPUT_SCHEMA_VERSION = 1;
  static constexpr int64_t BATTLE_RULES_VERSION = 3;
  static constexpr int64_t CAMPAIGN_BATTLE_RULES_VERSION = 4;
  static constexpr int64_t CHAPTER3_BATTLE_RULES_VERSION = 5;
  static constexpr int64_t EVENT_FORMAT_VERSION = 1;

  // What happened, and how it ended: {ok, events, final_state, result, battle_rng_end, metrics, …}
  // with their hashes. A refused input gives an answer of the same form with the result
  // "invalid_input"; a battle that could not be finished gives "simulation_failed".
  static Value simulate(const Value& input_snapshot);

  // {ok}, or {ok: false, path, error}: whether `simulate` would fight this battle.
  static Value accept(const Value& input_snapshot);
};
