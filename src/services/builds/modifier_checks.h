#pragma once

#include <string_view>

#include "core/value.h"
#include "sim/rules/rule_interpreter.h"

// Examines the combat modifiers that a build brings into a battle. Only the first fault is told.
struct ModifierChecks {
  static RuleResult _validate_modifier(const Value& value, std::string_view path);
};
