/*
 * Decides which event the prince meets on arriving at a map, which side quests are open there, and
 * whether an option of an event can be taken. Ids listed by the map, plus the continuations at the
 * relay, are filtered by is_eligible; on arrival the highest priority wins or is drawn for, and
 * build_event_instance turns the result into a record with its battles already drawn. Draws share
 * one RngService stream and are told apart by a context string. The public functions take the
 * chapter as const, so apply_pre_event_systems hands back a changed chapter, with an arrival
 * context of the kind generate_arrival_interaction takes.
 */
#include <algorithm>
#include <optional>

#include "core/failure.h"
#include "core/is.h"
#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/rooms/event_resolver.h"
#include "sim/rules/rule_interpreter.h"

namespace {

constexpr char kGuild[] = "map_ch1_adventurer_guild";
constexpr char kSettlement[] = "map_ch1_refugee_settlement";
constexpr char kRelay[] = "map_ch2_relay";

// The first chapter's stories that go on at the relay, with whoever has joined the prince.
constexpr std::pair<std::string_view, const char*> kContinuations[] = {
    {"event_ch1_hearn_h4", RuntimeBuildResolver::HEARN_ID},
    {"event_ch1_hearn_h4_again", RuntimeBuildResolver::HEARN_ID},
    {"event_ch1_ailin_d4", RuntimeBuildResolver::AILIN_ID}};

// Where a map lists its events, by their type.
constexpr std::pair<std::string_view, const char*> kPools[] = {
    {"mandatory", "mandatory_event_ids"},
    {"arrival_random", "arrival_random_ids"},
    {"side_quest", "side_quest_ids"}};

std::string without(std::string_view prefix, const std::string& id) {
  return id.starts_with(prefix) ? id.substr(prefix.size()) : id;
}

// Notes a first time. Answers whether it was one.
bool is_first(Value& chapter, const char* flag) {
  // The test and the write belong together: a second call with the same flag answers false and
  // changes nothing.
  if (chapter["flags"].flag(flag)) return false;
  chapter.set("flags", flag, true);
  return true;
}

// Whether the partner of a story that has moved on to the relay is there too; nothing for every
// other event.
std::optional<bool> continues_at_relay(const Value& chapter, const std::string& event_id) {
  // Away from the relay the answer is empty, so these stories are then judged by their own
  // location_id like other events.
  if (chapter.text("location_id") != kRelay) return {};
  for (const auto& [id, partner] : kContinuations) {
    // At the relay the partner's flag decides alone: false here bars the event, which is different
    // from the empty answer for an event outside the table.
    if (id == event_id) return chapter["party"]["recruited_partners"][partner].flag("recruited");
  }
  return {};
}

// An event is eligible if it is not used up, belongs to this place, has all its trigger conditions
// true and all its expiry conditions false. Empty condition lists pass, since all_of holds for an
// empty range.
bool is_eligible(const Value& event, const Value& chapter) {
  const std::string& id = event.text("id");
  // An event counts as once per run unless its definition says otherwise, so a definition without
  // the field is barred once its id is among the consumed ones.
  if (event.flag("once_per_run", true) && chapter["consumed_event_ids"].contains(id)) return false;
  const std::optional<bool> continues = continues_at_relay(chapter, id);
  // The comparison of locations is only the fallback. A first-chapter story with a recruited
  // partner passes at the relay although its definition may name another map.
  if (!continues.value_or(event.text("location_id") == chapter.text("location_id"))) return false;
  const Value context = EventResolver::_rule_context(chapter);
  const auto is = [&](const Value& condition, bool expected) {
    const RuleResult result = RuleInterpreter::evaluate_condition(condition, context);
    // A condition that cannot be evaluated matches neither expectation, so an error in a trigger
    // or in an expiry condition makes the event ineligible.
    return result.ok && result.value.as_bool() == expected;
  };
  return std::ranges::all_of(event["trigger_conditions"],
                             [&](const Value& condition) { return is(condition, true); }) &&
         std::ranges::all_of(event["expiry_conditions"],
                             [&](const Value& condition) { return is(condition, false); });
}

// The events of a type that can come up where the prince is: {id, weight, priority}.
Value eligible_candidates(const ContentDB& content, const Value& chapter, std::string_view type) {
  const std::string& location = chapter.text("location_id");
  // The type must be one of the first entries in kPools, because the row found is used directly. A
  // new type needs its row there before it is passed in.
  const auto* const named =
      std::ranges::find(kPools, type, [](const auto& row) { return row.first; });
  Value pool = content.get_definition("maps", location)[named->second].as_array();
  // The continuations are added by hand, as side quests of the relay. They still go through the
  // type and eligibility checks below, so an absent partner keeps them out.
  if (type == "side_quest" && location == kRelay) {
    for (const auto& [id, partner] : kContinuations) pool.push(id);
  }
  Value candidates = Value::array();
  for (const Value& id : pool) {
    const Value event = content.get_definition("events", id.as_text());
    // Being listed in a pool is not enough: the definition has to carry the same interaction_type,
    // or the event is passed over.
    if (event.text("interaction_type") != type || !is_eligible(event, chapter)) continue;
    candidates.push(Object{
        {"id", id}, {"weight", event.integer("weight")}, {"priority", event.integer("priority")}});
  }
  return candidates;
}

// Under which context everything is drawn that one arrival brings.
std::string rng_context(const Value& chapter, const std::string& slot) {
  // Run "r7", day 3, the relay, arrival 12 and slot "mandatory" give
  // "arrival/r7/day-03/map_ch2_relay/0012/mandatory". The arrival counter separates two visits on
  // one day, and the slot separates the draws within one visit.
  return TextFormat::fill(
      "arrival/%s/day-%02d/%s/%04d/%s",
      {chapter["diagnostic"].text_or("run_id", "run"), chapter.integer("day", 1),
       chapter["location_id"], chapter.integer("arrival_counter"), slot});
}

// Puts the generator's error under one code, so that drawing an event and drawing an encounter
// fail in the same form.
Value draw_failure(const Value& draw) {
  return failure("event_rng", draw.text("error"));
}

// The event among those that matter most: {ok, candidate}. One alone is not drawn for.
Value select_candidate(RngService& rng, const Value& candidates, const std::string& context) {
  // Starting from the lowest possible number lets negative priorities compete as well. With
  // priorities 5, 9 and 9, highest becomes 9 and only the last two are kept; weight never lifts an
  // event over a higher priority.
  int64_t highest = INT64_MIN;
  for (const Value& candidate : candidates) {
    highest = std::max(highest, candidate.integer("priority"));
  }
  Value first = Value::array();
  for (const Value& candidate : candidates) {
    if (candidate.integer("priority") == highest) first.push(candidate);
  }
  // The single case returns without touching the generator, in the shape the caller reads: "ok"
  // and "candidate". An empty list would reach the draw, which is why generate_arrival_interaction
  // skips empty pools first.
  if (first.size() == 1) return Object{{"ok", true}, {"candidate", first[0]}};
  const Value drawn =
      rng.choose_weighted_stable_candidate(RngService::STREAM_EVENT, context, first);
  return drawn.flag("ok") ? drawn : draw_failure(drawn);
}

// An event as the player meets it, with its options as they are today and their enemies drawn.
Value build_event_instance(const ContentDB& content, RngService& rng, const Value& chapter,
                           const Value& arrival_context, const std::string& event_id,
                           const std::string& slot) {
  const Value event = content.get_definition("events", event_id);
  const std::string rng_context_id = rng_context(chapter, slot);
  Value context = arrival_context;
  Value options = Value::array();
  for (Value option : event["choices"]) {
    // Only options that list encounters get a battle drawn; the others go into the instance as
    // defined.
    if (!option["encounter_ids"].empty()) {
      Value encounters = Value::array();
      for (const Value& id : option["encounter_ids"]) encounters.push(Object{{"id", id}});
      const std::string option_id = option.text_or("id", "option");
      // The option id is appended to the context, so two fighting options of one event are drawn
      // under different contexts. An option without an id uses "option".
      const Value drawn = rng.choose_stable_candidate(
          RngService::STREAM_EVENT, rng_context_id + "/" + option_id, encounters, "id");
      // One failed draw gives up the whole instance, so no event is presented with an option that
      // lacks its enemy.
      if (!drawn.flag("ok")) return draw_failure(drawn);
      option.set("battle_encounter_id", drawn["stable_id"]);
      // The drawn encounter is kept twice: on the option itself and in the event's context under a
      // key such as "encounter_fight" for the option "fight".
      context.set("encounter_" + option_id, drawn["stable_id"]);
    }
    options.push(option);
  }
  const std::string& location = chapter.text("location_id");
  // The event "event_ch1_ailin_d4" met at the relay on day 3, arrival 12, becomes
  // "event/ch1_ailin_d4/day-03/ch2_relay/0012". The same chapter and event give the same id again,
  // since nothing random enters it.
  const std::string instance_id = TextFormat::fill(
      "event/%s/day-%02d/%s/%04d", {without("event_", event_id), chapter.integer("day", 1),
                                    without("map_", location), chapter.integer("arrival_counter")});
  return Object{{"ok", true},
                {"event_instance", Object{{"schema_version", 1},
                                          {"instance_id", instance_id},
                                          {"event_id", event_id},
                                          {"location_id", location},
                                          {"day", chapter.integer("day", 1)},
                                          {"arrival_counter", chapter.integer("arrival_counter")},
                                          {"status", "presented"},
                                          {"interaction_type", event["interaction_type"]},
                                          {"once_per_run", event.flag("once_per_run", true)},
                                          {"chain_id", event.text("chain_id")},
                                          {"chain_step", event.integer("chain_step")},
                                          {"options", options},
                                          {"selected_option_id", ""},
                                          {"check_record", nullptr},
                                          {"battle_id", ""},
                                          {"rng_context_id", rng_context_id},
                                          {"context", context}}}};
}

}  // namespace

