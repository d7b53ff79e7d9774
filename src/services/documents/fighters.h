#pragma once

#include <string_view>

#include "core/value.h"

// The player's side of a battle: under which ids it stands there, whoever the partner and the
// hireling are, and where.
namespace Fighters {

constexpr char kPrince[] = "player_prince_001";
constexpr char kPartner[] = "player_partner_001";
constexpr char kHireling[] = "player_hireling_001";  // unless the run has given him another

// A place in the formation, as in ("front", "left").
inline Value cell(std::string_view row, std::string_view column) {
  return Object{{"row", row}, {"column", column}};
}

}  // namespace Fighters
