#pragma once

#include "core/value.h"

// The run as it goes on once a chapter's last rewards are taken. Each answers {ok, run} and leaves
// the given run as it is.
struct ChapterCheckpoints {
  // What the journal of a chapter's end leaves in the run as the proof of its victory.
  static Value receipt(const Value& journal);

  // The morning of the second chapter.
  static Value build_day8_checkpoint(const Value& run, const Value& receipt);
  // The evening after the second chapter. The player goes on when he wants to.
  static Value _build_day14_checkpoint(const Value& run, const Value& receipt);
  // The morning of the third chapter, for the run that a profile's cycle plays.
  static Value build_day15_checkpoint(const Value& run, const Value& cycle);
  // The end of the campaign.
  static Value build_day21_checkpoint(const Value& run, const Value& journal);

  // Ends what the second chapter's people still waited for.
  static void _expire_chapter2_quests(Value& chapter2);
};