// Works on its own copy, next, and reports in the context what this arrival set off. The caller
// has to keep the returned "chapter1", or the first-arrival flags and unlocks are lost.
Value EventResolver::apply_pre_event_systems(const Value& chapter, const std::string& location_id) {
  Value next = chapter;
  Value context = Object{{"first_guild_arrival", false},
                         {"first_settlement_arrival", false},
                         {"bone_guarantee_applied", false}};
  const Value dungeons = chapter["dungeons"];
  if (location_id == kGuild) {
    // The guarantee is spent when it is used: the dungeon opens and the guarantee is cleared in
    // the same step. If the dungeon is already open, the guarantee stays as it is.
    if (dungeons.flag("bone_unlock_guaranteed") && !dungeons.flag("bone_unlocked")) {
      next.set("dungeons", "bone_unlocked", true);
      next.set("dungeons", "bone_unlock_guaranteed", false);
      context.set("bone_guarantee_applied", true);
    }
    // The goblin dungeon opens on the first arrival at the guild only, since is_first sets its
    // flag in next while asking.
    if (is_first(next, "first_guild_arrival_done")) {
      next.set("dungeons", "goblin_unlocked", true);
      context.set("first_guild_arrival", true);
    }
  } else if (location_id == kSettlement) {
    context.set("first_settlement_arrival", is_first(next, "first_settlement_arrival_done"));
  }
  const Value wolf = chapter["series"]["gray_wolf"];
  // One full day must lie between. Abandoned on day 4, the ruins are still scheduled on day 5 (5 >
  // 5 is false) and expire on an arrival on day 6, at whichever map.
  if (wolf.text("status") == "abandoned" && wolf.text("ruins_state") == "scheduled" &&
      chapter.integer("day", 1) > wolf.integer("abandoned_day") + 1) {
    next.set("series", "gray_wolf", "ruins_state", "expired");
  }
  return Object{{"ok", true}, {"chapter1", next}, {"arrival_context", context}};
}

