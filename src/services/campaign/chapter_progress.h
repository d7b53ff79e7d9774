#pragma once

#include <string>

#include "core/value.h"

// How the stories of the chapters go on: with the days, with battles, and with what an expedition
// brings home. These change the documents that they are given.
struct ChapterProgress {
  // What a new day brings about, or the end of a chapter's last one. Takes the answer of the clock,
  // whose chapter changes too.
  static void apply_day_result(Value& run, Value& day_change);
  // Counts a won battle for the partner whose story asks for it.
  static void record_partner_victory(Value& run, const Value& record, const Value& participant_map);

  // What the end of an expedition means for the second chapter's abbey, and for the dungeons of the
  // third. Its loot must be in the inventory by then.
  static void settle_exploration_story(Value& chapter2, const Value& chapter,
                                       const Value& exploration, bool sample_committed);
  // Only a safe way out after the boss closes a dungeon, and with it fails whoever still waited for
  // something from there.
  static void settle_exploration(Value& chapter3, const Value& chapter, const Value& exploration,
                                 bool safely, const Value& carried_story_ids);
  // Ends what the third chapter's people still waited for.
  static void expire_quests(Value& chapter3);

  // {unlocked, closed, endpoint_complete} of a dungeon, wherever the run keeps it; empty for one
  // that has none.
  static Value dungeon_record(const Value& run, const std::string& dungeon_id);
  // Tells whether the dungeon has a place for it.
  static bool set_dungeon_record(Value& run, const std::string& dungeon_id, const Value& record);
};
