/*
 * Moves the stories of the second and third chapter on as days pass, battles are won and
 * expeditions end, and reads and writes dungeon records wherever their chapter keeps them. A quest
 * is a state name, and each change asks for the states it may start from, so a quest already
 * settled is not moved again. Exits from the third chapter's dungeons are also noted in
 * source_claims, which lets each expedition count once. Both record functions find their place
 * through place_of and so agree on where a dungeon is kept.
 */
#include "services/campaign/chapter_progress.h"

#include <algorithm>
#include <span>

#include "core/is.h"
#include "services/campaign/chapter3_state.h"
#include "services/content/word_list.h"
#include "services/documents/chapter_context.h"

namespace {

constexpr const char* kAbbeyId = "dungeon_ch2_corrupted_abbey";
constexpr const char* kSample = "story_ch2_abbey_sample";
// Leaving from any other floor does not count as a safe clear.
constexpr int64_t kBossFloor = 6;

// Who waits in the third chapter for something out of a dungeon.
struct Errand {
  std::string_view dungeon_id;
  // Also the key of that person's record in the third chapter's document.
  const char* quest;
  const char* story_item;
};
constexpr Errand kErrands[] = {{"dungeon_ch3_forge", "gray", "story_ch3_cargo_seal"},
                               {"dungeon_ch3_archive", "magic", "story_ch3_dispatch_record"}};

// Quests with the states in which the last day ends them.
constexpr NamedWords kDeadlines[] = {{"isaac", {"unmet", "accepted", "released", "joined"}},
                                     {"gray", {"available", "accepted", "brought_out"}},
                                     {"magic", {"available", "accepted", "brought_out"}},
                                     {"olivia", {"available", "helped", "ready"}}};

// The second part is a prefix: "goblin_" with "closed" gives the flag "goblin_closed".
constexpr std::pair<std::string_view, std::string_view> kFirstDungeons[] = {
    {"dungeon_ch1_goblin_camp", "goblin_"}, {"dungeon_ch1_bone_catacomb", "bone_"}};
constexpr const char* kDungeonFlags[] = {"unlocked", "closed", "endpoint_complete"};

// What a table has for a dungeon, or "".
std::string_view find_in(std::span<const std::pair<std::string_view, std::string_view>> table,
                         std::string_view dungeon_id) {
  const auto found =
      std::ranges::find(table, dungeon_id, [](const auto& row) { return row.first; });
  return found == table.end() ? "" : found->second;
}

// Which document of the run keeps a dungeon's record, and under which name. The first chapter's
// name begins each of its flags there.
struct Place {
  std::string_view domain;
  std::string_view name;
};
Place place_of(std::string_view dungeon_id) {
  const std::string_view third = find_in(Chapter3State::DUNGEONS, dungeon_id);
  if (!third.empty()) return {"chapter3", third};
  const std::string_view second = find_in(ChapterContext::CHAPTER2_DUNGEONS, dungeon_id);
  if (!second.empty()) return {"chapter2", second};
  const std::string_view first = find_in(kFirstDungeons, dungeon_id);
  // An unknown dungeon gets an empty domain and name, and is then handled like the later chapters,
  // whose records are kept whole.
  return first.empty() ? Place() : Place{"chapter1", first};
}

bool owns(const Value& chapter, const char* story_item) {
  return chapter["inventory"]["story_item_ids"].contains(story_item);
}

// Whether a partner whose quest counts victories was there.
bool has_fought(const Value& participant_map, const char* partner_id) {
  // Kept in a variable so that begin and end come from the same list.
  const Members members = participant_map.members();
  return std::any_of(members.begin(), members.end(), [&](const Member& member) {
    return member.value().text("kind") == "partner" &&
           member.value().text("definition_id") == partner_id;
  });
}

void begin_day_of_third_chapter(Value& chapter3, int64_t day) {
  // Compares with "at least", so a run that is already past the day still catches up.
  if (day >= 16) chapter3.set("archive", "unlocked", true);
  // Only a waiting pursuer is noticed; one that is further on is not set back.
  if (day >= 19 && chapter3["pursuer"].text("state") == "waiting") {
    chapter3.set("pursuer", "state", "noticed");
  }
  const Value olivia = chapter3["olivia"];
  // Help given on day 17 makes her ready on day 18 at the earliest, never on the same day.
  if (olivia.text("state") == "helped" && day > olivia.integer("helped_day")) {
    chapter3.set("olivia", "state", "ready");
  }
}

}  // namespace

