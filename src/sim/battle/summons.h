#pragma once

#include <vector>

#include "sim/battle/battle.h"

namespace battles {

// The cells that no living unit of the team holds, row by row from the front.
std::vector<Slot> legal_empty_slots(const Battle& battle, Team team);
// One of them by chance; a single one needs a draw too.
Slot choose_random_slot(Battle& battle, std::vector<Slot> slots);

int64_t owned_living_summon_count(const Battle& battle, const Unit& owner);

// Whether a cell is free and the skill's limit of summons is not reached.
bool has_summon_room(Battle& battle, const Unit& summoner, const Skill& skill);

Failure summon_units(Battle& battle, Unit& summoner, const Value& effect, const Value& skill_id);

}  // namespace battles
