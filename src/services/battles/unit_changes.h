#pragma once

#include <string>

#include "core/value.h"

// What the events of a battle change about the unit that they happen to.
struct UnitChanges {
  // The unit that an event happens to; "" when there is none.
  static const std::string& unit_of(const Value& event);
  // Changes that unit's view.
  static void apply(const Value& event, Value& view);
};
