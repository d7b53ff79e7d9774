/*
 * Builds the journal's rows for the dungeons of the reader's chapter, in the order in which the
 * journal's copy file lists them. Each row joins the run's record of the dungeon with names from
 * the content.
 */
#include "services/journal/expeditions.h"

#include <algorithm>

#include "services/campaign/chapter3_state.h"
#include "services/campaign/chapter_progress.h"
#include "services/documents/chapter_context.h"
#include "services/journal/journal_copy.h"

namespace {

// In the third chapter a dungeon is done for whoever came out again.
bool is_done(const JournalReader& reader, const std::string& id, const Value& record) {
  // Other chapters go by the record alone. The third looks up the dungeon's key and asks the
  // domain; a dungeon that isn't in the table counts as not done.
  if (reader.number != 3) return record.flag("endpoint_complete");
  for (const auto& [dungeon, key] : Chapter3State::DUNGEONS) {
    if (dungeon == id) return Chapter3State::safe_clear(reader.domain(), std::string(key));
  }
  return false;
}

// Done wins over closed, so a dungeon that is both reads as done.
const char* status_key(const JournalReader& reader, bool done, bool closed) {
  if (done) return reader.number == 1 ? "expedition_done" : "expedition_safe";
  return closed ? "expedition_closed" : "expedition_open";
}

}  // namespace

Value expedition_rows(const JournalReader& reader) {
  Value rows = Value::array();
  for (const Value& dungeon : JournalCopy::file()["dungeons"][std::to_string(reader.number)]) {
    const std::string& id = dungeon.as_text();
    const Value record = ChapterProgress::dungeon_record(reader.run, id);
    const bool done = is_done(reader, id, record);
    const bool closed = record.flag("closed");
    // A done dungeon stays in the list even when its record isn't unlocked. A closed one stays
    // too, as long as it was unlocked.
    if (!done && !record.flag("unlocked")) continue;
    const Value place = reader.content.get_definition("dungeons", id)["entry_location_id"];
    rows.push(Object{{"id", id},
                     {"title", reader.name_of("dungeons", id)},
                     {"place", reader.name_of("maps", place.to_text())},
                     {"done", done},
                     {"closed", closed},
                     {"status", reader.copy(status_key(reader, done, closed))},
                     {"target_id", ChapterContext::guild_location(reader.chapter)}});
  }
  return rows;
}
