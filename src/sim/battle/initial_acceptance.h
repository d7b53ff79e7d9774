#pragma once

#include "core/value.h"
#include "sim/battle/exact_integer.h"
#include "sim/rules/rule_path.h"

namespace battles {

// Looks at the state in which a unit enters the battle.
Failure accept_initial(const Value& unit, const RulePath& path, bool may_list_statuses);

}  // namespace battles
