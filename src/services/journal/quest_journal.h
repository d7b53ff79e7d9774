#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// What a player should know of his run: what the chapter is about and when it ends, which stories
// he is in and what comes next in them, and where there is still something to explore.
//
// A story that can go on at once is only called so when the prince can really get there, is met by
// somebody, and can pay what it costs.
struct QuestJournal {
  static constexpr const char* GROUP_ORDER[] = {"ready", "active", "available", "ended"};
  static constexpr const char* ENDED[] = {"completed", "trained", "ready_for_ch3",
                                          "declined",  "failed",  "expired"};

  // {main, groups, quests, expeditions, deadline, next, growth, english, suggested}
  //
  // `groups` holds the rows by status: {id, title, status, status_label, ended, body, next, note,
  // target_id, target_kind, target_name, reward, progress, evidence}, the last telling why the row
  // is as it is. Without a locale the display language counts.
  static Value project(const ContentDB& content, const Value& run, const std::string& locale = "");
  // What the prince lacks for his next level, in a line.
  static std::string growth(const Value& chapter, bool english = false);
};
