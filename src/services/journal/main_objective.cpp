/*
 * Works out the chapter's headline: title, deadline, countdown and the one next step. The
 * situation is tested from most to least pressing: the final challenge, the pursuer, a pending
 * growth choice, a running exploration, the last day, and only then an ordinary day. For an
 * ordinary day the candidates are tried in order, from the first guild visit over a dungeon trip
 * and training to rest, and each is offered only if there is still time for it today.
 */
#include "services/journal/main_objective.h"

#include <algorithm>
#include <optional>

#include "core/is.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter_context.h"
#include "services/journal/journal_copy.h"
#include "services/world/location_service.h"
#include "services/world/map_service.h"

namespace {

constexpr char kWoods[] = "dungeon_ch1_wilderness_depths";

// A step, and the place to which it leads.
struct Step {
  std::string text;
  std::string target;
};

// Either source is enough: a locked milestone state, or the flag that the Day 21 checkpoint sets
// when the campaign is over.
bool is_pursued(const JournalReader& reader) {
  return ActionGateRules::is_locked_state(ActionGateRules::milestone_state(reader.run)) ||
         reader.chapter["flags"].flag("chapter3_action_lock");
}

// What there is to do while the pursuer is here.
const char* step_against_pursuer(const std::string& state) {
  if (state == "battle") return "pursuer_battle";
  const bool is_over =
      Is::one_of(Value(state), {"resolved", "choices", "rewards", "defeated", "completed"});
  // Any state not named above, an empty one included, counts as still preparing.
  return is_over ? "pursuer_results" : "pursuer_prepare";
}

Step step_to(const JournalReader& reader, const char* key, const std::string& map) {
  return {reader.copy(key, {reader.name_of("maps", map)}), map};
}

// Whether somebody or something at a place can still do that for the prince today.
bool has_time_for(const JournalReader& reader, const char* service_kind, const std::string& place) {
  // Services are judged against the chapter as it would be on arrival, so the time spent on the
  // road is already taken into account. If no such state comes back, nothing there is in reach.
  const Value there = MapService::after_travel(reader.content, reader.chapter, place);
  const Value services = reader.content.get_definitions("services");
  return there.is_object() && std::ranges::any_of(services, [&](const Value& service) {
           return service["service_kind"] == service_kind && service["location_id"] == place &&
                  LocationService::availability(reader.content, there, service.text("id"))
                      .flag("enabled");
         });
}

// Where a trip could lead today; nothing once the prince was out or it's too late for one.
std::optional<Step> step_into_dungeon(const JournalReader& reader, const Value& expeditions) {
  if (reader.chapter.flag("explored_today")) return {};
  const std::string guild = ChapterContext::guild_location(reader.chapter);
  // Only the first expedition that is neither done nor closed is considered; if there is no time
  // for it, later ones are not tried.
  const auto* const open = std::ranges::find_if(expeditions, [](const Value& expedition) {
    return !expedition.flag("done") && !expedition.flag("closed");
  });
  const Value at_guild = MapService::after_travel(reader.content, reader.chapter, guild);
  // Time is measured from the guild after travelling there, because the step sends the prince to
  // the guild first.
  if (open != expeditions.end() && reader.has_time_for_trip(at_guild, open->text("id"))) {
    // Behind the pass no road leads to the dungeons: one sets out from the guild.
    const char* const key = reader.number == 1 ? "explore_next" : "explore_through_guild";
    return Step{reader.copy(key, {reader.name_of("maps", guild), (*open)["title"]}), guild};
  }
  // The woods are measured from where the prince stands now, without the detour over the guild, so
  // they can still fit when the guild's expedition does not.
  if (reader.number == 1 && reader.has_time_for_trip(reader.chapter, kWoods)) {
    return step_to(reader, "wilderness_next", "map_ch1_wilderness_depths");
  }
  return {};
}

// How the prince can use an ordinary day, as long as there is time for it.
Step step_of_day(const JournalReader& reader, const Value& expeditions) {
  const std::string guild = ChapterContext::guild_location(reader.chapter);
  const std::string base = ChapterContext::base_location(reader.chapter);
  // The first visit to the guild goes before everything else of the day, but only while the guild
  // can be reached today.
  if (reader.number == 1 && !reader.chapter["flags"].flag("first_guild_arrival_done") &&
      MapService::after_travel(reader.content, reader.chapter, guild).is_object()) {
    return step_to(reader, "first_guild", guild);
  }
  const std::optional<Step> trip = step_into_dungeon(reader, expeditions);
  if (trip) return *trip;
  const Value prince = reader.chapter["prince"];
  const bool is_hurt = prince.integer("current_hp") < prince.integer("max_hp");
  const char* const at_base = is_hurt ? "prepare_at_base" : "train_at_base";
  // The base is tried before the guild. Being hurt changes only the text for the base; the service
  // looked for is attribute training either way.
  for (const auto& [key, place] : {std::pair{at_base, base}, {"prepare_at_guild", guild}}) {
    if (has_time_for(reader, "attribute_training", place)) return step_to(reader, key, place);
  }
  // Not even time to rest means the day is nearly over, so the step names no place. A healthy
  // prince who could rest but not train gets the "free" text, also without a place.
  if (!has_time_for(reader, "rest", base)) return {reader.copy("late"), ""};
  return is_hurt ? step_to(reader, "rest_at_base", base) : Step{reader.copy("free"), ""};
}

Step final_step(const JournalReader& reader) {
  const std::string throne = CycleProgressionRules::FINAL_MAP_ID;
  // A run with no recorded state counts as "ready" and, like every state other than battle and
  // completed, leads to the preparation step.
  const std::string state = reader.run["campaign"]["final_challenge"].text_or("state", "ready");
  if (state == "battle") return {reader.copy("pursuer_battle"), throne};
  if (state == "completed") return {reader.copy("final_complete"), throne};
  return step_to(reader, "final_prepare", throne);
}

}  // namespace

