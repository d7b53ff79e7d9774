#pragma once

#include "sim/battle/battle.h"

namespace battles {

// What a unit does at its turn; nothing without a skill.
struct Action {
  const Skill* skill = nullptr;
  UnitList targets = {};
};

// Whether a unit could use a skill now, given the enemy whom it would strike.
bool is_skill_usable(Battle& battle, const Unit& unit, const Skill& skill,
                     const Unit* current_target);

// Enemies do what they have planned, if they still can; all others decide now.
Action select_action(Battle& battle, Unit& unit);

// Plans a unit's next action for all to see.
void generate_intent(Battle& battle, Unit& unit, const char* reason);

}  // namespace battles
