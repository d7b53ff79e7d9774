#pragma once

#include "core/value.h"
#include "sim/rules/rule_interpreter.h"

// Examines a request for a battle before any content is looked up. Only the first fault is told.
struct BattleRequestChecks {
  static RuleResult _validate_request(const Value& request);
};
