#pragma once

#include <string_view>

#include "core/value.h"
#include "sim/rules/rule_interpreter.h"

// The statuses with which a fighter enters a battle: {weak_remaining_actions, stun, bleed,
// shields}.
struct InitialStatuses {
  // Only the first fault is told.
  static RuleResult _validate_initial_statuses(const Value& value, std::string_view path);

  // The complete record, its lists in their order.
  static Value _normalized_initial_statuses(const Value& statuses);
  // What a fighter has who brings both.
  static Value merged(const Value& statuses, const Value& more);

  // Weak for the first actions of a battle.
  static Value weakened();
};
