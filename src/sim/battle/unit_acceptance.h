#pragma once

#include "core/value.h"
#include "sim/battle/exact_integer.h"
#include "sim/battle/kinds.h"
#include "sim/rules/rule_path.h"

namespace battles {

// A member of a team has an id, a side and a cell of its own. A blueprint gets them when it is
// summoned; a reinforcement has had them looked at, and may list its statuses.
enum class UnitForm { kMember, kBlueprint, kReinforcement };

Failure accept_unit(const Value& unit, const RulePath& path, UnitForm form, Team team,
                    int64_t rules_version);

// What several checks say.
Failure refuse(const RulePath& path, const char* error);
bool is_filled_text(const Value& value);
// Whether it is a whole number from `lowest` to the largest exact one.
bool is_count(const Value& value, int64_t lowest = 0);

}  // namespace battles
