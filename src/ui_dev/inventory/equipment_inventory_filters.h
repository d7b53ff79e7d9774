#pragma once

#include <functional>

#include "core/value.h"
#include "engine/control/control.h"

class UiDragBoard;

// Two lists to choose from, quality and slot, above the equipment that they let through.
struct EquipmentInventoryFilters {
  // What is chosen, as places in the lists; 0 lets everything through. The screen keeps it while it
  // builds itself anew.
  struct State {
    int quality = 0;
    int slot = 0;
  };

  // Adds the lists to a parent, which the state has to outlive. The board below them rests while
  // one of them is open.
  static void attach(Control& parent, State& state, std::function<void()> changed,
                     UiDragBoard& board);
  // The same above things that lie on no board.
  static void attach(Control& parent, State& state, const std::function<void()>& changed);
  static bool matches(const Value& definition, const State& state);
};
