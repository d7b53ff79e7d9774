/*
 * Gives the row builders their texts, their checks for a last trip and the common shape of a row.
 * Texts come either from the journal's own copy or from the content, both in the reader's
 * language.
 */
#include "services/journal/journal_reader.h"

#include "services/journal/journal_copy.h"
#include "services/world/map_service.h"

std::string JournalReader::copy(const std::string& key, const std::vector<Value>& words) const {
  // Definitions may leave a key out; returning early avoids a warning for a text that nobody
  // wanted.
  return key.empty() ? "" : JournalCopy::fill(key, english, words);
}

std::string JournalReader::content_text(const std::string& text_id) const {
  return JournalCopy::translated(content.get_text(text_id), english);
}

std::string JournalReader::name_of(const std::string& category, const std::string& id) const {
  return id.empty() ? "" : content_text(content.get_definition(category, id).text("text_id"));
}

bool JournalReader::has_time_for_trip(const Value& from, const std::string& dungeon_id) const {
  const Value dungeon = content.get_definition("dungeons", dungeon_id);
  // The way comes off the day first, then the entry must still fit: with 5 left on arrival and an
  // entry cost of 6 there is no time. A trip that can't be made gives no object and counts as no
  // time.
  const Value there = MapService::after_travel(content, from, dungeon.text("entry_location_id"));
  return there.is_object() && there.integer("time_current") >= dungeon.integer("entry_time_cost");
}

bool JournalReader::has_no_trip_left(const std::string& dungeon_id, int64_t last_day) const {
  // Before the last day another trip is still to come, and during an exploration the trip is under
  // way.
  if (chapter.integer("day", 1) < last_day || chapter["exploration"].is_object()) return false;
  // On the last day one exploration is all, so having explored today settles it without looking at
  // the time.
  return chapter.flag("explored_today") || !has_time_for_trip(chapter, dungeon_id);
}

void JournalReader::end_without_trip(Value& row) const {
  // What the stage tells of the errand holds no longer, so this stands in its place.
  row.set_all({{"status", "ended"}, {"next", copy("no_trip_left")}, {"note", ""}});
}

Value JournalReader::row(const std::string& id, const std::string& title,
                         const Value& definition) const {
  const std::string target = definition.text("target_id");
  const std::string kind = definition.text_or("target_kind", "maps");
  // Every field is present from the start, even if empty. Callers fill in body, progress and
  // evidence. A definition without a status is active, and one without a target kind points to a
  // map.
  return Object{{"id", id},
                {"title", title},
                {"status", definition.text_or("status", "active")},
                {"body", ""},
                {"next", copy(definition.text("next_key"))},
                {"note", copy(definition.text("note_key"))},
                {"target_id", target},
                {"target_kind", kind},
                {"target_name", name_of(kind, target)},
                {"reward", ""},
                {"progress", ""},
                {"evidence", Value::array()}};
}
