#pragma once

#include <string_view>

#include "core/value.h"

// The player's side of a battle: under which ids it stands there, whoever the partner and the
// hireling are, and where.
namespace Fighters {

constexpr char kPrince[] = "player_prince_001";
constexpr char kPartner[] = "player_partner_001";
constexpr char kHireling[] = "player_hireling_001";  // unless the run has given him another

// A companion as he comes out of a battle. Without health, he stands no more that day.
inline Value wounded(Value companion, int64_t hp) {
  companion.set("current_hp", hp > 0 ? hp : 0);
  companion.set("down_today", hp <= 0);
  return companion;
}

// Whoever was struck down stays at home for the day.
inline bool can_fight(const Value& companion) {
  return companion.is_object() && !companion.flag("down_today") &&
         companion.integer("current_hp") > 0;
}

// A place in the formation, as in ("front", "left").
inline Value cell(std::string_view row, std::string_view column) {
  return Object{{"row", row}, {"column", column}};
}

}  // namespace Fighters