// What must happen comes before what may.
Value EventResolver::generate_arrival_interaction(const ContentDB& content, RngService& rng,
                                                  const Value& chapter,
                                                  const Value& arrival_context) {
  // Meeting nothing is a success with a null event_instance, not a failure.
  Value met = Object{{"ok", true}, {"event_instance", nullptr}};
  for (const char* const slot : {"mandatory", "arrival_random"}) {
    const Value candidates = eligible_candidates(content, chapter, slot);
    if (candidates.empty()) continue;
    const Value chosen = select_candidate(rng, candidates, rng_context(chapter, slot));
    if (!chosen.flag("ok")) return chosen;
    met = build_event_instance(content, rng, chapter, arrival_context,
                               chosen["candidate"].text("id"), slot);
    // The first slot with any candidate settles the arrival, so a random event is considered only
    // when no mandatory one is eligible.
    break;
  }
  // The state is exported after the event and its encounters have been drawn, so it covers both. A
  // failed result carries no state.
  if (met.flag("ok")) met.set("rng_state", rng.export_state());
  return met;
}

// Lists without drawing: each eligible quest appears, and neither its weight nor the generator
// plays a part.
Value EventResolver::list_available_side_quests(const ContentDB& content, const Value& chapter) {
  Value quests = Value::array();
  for (const Value& candidate : eligible_candidates(content, chapter, "side_quest")) {
    quests.push(Object{{"event_id", candidate["id"]},
                       {"location_id", chapter.text("location_id")},
                       {"interaction_type", "side_quest"},
                       {"priority", candidate["priority"]}});
  }
  quests.sort([](const Value& left, const Value& right) {
    const int64_t difference = left.integer("priority") - right.integer("priority");
    // Higher priority comes first and equal ones go by id, which keeps the order the same from
    // call to call. Priorities 5 for "b", 5 for "a" and 8 for "c" give c, a, b.
    return difference != 0 ? difference > 0 : left.text("event_id") < right.text("event_id");
  });
  return quests;
}

