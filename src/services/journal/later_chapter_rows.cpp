/*
 * Turns the stored quest states of a later chapter into journal rows. The state of a quest picks a
 * definition from the journal copy, special cases may swap it for another, and the reader builds
 * the row from it. A row that promises something must then be backed by a dialogue proof, which
 * can lower its status, add a reward and evidence, or drop it. Rows that lead to a dungeon are
 * checked last for access and for time left.
 */
#include "services/journal/later_chapter_rows.h"

#include <algorithm>

#include "core/is.h"
#include "core/text_format.h"
#include "services/campaign/chapter_progress.h"
#include "services/content/word_list.h"
#include "services/documents/chapter_context.h"
#include "services/journal/dialogue_proof.h"
#include "services/journal/journal_copy.h"
#include "services/journal/quest_journal.h"

namespace {

constexpr int64_t kPartnersFights = 3;

// What an answer gives the prince.
std::string reward_of(const JournalReader& reader, const Value& choice) {
  const Value owned = reader.chapter["inventory"]["artifact_ids"];
  int64_t gold = 0;
  Value parts = Value::array();
  for (const Value& effect : choice["effects"]) {
    const std::string type = effect.text("type");
    // Negative amounts count as zero, so an effect that takes gold never lowers the promised sum.
    if (type == "gold") gold += std::max<int64_t>(0, effect.integer("amount"));
    if (type != "grant_item_once") continue;
    // An artifact already owned is told as its duplicate gold: an effect of 50 gold and an owned
    // item worth 30 read as one sum of 80.
    if (owned.contains(effect["item_id"])) {
      gold += std::max<int64_t>(0, effect.integer("duplicate_gold"));
    } else {
      parts.push(reader.name_of("artifacts", effect.text("item_id")));
    }
  }
  if (gold > 0) parts.insert(0, reader.copy("gold", {gold}));
  return TextFormat::joined(parts, reader.english ? " + " : "、");
}

// How a state is told: by its own definition, or as an end like others.
Value definition_of(const Value& copy, const std::string& state) {
  const Value definition = copy["stages"][state];
  const bool is_end = std::ranges::count(QuestJournal::ENDED, state) > 0;
  // The copy's own definition wins. Only an end state falls back to a shared text, so "failed"
  // gets the key "ended_failed"; any other unknown state yields no object, and row_of then tells
  // nothing.
  if (definition.is_object() || !is_end) return definition;
  return Object{{"status", "ended"}, {"next_key", "ended_" + state}};
}

// Keeps what is only promised honest; false for an offer that nobody makes now.
bool settle_status(const JournalReader& reader, const Value& definition, Value& row) {
  const std::string status = row.text("status");
  if (status != "ready" && status != "available") return true;
  const bool offered = status == "available";
  const Value proof = prove_dialogue(reader, definition,
                                     offered ? definition.text_or("accept_state", "accepted") : "");
  // Without proof a ready row stays in the journal as active, while an unproven offer returns
  // false and is dropped by row_of.
  if (proof.empty()) {
    row.set("status", "active");
    return !offered;
  }
  for (const Value& trace : proof["evidence"]) row.push("evidence", trace);
  if (!offered) row.set("reward", reward_of(reader, proof["choice"]));
  return true;
}

std::string note_on_dungeon(const JournalReader& reader, const std::string& id) {
  const Value record = ChapterProgress::dungeon_record(reader.run, id);
  // Closed is tested before unlocked, so a dungeon that was open once and is now shut gets the
  // closed note. An empty result leaves the row's own note alone.
  if (record.flag("closed")) return reader.copy("dungeon_closed");
  return record.flag("unlocked") ? "" : reader.copy("dungeon_not_open");
}

// The row of one story; null when there is nothing to tell.
Value row_of(const JournalReader& reader, const std::string& quest, const Value& copy) {
  constexpr WordList kUntold = {"unmet", "unavailable", "derive_from_rescued",
                                "derive_from_handed_to_guild"};
  const Value record = reader.domain()[quest];
  const std::string state = record.text_or("state", "unmet");
  Value definition = definition_of(copy, state);
  if (kUntold.contains(state) || !definition.is_object()) return Value();

  // The last day itself still counts: with last_day 10 the story is too late from day 11 on. The
  // swaps further down run later and so win over this one.
  if (definition.has("last_day") &&
      reader.chapter.integer("day") > definition.integer("last_day")) {
    definition = copy["too_late"];
  }
  std::string progress;
  if (state == "joined") {
    // Wins are capped, so five victories are shown as 3 of 3, and the comparison below still holds
    // after further fights.
    const int64_t wins = std::min(kPartnersFights, record.integer("victories"));
    progress = reader.copy("victories", {wins, kPartnersFights});
    if (wins == kPartnersFights) definition = copy["training"];
  }
  // On the day of the help itself the "helped" text stays; the followup starts the day after.
  if (quest == "olivia" && state == "helped" &&
      reader.chapter.integer("day") > record.integer("helped_day")) {
    definition = copy["followup"];
  }
  const std::string id = "chapter" + std::to_string(reader.number) + "/" + quest;
  Value row = reader.row(id, copy["title"].text(reader.english ? "en" : "zh"), definition);
  row.set("progress", progress);
  row.push("evidence", quest + "/" + state);
  // This needs the final definition, since both the row's status and the accept state to prove
  // come from it.
  if (!settle_status(reader, definition, row)) return Value();
  if (row.text("target_kind") == "dungeons") {
    const std::string closed = note_on_dungeon(reader, row.text("target_id"));
    if (!closed.empty()) row.set("note", closed);
    // A story without its own last day runs until the chapter's last day.
    const int64_t last_day =
        definition.integer("last_day", ChapterContext::last_day(reader.chapter));
    if (reader.has_no_trip_left(row.text("target_id"), last_day)) reader.end_without_trip(row);
  }
  return row;
}

}  // namespace

Value later_chapter_rows(const JournalReader& reader) {
  Value rows = Value::array();
  const Value quests = JournalCopy::file()["chapters"][std::to_string(reader.number)];
  for (const auto& [quest, copy] : quests.members()) {
    const Value row = row_of(reader, std::string(quest), copy);
    if (row.is_object()) rows.push(row);
  }
  return rows;
}