Value main_objective(const JournalReader& reader, const Value& expeditions) {
  const Value copy = JournalCopy::file()["main_chapters"][std::to_string(reader.number)];
  const int64_t last_day = ChapterContext::last_day(reader.chapter);
  const int64_t day = reader.chapter.integer("day", 1);
  // With last_day 7, day 5 leaves 2 days. On the last day or after it the result is 0, which
  // selects the "today" text and the end-of-day step below.
  const int64_t left = std::max<int64_t>(0, last_day - day);
  std::string title = reader.copy(copy.text_or("title_key", "main_title"));
  std::string deadline = reader.copy(copy.text_or("deadline_key", "deadline"), {last_day});
  std::string countdown = left > 0 ? reader.copy("remaining_days", {left}) : reader.copy("today");

  Step step;
  // The final challenge comes first because it replaces title and deadline as well; the other
  // branches keep the chapter's own and change at most the countdown and the step.
  if (CycleProgressionRules::is_final(reader.run)) {
    title = reader.copy("final_title");
    deadline = reader.copy("final_deadline");
    countdown = "";
    step = final_step(reader);
  } else if (is_pursued(reader)) {
    countdown = reader.copy(copy.text_or("here_key", "pursuer_here"));
    step.text = reader.copy(step_against_pursuer(ActionGateRules::milestone_state(reader.run)));
  } else if (reader.chapter["world_level_up"].is_object()) {
    // Growth and exploration are asked before the last day is, so an unfinished choice or trip is
    // named first even when no days are left.
    step.text = reader.copy("growth_choice");
  } else if (reader.chapter["exploration"].is_object()) {
    step.text = reader.copy("continue_exploration");
  } else if (left == 0) {
    step.text = reader.copy(copy.text_or("end_day_key", "end_today"));
  } else {
    step = step_of_day(reader, expeditions);
  }
  // The target stays empty for steps that are only text, such as a growth choice or the end of the
  // day.
  return Object{
      {"title", title},
      {"deadline", deadline},
      {"countdown", countdown},
      {"days_remaining", left},
      {"next", step.text},
      {"target_id", step.target},
      {"target_name", reader.name_of("maps", step.target)},
      {"evidence", Value::array({"last_day/" + std::to_string(last_day),
                                 "day_end/" + std::to_string(day), copy.text("encounter_id")})}};
}