// Applies the same is_eligible as the list does, so a quest that has been consumed or left behind
// is refused here too. The result holds no rng_state, unlike that of an arrival, although building
// it may draw encounters.
Value EventResolver::create_side_quest_instance(const ContentDB& content, RngService& rng,
                                                const Value& chapter, const std::string& event_id) {
  const Value event = content.get_definition("events", event_id);
  if (event.text("interaction_type") != "side_quest") {
    return failure("sidequest_unknown", "event is not a long sidequest");
  }
  if (!is_eligible(event, chapter)) {
    return failure("sidequest_unavailable", "sidequest is not available at the current location");
  }
  return build_event_instance(content, rng, chapter, Object{}, event_id, "side_quest");
}

Value EventResolver::create_diagnostic_instance(const ContentDB& content, RngService& rng,
                                                const Value& chapter, const std::string& event_id) {
  const Value event = content.get_definition("events", event_id);
  if (event.empty()) {
    return failure("event_unknown", "diagnostic event definition is unavailable");
  }
  // No eligibility check comes before this. The event's own type serves as the slot, so a
  // mandatory event gets the same draw context as it would on a normal arrival of this chapter.
  return build_event_instance(content, rng, chapter, Object{{"diagnostic_fixture", true}}, event_id,
                              event.text("interaction_type"));
}

// Tells whether paying for an option would bring nothing new. It must cost gold or time, teach at
// least one skill already known, and have no other effects than known skills and losses; one
// further gain keeps it open. The any_of is needed because all_of alone would also accept an
// option without effects.
bool EventResolver::is_known_lesson(const Value& chapter, const Value& option) {
  const Value effects = option["success_effects"];
  const Value learned = chapter["prince"]["learned_skill_ids"];
  const auto is_known = [&](const Value& effect) {
    return effect["key"] == "learned_skill_ids" && learned.contains(effect["value"]);
  };
  const auto is_loss = [](const Value& effect) {
    return effect["type"] == "add_int" && effect["value"].integer("value") < 0;
  };
  return option.integer("gold_cost") + option.integer("time_cost") > 0 &&
         std::ranges::any_of(effects, is_known) &&
         std::ranges::all_of(
             effects, [&](const Value& effect) { return is_known(effect) || is_loss(effect); });
}

Value EventResolver::option_availability(const Value& chapter, const Value& option) {
  const int64_t time = option.integer("time_cost");
  const int64_t gold = option.integer("gold_cost");
  // The shortfall stops at zero: a cost of 3 with 1 left gives 2, a cost of 3 with 5 left gives 0.
  const int64_t time_shortfall = std::max<int64_t>(0, time - chapter.integer("time_current"));
  const int64_t gold_shortfall = std::max<int64_t>(0, gold - chapter.integer("gold"));
  const std::string& dungeon = option.text("required_dungeon_unlocked");
  // Only "goblin" and "bone" can lock an option; an empty or different name leaves it unlocked.
  const bool is_locked =
      Is::one_of(dungeon, {"goblin", "bone"}) && !chapter["dungeons"].flag(dungeon + "_unlocked");
  // Once the day is waiting to end, options that cost time are closed even if enough time is left,
  // while those that cost none stay open.
  const bool is_too_late = chapter.flag("pending_day_end") && time > 0;
  return Object{{"enabled", time_shortfall == 0 && gold_shortfall == 0 && !is_locked &&
                                !is_too_late && !is_known_lesson(chapter, option)},
                {"time_cost", time},
                {"gold_cost", gold},
                {"time_shortfall", time_shortfall},
                {"gold_shortfall", gold_shortfall}};
}