void ChapterProgress::apply_day_result(Value& run, Value& day_change) {
  if (!ChapterContext::is_campaign(run)) return;
  const int64_t chapter = ChapterContext::active_chapter(run);
  // The day comes from the clock's answer and not from the run, because the answer holds the
  // chapter as it will be.
  const int64_t day = day_change["chapter1"].integer("day");
  const int64_t milestone = day_change.integer("milestone_day");
  if (chapter == 3) {
    run.change("chapter3", [&](Value& chapter3) {
      begin_day_of_third_chapter(chapter3, day);
      // Runs after the day's own changes, so a quest that has just become ready on the last day
      // expires with the others.
      if (milestone == 21) expire_quests(chapter3);
    });
    if (milestone == 21) {
      // The lock goes into the clock's chapter, beside the new day. The day 21 journal cannot be
      // opened without it, and valid_completion asks for it too.
      day_change.set("chapter1", "flags", "chapter3_action_lock", true);
      day_change.set("chapter1", "location_panel_open", false);
    }
  }
  if (chapter != 2) return;
  if (day >= 9) run.set("chapter2", "abbey", "unlocked", true);
  // A pursuer without a state counts as waiting. One in any other state is left alone.
  if (milestone == 14 && run["chapter2"]["pursuer"].text_or("state", "waiting") == "waiting") {
    run.set("chapter2", "pursuer", "state", "preparation");
  }
}

void ChapterProgress::record_partner_victory(Value& run, const Value& record,
                                             const Value& participant_map) {
  if (record["result"].text("code") != "victory") return;
  const int64_t chapter = ChapterContext::active_chapter(run);
  if (chapter < 2) return;
  const char* const quest = chapter == 3 ? "isaac" : "karl";
  const char* const partner = chapter == 3 ? "unit_ch3_partner_isaac" : "unit_ch2_partner_karl";
  const std::string domain = ChapterContext::domain_key(run);
  const Value story = run[domain][quest];
  // The partner must have joined and also be among the participants: a victory won while he stayed
  // behind does not count.
  if (story.text("state") != "joined" || !has_fought(participant_map, partner)) return;
  run.set(domain, quest, "victories", story.integer("victories") + 1);
}

void ChapterProgress::settle_exploration_story(Value& chapter2, const Value& chapter,
                                               const Value& exploration, bool sample_committed) {
  if (exploration.text("dungeon_id") != kAbbeyId) return;
  const std::string state = chapter2["magic"].text("state");
  const bool is_owned = owns(chapter, kSample);
  // Success needs the committed sample, its place in the inventory and an accepted quest. Failure
  // needs a closed abbey and no sample, since it can no longer be fetched. In between, as when the
  // abbey is still open, the state stays.
  if (sample_committed && is_owned && state == "accepted") {
    chapter2.set("magic", "state", "sample_brought_out");
    chapter2.set("source_claims", "sample-withdrawal/" + exploration.text("exploration_id"), true);
  } else if (chapter2["abbey"].flag("closed") && !is_owned &&
             Is::one_of(state, {"available", "accepted"})) {
    chapter2.set("magic", "state", "failed");
  }
}

