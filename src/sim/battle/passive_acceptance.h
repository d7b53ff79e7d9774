#pragma once

#include "core/value.h"
#include "sim/battle/exact_integer.h"
#include "sim/rules/rule_path.h"

namespace battles {

// Looks at a unit's passives: its build's modifiers in full, the traits of its kind by name only.
Failure accept_passives(const Value& passives, const RulePath& path, int64_t rules_version);

}  // namespace battles
