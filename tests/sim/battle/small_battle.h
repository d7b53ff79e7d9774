#pragma once

#include <initializer_list>
#include <string>
#include <string_view>

#include "core/value.h"

// A unit with the given stats, all others being 0, who knows nothing but his normal attack.
Value small_unit(const std::string& id, const std::string& role, const std::string& position,
                 std::initializer_list<Member> stats);

// A hero with one skill against two wolves.
Value small_battle();

// The same with one value put elsewhere; the place is written as in "teams.enemy.0.stats.hp".
Value with(Value document, std::string_view place, const Value& value);