void ChapterProgress::settle_exploration(Value& chapter3, const Value& chapter,
                                         const Value& exploration, bool safely,
                                         const Value& carried_story_ids) {
  const std::string& dungeon_id = exploration.text("dungeon_id");
  const std::string& exploration_id = exploration.text("exploration_id");
  const auto* const errand = std::ranges::find(kErrands, dungeon_id, &Errand::dungeon_id);
  const std::string claim = "exploration-exit/" + exploration_id;
  // The claim is written at the end of this function, so a second call for the same expedition
  // stops here and changes nothing.
  if (errand == std::end(kErrands) || exploration_id.empty() ||
      chapter3["source_claims"].has(claim)) {
    return;
  }
  const std::string_view dungeon = find_in(Chapter3State::DUNGEONS, dungeon_id);
  // Without a record for the dungeon not even the claim is written.
  if (!chapter3[dungeon].is_object()) return;
  const Value exit = Object{{"exploration_id", exploration_id}, {"dungeon_id", dungeon_id}};
  // All four must hold: a safe way out, the pending close, the beaten boss and the boss floor. The
  // receipt stored here is one half of what safe_clear looks for.
  if (safely && exploration.flag("dungeon_close_pending") && exploration.flag("boss_defeated") &&
      exploration.integer("current_floor") == kBossFloor) {
    Value receipt = exit;
    receipt.set("day", chapter["day"]);
    receipt.set("outcome", "withdrawn");
    chapter3.set(dungeon, "closed", true);
    chapter3.set(dungeon, "endpoint_complete", true);
    chapter3.set(dungeon, "safe_clear_receipt", receipt);
  }
  // Has to follow the closing above, because the failure below depends on a closed flag that this
  // same exit may have set.
  const std::string state = chapter3[errand->quest].text("state");
  const bool is_owned = owns(chapter, errand->story_item);
  // The item must be owned and also among those carried out. If it is owned but was not carried,
  // neither branch applies and the quest stays as it is.
  if (safely && is_owned && carried_story_ids.contains(errand->story_item) && state == "accepted") {
    Value receipt = exit;
    receipt.set("story_item_id", errand->story_item);
    receipt.set("outcome", "withdrawn");
    chapter3.set(errand->quest, "state", "brought_out");
    chapter3.set(errand->quest, "objective_receipt", receipt);
  } else if (chapter3[dungeon].flag("closed") && !is_owned &&
             Is::one_of(state, {"available", "accepted"})) {
    chapter3.set(errand->quest, "state", "failed");
  }
  // A defeat is claimed too, so it cannot be settled again as a withdrawal. For a safe exit this
  // is the other half that safe_clear compares with the receipt.
  chapter3.set("source_claims", claim,
               Object{{"dungeon_id", dungeon_id}, {"outcome", safely ? "withdrawn" : "defeated"}});
}

void ChapterProgress::expire_quests(Value& chapter3) {
  for (const auto& [quest, open_states] : kDeadlines) {
    // A state outside the list is kept, so a failed quest does not turn into an expired one.
    if (Is::one_of(chapter3[quest]["state"], open_states)) chapter3.set(quest, "state", "expired");
  }
}

Value ChapterProgress::dungeon_record(const Value& run, const std::string& dungeon_id) {
  const Place place = place_of(dungeon_id);
  if (place.domain != "chapter1") return run[place.domain][place.name].as_object();
  Value record = Object{};
  for (const char* flag : kDungeonFlags) {
    record.set(flag, run["chapter1"]["dungeons"].flag(std::string(place.name) + flag));
  }
  return record;
}

bool ChapterProgress::set_dungeon_record(Value& run, const std::string& dungeon_id,
                                         const Value& record) {
  const Place place = place_of(dungeon_id);
  // Checked before anything is written, so a run without that chapter's document is left
  // untouched.
  if (!run[place.domain].is_object()) return false;
  if (place.domain != "chapter1") {
    // Replaces the whole record. A caller who passes only the three flags of dungeon_record would
    // lose a safe_clear_receipt stored there; the first chapter takes over just the flags.
    run.set(place.domain, place.name, record);
    return true;
  }
  for (const char* flag : kDungeonFlags) {
    run.set("chapter1", "dungeons", std::string(place.name) + flag, record.flag(flag));
  }
  return true;
}
