#pragma once

#include <string>

#include "core/value.h"

// What a replay shows of one unit: {instance_id, definition_id, team, position, alive, hp, max_hp,
// action_bar_bp, shield, bleed, intent, …}.
struct UnitView {
  // As the unit begins, by its snapshot in the battle's input. The side counts where the snapshot
  // names none.
  static Value of_snapshot(const Value& snapshot, const std::string& side, bool summoned);
  // As the battle left it, by its state at the end.
  static Value of_final_state(const Value& state, const std::string& side, bool summoned);

  // The cell that a document names, as in "front_left"; "invalid" when it names none.
  static Value cell_of(const Value& position);
};
