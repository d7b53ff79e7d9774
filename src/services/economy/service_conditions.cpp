/*
 * Picks the day, the prince's level and two dungeon flags out of a chapter; a missing day or level
 * counts as 1.
 */
#include "services/economy/service_conditions.h"

Value ServiceConditions::context(const Value& chapter) {
  const Value dungeons = chapter["dungeons"];
  return Object{{"stats", Object{{"current_day", chapter.integer("day", 1)},
                                 {"level", chapter["prince"].integer("level", 1)}}},
                {"flags", Object{{"goblin_unlocked", dungeons.flag("goblin_unlocked")},
                                 {"bone_unlocked", dungeons.flag("bone_unlocked")}}}};
}
