/*
 * Turns the dialogues' own journal entries into rows for the first chapter. An entry whose
 * condition holds gives its first matching stage, and that stage's text id picks the row's
 * definition from the journal's copy file. The row is then corrected by what the chapter state
 * says about days, fights, waiting events and trips left. These corrections overwrite one another,
 * so their order counts.
 */
#include "services/journal/first_chapter_rows.h"

#include <algorithm>

#include "services/documents/chapter_context.h"
#include "services/journal/journal_copy.h"
#include "services/rooms/dialogue_data.h"

namespace {

// Stages are known by their text ids. These four get rules of their own below, so a renamed id
// would silently lose its rule.
constexpr char kFightWithHearn[] = "text_narrative_journal_hearn_3";
constexpr char kAilinIsWaiting[] = "text_narrative_journal_ailin_6";
constexpr char kWolvesAbandoned[] = "text_narrative_journal_gray_wolf_2";
constexpr char kMoonwortAfterCairn[] = "text_narrative_journal_ailin_10";
constexpr int64_t kHearnsFights = 2;

// The first stage that holds now.
Value current_stage(const JournalReader& reader, const Value& entry) {
  // The order of the stages decides when several hold. With none, the caller gets an empty stage
  // id.
  for (const Value& stage : entry["stages"]) {
    if (DialogueData::matches(reader.chapter, stage["condition"])) return stage;
  }
  return Value();
}

// Some stages say more than their definition can.
void add_details(const JournalReader& reader, const std::string& stage, Value& row) {
  const Value series = reader.chapter["series"];
  const int64_t day = reader.chapter.integer("day", 1);
  if (stage == kFightWithHearn) {
    // Capped, so that a third win still reads as 2 of 2.
    const int64_t wins = std::min(kHearnsFights, series["hearn"].integer("battle_wins"));
    // Ready only from the day after d1_day; on that day itself the definition's text stays.
    row.set("progress", reader.copy("victories", {wins, kHearnsFights}));
  } else if (stage == kAilinIsWaiting && day > series["ailin"].integer("d1_day", 1)) {
    row.set("next", reader.copy("ailin_return"));
    row.set("status", "ready");
  } else if (stage == kWolvesAbandoned) {
    // Abandoned on day 3, the ruins are due on day 4. If the chapter ends on day 3, the row ends
    // at once. Through day 4 it carries the note with the day, and from day 5 on it tells that
    // they were missed.
    const int64_t due = series["gray_wolf"].integer("abandoned_day", 1) + 1;
    if (due > ChapterContext::last_day(reader.chapter)) return reader.end_without_trip(row);
    row.set("note", reader.copy("ruins_day", {due}));
    if (day <= due) return;
    row.set_all({{"status", "ended"}, {"next", ""}, {"note", reader.copy("missed_ruins")}});
  }
}

// Whether no trip is left on which the prince could still find what he looks for. A trip has room
// for one errand.
bool is_too_late(const JournalReader& reader, const std::string& stage, const Value& row) {
  // Only an errand in a dungeon needs a trip.
  if (row["target_kind"] != "dungeons") return false;
  const int64_t last_day = ChapterContext::last_day(reader.chapter);
  // This stage is too late on the whole last day, even with a trip still to be made; the others
  // end only when that trip is gone too.
  return stage == kMoonwortAfterCairn ? reader.chapter.integer("day", 1) >= last_day
                                      : reader.has_no_trip_left(row.text("target_id"), last_day);
}

bool event_waits(const JournalReader& reader, const std::string& event_id,
                 const Value& location_id) {
  const Value event = reader.content.get_definition("events", event_id);
  // The conditions are asked as if the prince stood at the target already. Only the place is
  // changed, so day and time are those of now.
  Value there = reader.chapter;
  there.set("location_id", location_id);
  const auto holds = [&](const Value& condition) {
    return DialogueData::matches(there, condition);
  };
  // An unknown event never waits; without this check its empty condition lists would pass.
  return !event.empty() && std::ranges::all_of(event["trigger_conditions"], holds) &&
         std::ranges::none_of(event["expiry_conditions"], holds);
}

}  // namespace

Value first_chapter_rows(const JournalReader& reader) {
  Value rows = Value::array();
  for (const Value& entry : DialogueData::catalog(reader.content)["journal"]) {
    if (!DialogueData::matches(reader.chapter, entry["condition"])) continue;
    const std::string stage = current_stage(reader, entry).text("text_id");
    const Value definition = JournalCopy::file()["first_stages"][stage];
    // Stages without a definition give no row.
    if (!definition.is_object()) continue;
    Value row =
        reader.row(entry.text("id"), reader.content_text(entry.text("title_text_id")), definition);
    row.set("body", reader.content_text(stage));
    row.push("evidence", entry.text("id") + "/" + stage);
    add_details(reader, stage, row);
    const Value events = definition["ready_events"];
    const auto waits = [&](const Value& event) {
      return event_waits(reader, event.as_text(), row["target_id"]);
    };
    // Comes after the details, so a row made ready there falls back to active while none of its
    // events waits.
    if (!events.empty() && std::ranges::none_of(events, waits)) row.set("status", "active");
    // Has the last word: it replaces status, next step and note, whatever was set before.
    if (is_too_late(reader, stage, row)) reader.end_without_trip(row);
    rows.push(row);
  }
  return rows;
}
