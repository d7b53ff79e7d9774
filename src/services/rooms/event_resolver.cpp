/*
 * Tests the prince's attributes with a roll, closes the open event, and gathers the facts that
 * conditions ask about. A check leaves the chapter alone and returns its record with the
 * generator's state. Closing an event moves it from "current_event" into "event_history", from
 * which the rule context later makes its choice marks, so one event's choice can become another's
 * condition. The selected option must be noted in the event before it is closed.
 */
#include "services/rooms/event_resolver.h"

#include <algorithm>

#include "core/failure.h"
#include "core/is.h"
#include "core/memo.h"
#include "core/sorted_ids.h"
#include "core/text_format.h"
#include "services/builds/runtime_build_resolver.h"

namespace {

// An even match succeeds a little more often than not; nothing is ever certain or hopeless.
constexpr int64_t kEvenChance = 5500;
// Chances are in ten-thousandths, so each point between attribute and difficulty shifts the odds
// by 8 percent.
constexpr int64_t kChancePerPoint = 800;
constexpr int64_t kLowestChance = 1500;
constexpr int64_t kHighestChance = 9000;

// {stats, flags}, worked out anew.
Value rule_context_of(const Value& chapter) {
  const Value prince = chapter["prince"];
  const Value hearn = chapter["series"]["hearn"];
  const Value ailin = chapter["series"]["ailin"];
  const Value wolf = chapter["series"]["gray_wolf"];
  // These are the prince's bare attributes, without what his build adds. The ruins' day is the one
  // after the wolf was abandoned: day 6 gives 7.
  const Value stats = Object{{"current_day", chapter.integer("day", 1)},
                             {"gold", chapter.integer("gold")},
                             {"level", prince.integer("level", 1)},
                             {"might", prince.integer("might")},
                             {"dexterity", prince.integer("dexterity")},
                             {"constitution", prince.integer("constitution")},
                             {"willpower", prince.integer("willpower")},
                             {"hearn_state", hearn.integer("state")},
                             {"hearn_battle_wins", hearn.integer("battle_wins")},
                             {"ailin_state", ailin.integer("state")},
                             {"ailin_d1_day", ailin.integer("d1_day")},
                             {"gray_wolf_ruins_day", wolf.integer("abandoned_day") + 1}};

  // While the prince travels alone, the partner whose story is further on counts as chosen.
  const std::string partner = chapter["party"].text("active_partner_id");
  // For a prince alone, Hearn's flag is set in any case, and Ailin's only until Hearn reaches
  // state 3 with two wins.
  const bool hearn_is_done = hearn.integer("state") == 3 && hearn.integer("battle_wins") >= 2;
  Value flags = chapter["flags"];
  flags.set("hearn_enhancement_selected",
            partner.empty() || partner == RuntimeBuildResolver::HEARN_ID);
  flags.set("ailin_enhancement_selected",
            partner.empty() ? !hearn_is_done : partner == RuntimeBuildResolver::AILIN_ID);
  flags.set("ailin_effective_healing_seen", ailin.flag("effective_healing_seen"));
  flags.set("ailin_four_bleed_seen", ailin.flag("four_bleed_seen"));
  flags.set("gray_wolf_abandoned", wolf.text("status") == "abandoned");
  flags.set("gray_wolf_ruins_scheduled", wolf.text("ruins_state") == "scheduled");
  // The day is stored rather than a yes or no, so the flag lapses by itself when the chapter's day
  // moves on.
  flags.set("carried_home_today",
            flags.has("carried_home_day") && flags["carried_home_day"] == chapter["day"]);
  // Option "pay" of event "inn" leaves "inn/pay", and after a failure or defeat "inn/pay/failed"
  // as well. Marks are only ever set, so a later success in another instance doesn't remove an
  // earlier failure.
  for (const auto& [id, event] : chapter["event_history"].members()) {
    const std::string mark =
        EventResolver::choice_mark(event.text("event_id"), event.text("selected_option_id"));
    flags.set(mark, true);
    if (Is::one_of(event.text("outcome"), {"failure", "defeat"})) flags.set(mark + "/failed", true);
  }
  return Object{{"stats", stats}, {"flags", flags}};
}

}  // namespace

