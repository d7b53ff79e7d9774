/*
 * Decides which of the chapter's dungeons can be entered and begins an expedition in one of them.
 * A fixed table ties each dungeon to a chapter and to the record that says whether it is open. The
 * same gate serves the listing and the entering, so what the player is shown and what is enforced
 * rest on the same checks. Entering then passes the chapter through a chain of steps, first time,
 * then price, then the new exploration with its special rooms, and each step works on the result
 * of the one before. The run receives the chapter only when all of them have succeeded.
 */
#include "services/exploration/expedition_entry.h"

#include <algorithm>

#include "core/failure.h"
#include "core/text_format.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/exploration_state.h"
#include "services/economy/day_time_service.h"
#include "services/exploration/dungeon_admission_rules.h"
#include "services/exploration/story_rooms.h"

namespace {

constexpr char kWilderness[] = "dungeon_ch1_wilderness_depths";
constexpr char kWildernessLocation[] = "map_ch1_wilderness_depths";

// Where a chapter's expeditions lead, and where it is written whether they are open: in the
// chapter's domain under a name, or in the first chapter among the flags of its dungeons.
struct Entry {
  int64_t chapter;
  const char* id;
  // An empty name means that no record is kept, so such a dungeon is neither locked nor closed.
  const char* record;
  // Read only for dungeons outside the first chapter, and only if their definition names no
  // minimum day.
  int64_t first_day;
};
constexpr Entry kEntries[] = {{1, kWilderness, "", 1},
                              {1, "dungeon_ch1_goblin_camp", "goblin", 1},
                              {1, "dungeon_ch1_bone_catacomb", "bone", 1},
                              {2, "dungeon_ch2_ogre_fortress", "fortress", 8},
                              {2, "dungeon_ch2_corrupted_abbey", "abbey", 8},
                              {3, "dungeon_ch3_forge", "forge", 15},
                              {3, "dungeon_ch3_archive", "archive", 15}};

int64_t time_cost(const Value& dungeon) {
  return dungeon.integer("entry_time_cost", ExpeditionEntry::ENTRY_TIME_COST);
}

// Any one of the four is enough to block an entry, since each is tested by itself.
bool has_open_event(const Value& chapter) {
  return chapter["current_event"].is_object() || chapter.flag("resolution_pending") ||
         chapter.flag("arrival_resolution_pending") || chapter["event_battle_context"].is_object();
}

bool is_locked(const Entry& entry, const Value& dungeon, const Value& chapter,
               const Value& domain) {
  const std::string name = entry.record;
  if (name.empty()) return false;
  if (entry.chapter == 1) return !chapter["dungeons"].flag(name + "_unlocked");
  // Both conditions must be met: the domain holds something under the name, and the day has come.
  // With a first day of 8 and no minimum day in the definition, day 7 is still locked and day 8 is
  // not.
  return domain[name].empty() ||
         chapter.integer("day") < dungeon["unlock"].integer("minimum_day", entry.first_day);
}

bool is_closed(const Entry& entry, const Value& chapter, const Value& domain) {
  const std::string name = entry.record;
  if (name.empty()) return false;
  return entry.chapter == 1 ? chapter["dungeons"].flag(name + "_closed")
                            : domain[name].flag("closed");
}

// What the prince has as he enters, to which a defeat brings him back.
Value equipment_baseline(const Value& chapter) {
  Value ids = Value::array();
  for (const Value& instance : chapter["inventory"]["equipment_instances"]) {
    ids.push(instance["instance_id"]);
  }
  const Value prince = chapter["prince"];
  return Object{{"equipment", prince["equipment"].as_object()},
                {"equipped_instance_ids", prince["equipped_instance_ids"].as_object()},
                {"formal_equipment_instance_ids", ids}};
}

Value create(const ContentDB& content, const Value& run, const Value& chapter,
             const std::string& exploration_id, const Value& dungeon, const Value& payment) {
  const std::string& entry_id = dungeon.text("id");
  // The wilderness is told by the id in the definition. It is stored with an empty dungeon id, and
  // its type falls back to "wilderness" instead of "dungeon".
  const bool is_wilderness = entry_id == kWilderness;
  Value exploration = ExplorationState::create(
      exploration_id, dungeon.text_or("exploration_type", is_wilderness ? "wilderness" : "dungeon"),
      is_wilderness ? "" : entry_id, content.get_content_version(),
      run.integer("rng_rules_version", 1), run.integer("battle_rules_version", 1),
      equipment_baseline(chapter), chapter["party"]);
  exploration.set("admission_payment", payment);
  exploration.set("source_run_id", run["run_id"]);
  return exploration;
}

}  // namespace

