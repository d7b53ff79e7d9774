#pragma once

#include <string_view>

#include "core/value.h"
#include "sim/battle/exact_integer.h"

namespace battles {

// What is wrong with a battle's input, in the first place where anything is; nothing when it can be
// fought. Only what a battle relies on is looked at.
Failure accept_input(const Value& input);

// Reinforcements are looked at when their time comes.
Failure accept_reinforcement(const Value& unit, int64_t rules_version, std::string_view path);

}  // namespace battles
