#pragma once

#include "play_text/step_list.h"

// What leads from chapter to chapter, from run to run, and to the next one after that.
namespace campaign_steps {

// Whether the profile wants something before the run can go on.
bool is_profile_due(const Value& cycle);
void add_profile(StepList& list, const Value& cycle);

// Whether the run stands at the end of a chapter.
bool is_chapter_over(const Value& run);
void add_chapter_end(StepList& list);

}  // namespace campaign_steps
