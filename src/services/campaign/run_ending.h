#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// The end of a run. Its record, `phase7_terminal`, tells how the run has ended and what the player
// still has to choose: an upgrade for each level of his last victory, and then a trait.
struct RunEnding {
  // The record of a run's end, with nothing left to choose. The receipt names the battle that has
  // decided it.
  static Value terminal_record(const ContentDB& content, const Value& receipt, const Value& result,
                               int64_t days, bool campaign_complete);
  // Ends a run with the battle that has decided it: {ok, run}.
  static Value prepare_terminal(const ContentDB& content, const Value& run, const Value& record);
  // Ends a run whose campaign is complete, when the player wants that: {ok, run}.
  static Value prepare_completed_campaign_terminal(const ContentDB& content, const Value& run);
  // The run with what there is to choose next: {ok, run}.
  static Value _next_terminal_choice(const ContentDB& content, const Value& run);
  // Takes one of it: {ok, run}.
  static Value choose(const ContentDB& content, const Value& run, const std::string& choice_id,
                      const std::string& selected_id);
};
