#pragma once

#include "play_text/step_list.h"

// What the player can do in the world, by what it makes him do first.
namespace world_steps {

void add_battle(StepList& list);
void add_growth(StepList& list);
void add_event(StepList& list);
void add_talk(StepList& list);
// While he is free.
void add_place(StepList& list);
// Learned skills that he could take along in the place of his last one, with the rule that readies
// them.
void add_skills(StepList& list, const char* call, Value (*ready)(Value& run, const Value& ids));

}  // namespace world_steps