Value ExpeditionEntry::list(const ContentDB& content, const Value& run) {
  const Value chapter = run["chapter1"];
  const Value domain = ChapterContext::domain(run);
  Value entries = Value::array();
  for (const Entry& entry : kEntries) {
    const Value dungeon = content.get_definition("dungeons", entry.id);
    if (entry.chapter != ChapterContext::chapter_for_state(chapter) || dungeon.empty()) continue;
    Value model = DungeonAdmissionRules::preview(chapter, dungeon);
    model.set_all({{"entry_id", entry.id},
                   {"text_id", dungeon["text_id"]},
                   {"description_text_id", dungeon["description_text_id"]},
                   {"time_cost", time_cost(dungeon)},
                   {"exploration_type", dungeon.text_or("exploration_type", "dungeon")}});
    // The gate comes after the preview because both carry "enabled". The preview knows only about
    // the admission, and its answer has to give way to that of the whole gate.
    for (const auto& [name, value] : _entry_gate(content, chapter, entry.id, domain).members()) {
      model.set(name, value);
    }
    entries.push(model);
  }
  return entries;
}

Value ExpeditionEntry::_entry_gate(const ContentDB& content, const Value& chapter,
                                   const std::string& entry_id, const Value& domain) {
  // Reasons are gathered without stopping at the first, so the player can be told everything that
  // is in the way. The entry is enabled only if the list stays empty.
  Value reasons = Value::array();
  const auto refuse_if = [&](bool holds, const std::string& reason) {
    if (holds) reasons.push(reason);
  };
  const std::string milestone = ActionGateRules::milestone_reason(chapter, domain);
  refuse_if(!milestone.empty(), milestone);
  const auto* const entry = std::ranges::find(kEntries, entry_id, &Entry::id);
  const Value dungeon = content.get_definition("dungeons", entry_id);
  // An id that is not in the table leaves `entry` at the end, where it must not be dereferenced.
  // Each later use therefore tests this flag first.
  const bool is_listed = entry != std::end(kEntries);
  const bool is_known =
      is_listed && !dungeon.empty() && entry->chapter == ChapterContext::chapter_for_state(chapter);
  refuse_if(!is_known, "unknown_entry");
  const Value offer = DungeonAdmissionRules::preview(chapter, dungeon);
  refuse_if(!offer.flag("enabled"), offer.text("reason_code"));
  // A dungeon that names no entry location is entered from the wilderness depths.
  refuse_if(
      chapter.text("location_id") != dungeon.text_or("entry_location_id", kWildernessLocation),
      "wrong_location");
  refuse_if(chapter["exploration"].is_object(), "exploration_active");
  refuse_if(chapter.flag("explored_today"), "daily_limit");
  // Having exactly the cost is enough: with a cost of 10, a remaining time of 10 passes and 9 does
  // not.
  refuse_if(chapter.integer("time_current") < time_cost(dungeon), "insufficient_time");
  refuse_if(has_open_event(chapter), "flow_blocked");
  refuse_if(is_listed && is_locked(*entry, dungeon, chapter, domain), "locked");
  refuse_if(is_listed && is_closed(*entry, chapter, domain), "closed");
  return Object{{"enabled", reasons.empty()}, {"reasons", reasons}};
}

Value ExpeditionEntry::enter(const ContentDB& content, RngService& rng, Value& run,
                             const std::string& entry_id) {
  const Value domain = ChapterContext::domain(run);
  // The gate is asked again here, so entering does not depend on an earlier listing that may be
  // out of date.
  const Value gate = _entry_gate(content, run["chapter1"], entry_id, domain);
  if (!gate.flag("enabled")) {
    return failure("entry_unavailable", TextFormat::joined(gate["reasons"], ","), run);
  }
  const Value dungeon = content.get_definition("dungeons", entry_id);
  const Value spent = DayTimeService::spend_time(run["chapter1"], time_cost(dungeon));
  if (!spent.flag("ok")) return spent;
  // The new serial goes into the id at once, because the charge needs the id, but is stored in the
  // chapter only after the charge has succeeded. A stored serial of 4 gives an id that ends in
  // 0005.
  const int64_t serial = spent["chapter1"].integer("exploration_serial") + 1;
  const std::string id =
      TextFormat::fill("exploration/%s/%04d", {run.text_or("run_id", "run"), serial});
  const Value charged = DungeonAdmissionRules::charge(spent["chapter1"], rng, id, dungeon);
  if (!charged.flag("ok")) return charged;

  Value chapter = charged["chapter1"];
  chapter.set("exploration_serial", serial);
  // The gate reports this flag as "daily_limit", so there is no second expedition while it stands.
  chapter.set("explored_today", true);
  chapter.set("location_panel_open", false);
  Value exploration = create(content, run, chapter, id, dungeon, charged["payment"]);
  const Value planned = StoryRooms::_plan_special_slots(dungeon, rng, chapter, exploration, domain);
  if (!planned.flag("ok")) return planned;
  // Exported only after the charge and the planning, which both are handed the generator. Exported
  // earlier, the states would miss whatever those two drew. Exploration and rewards start from the
  // same snapshot, but each has its own field.
  const Value streams = rng.export_state();
  exploration.set("exploration_rng_state", streams);
  exploration.set("reward_rng_state", streams);
  chapter.set("exploration", exploration);
  run.set("chapter1", chapter);
  return Object{{"ok", true}};
}
