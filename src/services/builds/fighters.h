#pragma once

// The ids under which the player's side stands in a battle, whoever the partner and the hireling
// are.
namespace Fighters {

constexpr char kPrince[] = "player_prince_001";
constexpr char kPartner[] = "player_partner_001";
constexpr char kHireling[] = "player_hireling_001";  // unless the run has given him another

}  // namespace Fighters
