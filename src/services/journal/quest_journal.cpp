/*
 * Assembles the whole journal from a run. The chapter number decides which story rows are built,
 * the stories that span chapters are added, and ready rows whose place is out of reach today are
 * lowered to active. After that the rows are grouped by status and sorted, and the expeditions are
 * computed to feed the main objective. Status changes have to come before the grouping, since the
 * status alone decides where a row lands.
 */
#include "services/journal/quest_journal.h"

#include <algorithm>

#include "services/campaign/chapter_progress.h"
#include "services/documents/chapter_context.h"
#include "services/documents/experience.h"
#include "services/journal/expeditions.h"
#include "services/journal/first_chapter_rows.h"
#include "services/journal/journal_copy.h"
#include "services/journal/journal_reader.h"
#include "services/journal/later_chapter_rows.h"
#include "services/journal/main_objective.h"
#include "services/stories/beggar_quest_rules.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/text/display_locale.h"
#include "services/world/map_service.h"

namespace {

// Whether the prince can still go into any of the chapter's dungeons.
bool can_go_down(const JournalReader& reader) {
  const int64_t last_day = ChapterContext::last_day(reader.chapter);
  const Value dungeons = JournalCopy::file()["dungeons"][std::to_string(reader.number)];
  // One dungeon that is not closed and still has time for a trip is enough.
  return std::any_of(dungeons.begin(), dungeons.end(), [&](const Value& dungeon) {
    const std::string& id = dungeon.as_text();
    return !ChapterProgress::dungeon_record(reader.run, id).flag("closed") &&
           !reader.has_no_trip_left(id, last_day);
  });
}

// The stories that run through all chapters.
void add_long_stories(const JournalReader& reader, Value& rows) {
  const std::string run_id = reader.run.text("run_id");
  const Value dragon = DragonQuestRules::preview(reader.chapter, run_id);
  const Value definition = JournalCopy::file()["dragon"][dragon.text("stage")];
  if (dragon.flag("ok") && dragon.text("stage") != "inactive" && definition.is_object()) {
    Value row = reader.row("dragon", reader.copy("dragon_title"), definition);
    // The guardian is beaten, but the relics cannot be handed over at present, so the row must not
    // claim to be ready.
    if (dragon.text("stage") == "guardian_defeated" && !dragon.flag("can_offer_relics")) {
      row.set("status", "active");
    }
    // Helping depends on trips into dungeons, so the row is ended once no dungeon of the chapter
    // can be visited any more.
    if (dragon.text("stage") == "helping" && !can_go_down(reader)) reader.end_without_trip(row);
    rows.push(row);
  }
  const Value beggars = BeggarQuestRules::preview(reader.chapter, run_id);
  // The story stays hidden until the prince has paid at least one beggar.
  if (!beggars.flag("ok") || beggars.integer("paid_count") <= 0) return;
  const bool done = beggars.flag("reward_earned");
  // The story ends with the reward or when no beggar is left. An earned reward takes precedence in
  // the text, so helping the last one reads as done and not as missed.
  const bool over = done || !BeggarQuestRules::is_one_left(reader.chapter);
  Value row = reader.row("beggar", reader.copy("beggar_title"),
                         Object{{"status", over ? "ended" : "active"},
                                {"next_key", done   ? "beggar_done"
                                             : over ? "beggar_over"
                                                    : "beggar_next"}});
  row.set("progress", reader.copy("people_helped", {beggars["paid_count"]}));
  rows.push(row);
}

// Whether the prince can still be at a row's place today. The valley lies behind his own door.
bool is_within_reach(const JournalReader& reader, const Value& row) {
  const auto by_road = [&](const std::string& place) {
    return place == DragonQuestRules::VALLEY ? ChapterContext::base_location(reader.chapter)
                                             : place;
  };
  // Only rows that point to a map can be out of reach here; dungeon rows and rows without a place
  // pass.
  if (row["target_kind"] != "maps" || row.text("target_id").empty()) return true;
  Value here = reader.chapter;
  // The valley is replaced by the base both as start and as destination, so a prince in the valley
  // is treated as standing at his base.
  here.set("location_id", by_road(here.text("location_id")));
  return MapService::after_travel(reader.content, here, by_road(row.text("target_id"))).is_object();
}

// What can be done here and now comes first.
Value sorted_group(const JournalReader& reader, const Value& rows, const std::string& status) {
  Value group = Value::array();
  for (Value row : rows) {
    if (row.text("status") != status) continue;
    row.set("status_label", reader.copy("status_" + status));
    row.set("ended", status == "ended");
    group.push(row);
  }
  const Value here = reader.chapter["location_id"];
  group.sort([&](const Value& left, const Value& right) {
    const bool left_here = left["target_id"] == here;
    const bool right_here = right["target_id"] == here;
    // Rows for the prince's present place come first, and the id settles the rest, which keeps the
    // order the same however the rows were collected.
    return left_here != right_here ? left_here : left.text("id") < right.text("id");
  });
  return group;
}

}  // namespace

