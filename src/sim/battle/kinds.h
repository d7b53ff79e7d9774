#pragma once

#include <string_view>

#include "core/value.h"

namespace battles {

enum class Team { kPlayer, kEnemy };

constexpr Team opposing(Team team) {
  return team == Team::kPlayer ? Team::kEnemy : Team::kPlayer;
}
const Value& name_of(Team team);

enum class Status { kNone, kBleed, kWeak, kStun, kShield };

// Content also writes "weakness" for "weak"; capital letters don't count.
Status parse_status(std::string_view name);
const Value& name_of(Status status);

// The status that an effect brings, under the name that it gives.
std::string status_name(const Value& effect);

// "physical", "magical", "all", or another name in small letters, which fits only itself and "all".
Value normalize_damage_type(std::string_view name);

}  // namespace battles
