#pragma once

#include <string_view>

#include "core/value.h"
#include "sim/rules/rule_interpreter.h"

// Examines the prince's build before it goes into a battle. Only the first fault is told.
struct CombatProfileChecks {
  static RuleResult _validate_combat_profile(const Value& value, std::string_view path);

  // The first stat that must not be below zero and is; empty when there is none.
  static std::string_view negative_stat(const Value& stats);
};
