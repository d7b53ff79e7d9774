#pragma once

#include "sim/battle/battle.h"

namespace battles {

// Lets a prince's passives answer the death of one of his summons: some shorten his cooldowns, some
// will bring it back.
void handle_summon_death(Battle& battle, const Unit& dead);

// Brings back the summons whose time has come.
void try_pending_revives(Battle& battle);

}  // namespace battles