Value EventResolver::perform_check(RngService& rng, const Value& chapter,
                                   const Value& event_instance, const Value& option,
                                   const ContentDB* content) {
  const std::string type = option.text_or("check_type", "none");
  // No stream is touched here, so an option without a check doesn't shift later rolls.
  if (type == "none") {
    return Object{
        {"ok", true}, {"success", true}, {"record", nullptr}, {"rng_state", rng.export_state()}};
  }
  const std::string difficulty = option.text_or("check_difficulty", "none");
  const auto* const known =
      std::ranges::find(DIFFICULTY_VALUES, difficulty, [](const Difficulty& d) { return d.name; });
  // The type is used as a field name on the prince below, so it must be a known attribute. The
  // difficulty is read through the pointer only after this test.
  if (!Is::one_of(type, ATTRIBUTE_KEYS) || known == std::end(DIFFICULTY_VALUES)) {
    return failure("invalid_check", "event check type or difficulty is invalid");
  }
  int64_t attribute = chapter["prince"].integer(type);
  // With content, the attribute of the resolved build replaces the bare one. A build that fails
  // ends the check instead of falling back to the bare value.
  if (content) {
    const Value resolved = RuntimeBuildResolver::resolve_prince(*content, chapter);
    if (!resolved.flag("ok")) return resolved;
    attribute = resolved["profile"]["final_stats"].integer(type);
  }
  // Attribute 6 against "normal" (4) gives 5500 + 2 * 800 = 7100. Attribute 9 would reach 9500 and
  // is held at 9000; 0 against "hard" (6) would sink to 700 and is raised to 1500.
  const int64_t chance = std::clamp(kEvenChance + kChancePerPoint * (attribute - known->value),
                                    kLowestChance, kHighestChance);
  // The context joins event instance and option, so each option of an instance rolls under its own
  // name.
  const std::string context =
      TextFormat::concat({"check/", event_instance.text("instance_id"), "/", option.text("id")});
  Xoshiro128SS* const stream = rng.get_stream(RngService::STREAM_ATTRIBUTE_CHECK, context);
  if (!stream) return failure("attribute_rng", "attribute RNG stream is unavailable");
  // Both ends are included, which makes 10000 possible rolls. A chance of 7100 succeeds on 0 to
  // 7099.
  const int64_t roll = stream->next_int_closed(0, 9999);
  const Value record = Object{{"check_type", type},
                              {"difficulty", difficulty},
                              {"difficulty_value", known->value},
                              {"attribute_value", attribute},
                              {"success_bp", chance},
                              {"roll", roll},
                              {"success", roll < chance},
                              {"rng_context_id", context}};
  return Object{{"ok", true},
                {"success", roll < chance},
                {"record", record},
                {"rng_state", rng.export_state()}};
}

Value EventResolver::complete_event(const Value& chapter, const std::string& outcome) {
  Value event = chapter["current_event"];
  if (!event.is_object()) return failure("event_missing", "no event is presented");
  const Value option = find_option(event, event.text("selected_option_id"));
  event.set("status", "resolved");
  event.set("outcome", outcome);
  // A failed or lost event still enters the history, but doesn't count as completed. An option
  // that isn't found is empty and reads as not counting either.
  event.set("counts_as_completed_event", (outcome == "success" || outcome == "victory") &&
                                             option.flag("counts_as_completed_event"));
  Value next = chapter;
  // The key is the instance, so an event that is met again gets an entry of its own.
  next.set("event_history", event.text("instance_id"), event);
  // An event that doesn't say otherwise can be had once, and is used up whatever its outcome.
  if (event.flag("once_per_run", true)) {
    Value consumed = next["consumed_event_ids"].as_array();
    SortedIds::add_once(consumed, event["event_id"]);
    next.set("consumed_event_ids", consumed);
  }
  // The event and all that waits on it are cleared together, so that nothing still points to an
  // event that is over.
  next.set("current_event", nullptr);
  next.set("resolution_pending", false);
  next.set("arrival_resolution_pending", false);
  next.set("event_battle_context", nullptr);
  next.set("diagnostic", "last_operation",
           TextFormat::concat({"resolved_", event.text("event_id"), "_", outcome}));
  return Object{{"ok", true}, {"chapter1", next}};
}

Value EventResolver::find_option(const Value& event_instance, const std::string& option_id) {
  for (const Value& option : event_instance["options"]) {
    if (option.text("id") == option_id) return option;
  }
  return Object{};
}

// Conditions have to name a mark in exactly this form, since the rule context builds its flags
// with it.
std::string EventResolver::choice_mark(const std::string& event_id, const std::string& choice_id) {
  return event_id + "/" + choice_id;
}

// Every event and everybody at a place ask about the same chapter.
Value EventResolver::_rule_context(const Value& chapter) {
  static Memo<Value> known;
  return known.of(chapter, [&] { return rule_context_of(chapter); });
}
