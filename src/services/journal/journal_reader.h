#pragma once

#include <string>
#include <vector>

#include "core/value.h"
#include "services/content/content_db.h"

// The run that a journal is about, and how its texts are written.
struct JournalReader {
  const ContentDB& content;
  Value run;
  Value chapter;   // the chapter state
  int64_t number;  // of the chapter
  bool english;

  // What a later chapter's story needs.
  Value domain() const { return run["chapter" + std::to_string(number)]; }

  std::string copy(const std::string& key, const std::vector<Value>& words = {}) const;
  std::string content_text(const std::string& text_id) const;
  // The name of a place, a dungeon or an artifact; "" for no id.
  std::string name_of(const std::string& category, const std::string& id) const;
  // Whether the rest of the day is long enough for a trip, from where the prince is in `from`.
  bool has_time_for_trip(const Value& from, const std::string& dungeon_id) const;
  // Whether no trip to a dungeon is left up to that day. Whoever is inside one has his.
  bool has_no_trip_left(const std::string& dungeon_id, int64_t last_day) const;
  // Ends a row for which the prince would have to go out once more.
  void end_without_trip(Value& row) const;
  // A row as its definition has it; see QuestJournal.
  Value row(const std::string& id, const std::string& title, const Value& definition) const;
};
