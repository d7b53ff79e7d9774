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

// What he talks about with somebody who is here, or null. Whoever stayed behind says no more.
Value small_talk(const Value& chapter);

// What he could wear or take along instead of what he does now, with the command and the rule that
// change it. A skill takes the place of his last one.
void add_equipment(StepList& list, const char* call,
                   Value (*wear)(const ContentDB& content, Value& run, const std::string& id));
void add_skills(StepList& list, const char* call, Value (*ready)(Value& run, const Value& ids));

}  // namespace world_steps
