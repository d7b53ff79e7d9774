/*
 * Resets a beaten prince's health and place in the chapter, and notes the day in its flags.
 */
#include "services/exploration/rescue.h"

#include <algorithm>

#include "services/documents/chapter_context.h"

void Rescue::carry_home(Value& chapter) {
  const int64_t max_hp = chapter["prince"].integer("max_hp", 1);
  // The division rounds down, so 50 gives 37; a maximum of 1 would give 0, which the lower bound
  // turns into 1.
  chapter.set("prince", "current_hp", std::max<int64_t>(1, max_hp * 3 / 4));
  chapter.set("location_id", ChapterContext::guild_location(chapter));
  chapter.set("flags", "carried_home_day", chapter["day"]);
}
