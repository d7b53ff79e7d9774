#pragma once

#include "play_text/step_list.h"

// What the player can do on an expedition, and how he sets out.
namespace expedition_steps {

void add_entries(StepList& list);
void add_choice(StepList& list);
// What a room asks of him.
void add_room(StepList& list);
void add_floor(StepList& list);

}  // namespace expedition_steps
