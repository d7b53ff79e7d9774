/*
 * Tells which chapter applies and which places, days and definitions belong to it. There are two
 * measures: functions that take the run go by the campaign's `active_chapter`, while those that
 * take the chapter state reckon from its day through `chapter_for_state`. The two can differ for a
 * while, so a caller must choose the one it means. The place names and last days come from one
 * table indexed by the chapter's number.
 */
#include "services/documents/chapter_context.h"

#include <algorithm>

#include "core/is.h"
#include "services/documents/chapter1_state.h"

namespace {

constexpr std::string_view kDragonValley = "map_ch3_dragon_valley";

// What each chapter calls its places.
struct ChapterPlaces {
  const char* base;
  const char* guild;
  const char* exploration_return;
  int64_t last_day;
};
// The row is the chapter's number less one, so the rows must stay in order. The last days have to
// agree with the limits in `chapter_for_state`.
constexpr ChapterPlaces kPlaces[] = {
    {Chapter1State::BASE_LOCATION_ID, "map_ch1_adventurer_guild", "map_ch1_wilderness_depths", 7},
    {"map_ch2_relay", "map_ch2_guild", "map_ch2_guild", 14},
    {"map_ch3_hideout", "map_ch3_guild", "map_ch3_guild", 21}};

const ChapterPlaces& places(const Value& chapter) {
  // Day 14 is chapter 2 and takes row 1. There is no check of the index; it holds because
  // `chapter_for_state` returns only 1, 2 or 3.
  return kPlaces[ChapterContext::chapter_for_state(chapter) - 1];
}

// A dungeon that nobody has entered yet.
Value closed_dungeon() {
  return Object{{"unlocked", false}, {"closed", false}, {"endpoint_complete", false}};
}

}  // namespace

const Value ChapterContext::BOUNDARIES = Value::array({7, 14, 21, 30});

// A campaign on its first day; the short one ends with the first chapter.
Value ChapterContext::create_campaign(const std::string& mode) {
  // `is_campaign` looks for this same "campaign". Any other mode is open through day 7 only.
  return Object{{"schema_version", SCHEMA_VERSION},
                {"mode", mode},
                {"active_chapter", 1},
                {"available_through_day", mode == "campaign" ? 14 : 7},
                {"chapter_boundaries", BOUNDARIES},
                {"milestones", Object{}},
                {"transition", nullptr},
                {"chapter2_complete", false}};
}

Value ChapterContext::create_chapter2() {
  return Object{{"schema_version", SCHEMA_VERSION},
                {"intro_seen", false},
                {"fortress", closed_dungeon()},
                {"abbey", closed_dungeon()},
                {"karl", Object{{"state", "unmet"}, {"victories", 0}}},
                {"gray", Object{{"state", "derive_from_rescued"}}},
                {"magic", Object{{"state", "derive_from_handed_to_guild"}}},
                {"olivia", Object{{"state", "unmet"}, {"helped_day", 0}}},
                {"pursuer", Object{{"state", "waiting"}, {"prepared", false}, {"battle_id", ""}}},
                {"partner_profile_ids", Value::array()},
                {"hooks", Object{{"gray_ch3", false}, {"magic_ch3", false}, {"olivia_ch3", false}}},
                {"consumed_events", Value::array()},
                {"commission_by_day", Object{}},
                {"source_claims", Object{}},
                {"world_dialogue", nullptr}};
}

// Runs of old versions are all in the first chapter.
int64_t ChapterContext::active_chapter(const Value& run) {
  return run["campaign"].integer("active_chapter", 1);
}

std::string ChapterContext::domain_key(const Value& run) {
  // Everything but chapter 3 leads to the second chapter's record, including a run without a
  // campaign.
  return active_chapter(run) == 3 ? "chapter3" : "chapter2";
}

Value ChapterContext::domain(const Value& run) {
  return run[domain_key(run)].as_object();
}

// Whether the run goes on after the first chapter.
bool ChapterContext::is_campaign(const Value& run) {
  return run["campaign"].text("mode") == "campaign";
}

// The day never ends in the middle of a sentence.
bool ChapterContext::has_open_dialogue(const Value& run) {
  // Only the domain of the active chapter is asked, so in the third chapter a dialogue left in the
  // second one's record doesn't count. The null of a new domain means that nobody is talking.
  return domain(run)["world_dialogue"].is_object();
}

// Counts seven days for each chapter.
int64_t ChapterContext::chapter_for_state(const Value& chapter) {
  const int64_t day = chapter.integer("day", 1);
  // Days 7, 8, 14 and 15 give chapters 1, 2, 2 and 3. A missing day counts as 1, and days after 21
  // still belong to chapter 3.
  return day >= 15 ? 3 : day >= 8 ? 2 : 1;
}

Value ChapterContext::map_ids(const Value& chapter) {
  Value ids = Value::array();
  // Generic because the lists differ in length and are therefore of different types.
  const auto add = [&](const auto& maps) {
    for (const std::string_view id : maps) ids.push(id);
  };
  switch (chapter_for_state(chapter)) {
    case 1:
      add(Chapter1State::LOCATION_IDS);
      break;
    case 2:
      add(CHAPTER2_MAPS);
      break;
    default:
      add(CHAPTER3_MAPS);
      // The valley stays on the map after the quest is completed. Without a stage only the six
      // ordinary places are listed.
      if (Is::one_of(chapter["flags"]["dragon_quest"]["stage"],
                     {"valley_unlocked", "guardian_defeated", "completed"})) {
        ids.push(kDragonValley);
      }
  }
  return ids;
}

std::string ChapterContext::base_location(const Value& chapter) {
  return places(chapter).base;
}

std::string ChapterContext::guild_location(const Value& chapter) {
  return places(chapter).guild;
}

std::string ChapterContext::exploration_return_location(const Value& chapter) {
  return places(chapter).exploration_return;
}

int64_t ChapterContext::last_day(const Value& chapter) {
  return places(chapter).last_day;
}

// Allows one point for each day.
int64_t ChapterContext::growth_budget(const Value& chapter) {
  // Day 0 still allows one point, and day 30 allows no more than 21.
  return std::clamp<int64_t>(chapter.integer("day", 1), 1, LAST_IMPLEMENTABLE_DAY);
}

bool ChapterContext::definition_available(const Value& definition, const Value& chapter) {
  // A definition with neither field is available everywhere. The chapter is only a lower limit:
  // what appears in chapter 2 remains in chapter 3.
  return definition.flag("enabled", true) &&
         definition.integer("minimum_chapter", 1) <= chapter_for_state(chapter);
}
