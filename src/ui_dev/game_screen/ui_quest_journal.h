#pragma once

#include "core/value.h"

class Control;

// The journal as a player reads it.
struct UiQuestJournal {
  // Adds what QuestJournal::project() answered to a column. Stories that are over only show when
  // they are asked for.
  static void populate(Control& parent, const Value& model, bool show_ended = false);
};
