#pragma once

#include <string>

#include "core/value.h"
#include "sim/battle/exact_integer.h"
#include "sim/battle/modifier_schema.h"
#include "sim/rules/rule_path.h"

namespace battles {

// Whether a specialty names a skill and what of it becomes stronger; older battles know none.
bool is_legal_specialty(const Value& modifier, const ModifierSchema::Type& type,
                        int64_t rules_version);

// Looks at all that a modifier holds.
Failure accept_modifier(const std::string& id, const Value& modifier, const RulePath& path,
                        const ModifierSchema::Type& type, int64_t rules_version);

}  // namespace battles