Value QuestJournal::project(const ContentDB& content, const Value& run, const std::string& locale) {
  const Value chapter = run["chapter1"];
  // A run with a campaign names its active chapter; otherwise the number is derived from the
  // chapter state itself.
  const int64_t number = run["campaign"].is_object() ? ChapterContext::active_chapter(run)
                                                     : ChapterContext::chapter_for_state(chapter);
  // Any locale that begins with "en", such as "en_US", counts as English, and any other given
  // locale does not.
  const bool english = locale.empty() ? DisplayLocale::is_english() : locale.starts_with("en");
  const JournalReader reader{content, run, chapter, number, english};

  Value rows = number == 1 ? first_chapter_rows(reader) : later_chapter_rows(reader);
  add_long_stories(reader, rows);
  // This pass covers the long stories too, as they have been added by now. Only ready rows are
  // lowered; offers keep their status.
  for (size_t i = 0; i < rows.size(); ++i) {
    const bool is_too_late = rows[i]["status"] == "ready" && !is_within_reach(reader, rows[i]);
    if (is_too_late) rows.set(i, "status", "active");
  }
  Value groups = Object{};
  Value quests = Value::array();
  // The flat list is the groups laid end to end in this order. A row whose status is not in
  // GROUP_ORDER would appear in neither.
  for (const char* const status : GROUP_ORDER) {
    const Value group = sorted_group(reader, rows, status);
    groups.set(status, group);
    for (const Value& row : group) quests.push(row);
  }
  const Value expeditions = expedition_rows(reader);
  const Value main = main_objective(reader, expeditions);
  // The suggestion is the first ready row, hence one at the prince's present place if there is
  // any, and an empty object when nothing is ready.
  return Object{{"main", main},
                {"groups", groups},
                {"quests", quests},
                {"expeditions", expeditions},
                {"deadline", main["deadline"]},
                {"next", main["next"]},
                {"growth", growth(chapter, english)},
                {"english", english},
                {"suggested", groups["ready"].empty() ? Value(Object{}) : groups["ready"][0]}};
}

std::string QuestJournal::growth(const Value& chapter, bool english) {
  // A pending level choice can sit in the world or block an exploration; both hide the count,
  // because the choice has to be made first.
  if (chapter["world_level_up"].is_object() ||
      chapter["exploration"]["blocking_choice"].text("type") == "level_up") {
    return JournalCopy::text("growth_choice", english);
  }
  const Value prince = chapter["prince"];
  // If the level needs 100 points and the prince has 70, the line says 30; at 100 or more it says
  // that he is ready to grow.
  const int64_t missing =
      Experience::xp_required(prince.integer("level", 1)) - prince.integer("xp");
  return missing > 0 ? JournalCopy::fill("growth", english, {missing})
                     : JournalCopy::text("growth_ready", english);
}
