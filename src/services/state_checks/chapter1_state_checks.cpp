#include "services/state_checks/chapter1_state_checks.h"

#include <algorithm>
#include <set>
#include <string>

#include "core/faults.h"
#include "core/is.h"
#include "core/memo.h"
#include "core/text_format.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/content/fighter_words.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/chapter_context.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/state_checks/exploration_state_checks.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr int64_t kLegacyGrowthLimit = 7;

// A part of the document. One that is missing counts as empty, so that all it lacks is told; of one
// that is something else nothing more is told.
Value part_of(const Value& document, const char* name) {
  return document.has(name) ? document[name] : Object{};
}

// Whether there is a receipt that can be shown, or none.
bool is_receipt_or_null(const Value& receipt) {
  return receipt.is_null() || (!receipt.text("id").empty() && receipt["before"].is_object());
}

// Examines the receipt of what the player did last, and whom he is talking to.
void check_feedback(const Value& chapter, const Faults& faults) {
  if (!chapter.has("interaction_feedback")) return;
  const Value slot = chapter["interaction_feedback"];
  if (!faults.require(slot.is_object(), "run.chapter1.interaction_feedback must be an object")) {
    return;
  }
  faults.require(slot["version"] == 1 && Is::not_negative(slot["serial"]),
                 "run.chapter1.interaction_feedback version/serial is invalid");
  faults.require_each(slot, {"draft", "pending"}, is_receipt_or_null,
                      "run.chapter1.interaction_feedback.%s is invalid");
  faults.require(!slot["pending"].is_object() || slot["pending"]["after"].is_object(),
                 "run.chapter1.interaction_feedback.pending requires actual settlement");
  const Value dialogue = slot["dialogue"];
  if (dialogue.is_null()) return;
  if (!faults.require(dialogue.is_object(),
                      "run.chapter1.interaction_feedback.dialogue must be an object")) {
    return;
  }
  faults.require_each(dialogue, {"speaker_id", "node_id", "location_id"}, Is::filled_text,
                      "invalid dialogue %s");
  const int64_t day = dialogue.integer("day");
  faults.require(day >= 1 && day <= ChapterContext::LAST_IMPLEMENTABLE_DAY, "invalid dialogue day");
}

// Examines a choice of upgrades; older ones offered three.
void check_level_up(const Value& level_up, const Faults& faults) {
  if (level_up.is_null()) return;
  if (!faults.require(level_up.is_object(),
                      "run.chapter1.world_level_up must be null or an object")) {
    return;
  }
  const Value choice = level_up["blocking_choice"];
  const Value candidates = choice["candidate_ids"];
  const size_t count = choice.integer("schema_version", 1) == 3 ? 4 : 3;
  faults.require(
      choice.text("type") == "level_up" && candidates.is_array() && candidates.size() == count,
      "run.chapter1.world_level_up requires its versioned saved candidate count");
}

// Examines an event that is presented, or one of the history.
void check_event(const Value& event, const std::string& path, const char* status, bool archived,
                 Value& errors) {
  const Faults faults(errors, path);
  faults.require(event["schema_version"] == 1, ".schema_version must be 1");
  faults.require_each(event,
                      {"instance_id", "event_id", "location_id", "status", "interaction_type",
                       "chain_id", "selected_option_id", "battle_id", "rng_context_id"},
                      Is::text, ".%s must be a string");
  faults.require_each(event, {"day", "arrival_counter", "chain_step"}, Is::not_negative,
                      ".%s must be a non-negative integer");
  faults.require(event["once_per_run"].is_bool(), ".once_per_run must be Boolean");
  faults.require(
      Is::one_of(event["interaction_type"], {"arrival_random", "side_quest", "mandatory"}),
      ".interaction_type is invalid");
  const Value options = event["options"];
  faults.require(Is::filled_array(options), ".options must be a non-empty array");
  std::set<std::string> seen;
  for (const Value& option : options) {
    if (!faults.require(option.is_object(), ".options entries must be objects")) continue;
    const std::string& id = option.text("id");
    faults.require(!id.empty() && seen.insert(id).second,
                   ".options IDs must be non-empty and unique");
    for (const char* cost : {"time_cost", "gold_cost"}) {
      if (Is::not_negative(option[cost])) continue;
      faults.report(".options." + id + "." + cost + " must be a non-negative integer");
    }
  }
  faults.require(event["context"].is_object(), ".context must be an object");
  faults.require(Is::object_or_null(event["check_record"]),
                 ".check_record must be null or an object");
  faults.require(event.text("status") == status, ".status is invalid");
  faults.require(!archived || event["outcome"].is_text(),
                 ".outcome must be a string when archived");
}

// Examines the link between an event and its battle.
void check_event_battle(const Value& context, const Faults& faults) {
  if (context.is_null()) return;
  if (!faults.require(context.is_object(),
                      "run.chapter1.event_battle_context must be null or an object")) {
    return;
  }
  faults.require_each(
      context,
      {"event_instance_id", "option_id", "battle_id", "encounter_id", "battle_mode", "status"},
      Is::filled_text, "run.chapter1.event_battle_context.%s must be a non-empty string");
  faults.require(Is::positive(context["prebattle_prince_hp"]),
                 "run.chapter1.event_battle_context.prebattle_prince_hp must be positive");
}

// Lists that are sets must keep one order, so that equal ones are saved alike.
void check_sorted_ids(const Value& ids, const char* path, Value& errors) {
  const Faults faults(errors, path);
  std::set<std::string_view> seen;
  std::string_view last;
  for (const Value& id : ids) {
    if (!faults.require(Is::filled_text(id) && seen.insert(id.as_text()).second,
                        " must contain unique non-empty strings")) {
      continue;
    }
    if (faults.require(id.as_text() >= last, " must be sorted")) last = id.as_text();
  }
}

// The final battle has a map of its own, where the prince stands once the campaign is over.
bool is_at_known_place(const Value& chapter) {
  const Value place = chapter["location_id"];
  return ChapterContext::map_ids(chapter).contains(place) ||
         (place == CycleProgressionRules::FINAL_MAP_ID &&
          chapter.integer("day") == ChapterContext::LAST_IMPLEMENTABLE_DAY &&
          chapter["flags"].flag("chapter3_action_lock"));
}

Value history_errors(const Value& history) {
  Value errors = Value::array();
  const Faults faults(errors);
  for (const auto& [id, event] : history.members()) {
    if (faults.require(!id.empty() && event.is_object(),
                       "run.chapter1.event_history entries must use non-empty string IDs and "
                       "object values")) {
      check_event(event, "run.chapter1.event_history." + id, "resolved", true, errors);
    }
  }
  return errors;
}

// Examines the events that are over. Most saves leave them as they were.
void check_history(const Value& history, const Faults& faults) {
  static Memo<Value> known;
  const Value errors = known.of(history, [&] { return history_errors(history); });
  for (const Value& error : errors) faults.report(error.as_text());
}

// Examines the day, the place and what is going on there.
void check_world(const Value& chapter, const Faults& faults) {
  const Faults own(faults.errors(), "run.chapter1.");
  own.require(chapter["schema_version"] == Chapter1State::SCHEMA_VERSION,
              "schema_version must be 9");
  own.require_each(
      chapter, {"day", "time_max", "time_current", "arrival_counter", "exploration_serial", "gold"},
      Is::not_negative, "%s must be a non-negative integer");
  const int64_t day = chapter.integer("day");
  own.require(day >= 1 && day <= ChapterContext::LAST_IMPLEMENTABLE_DAY,
              "day is outside implemented chapters");
  own.require(chapter.integer("time_current") <= chapter.integer("time_max"),
              "time_current cannot exceed time_max");
  own.require(is_at_known_place(chapter), "location_id is invalid");
  own.require_each(chapter,
                   {"intro_seen", "pending_day_end", "arrival_resolution_pending",
                    "resolution_pending", "location_panel_open", "explored_today"},
                   Is::truth, "%s must be Boolean");
  const Value event = chapter["current_event"];
  own.require(Is::object_or_null(event), "current_event must be null or an object");
  if (event.is_object()) {
    check_event(event, "run.chapter1.current_event", "presented", false, faults.errors());
    own.require(!chapter.flag("location_panel_open"),
                "location_panel_open must be false while an event is presented");
  }
  const Value battle = chapter["event_battle_context"];
  check_event_battle(battle, faults);
  own.require(
      Is::one_of(chapter["day7_pursuer_state"], {"inactive", "preparation", "battle", "resolved"}),
      "day7_pursuer_state is invalid");
  own.require_each(chapter,
                   {"prince", "party", "daily_service_usage", "inventory", "dungeons", "series",
                    "flags", "diagnostic", "event_history"},
                   Is::object, "%s must be an object");
  own.require_each(chapter, {"consumed_event_ids", "consumed_room_ids", "trained_skill_ids"},
                   Is::array, "%s must be an array");
  check_sorted_ids(chapter["consumed_event_ids"], "run.chapter1.consumed_event_ids",
                   faults.errors());
  check_sorted_ids(chapter["consumed_room_ids"], "run.chapter1.consumed_room_ids", faults.errors());
  check_history(chapter["event_history"], faults);
  const bool is_resolving = chapter.flag("resolution_pending");
  own.require(!is_resolving || !event.text("selected_option_id").empty(),
              "resolution_pending requires a selected current event");
  own.require(is_resolving || !battle.is_object(),
              "event_battle_context requires resolution_pending");
}

// What the prince has gained in one way can be no more than its limit, altogether.
void check_growth(const Value& prince, const char* name, int64_t limit, const Faults& faults) {
  const Value growth = part_of(prince, name);
  if (!prince[name].is_object()) {
    faults.report("run.chapter1.prince." + std::string(name) + " must be an object");
  }
  if (!growth.is_object()) return;
  int64_t total = 0;
  for (const std::string_view attribute : FighterWords::ATTRIBUTE_TAGS) {
    const int64_t amount = growth.integer(attribute, -1);
    if (amount >= 0 && amount <= limit) {
      total += amount;
    } else {
      faults.report(TextFormat::concat({"invalid ", name, ": ", attribute}));
    }
  }
  if (total > limit || growth.size() != 4) {
    faults.report("invalid " + std::string(name) + " budget");
  }
}

// Examines the advanced growth that the run has begun with.
void check_permanent_growth(const Value& growth, const Faults& faults) {
  if (!faults.require(growth.is_object(), "invalid permanent growth snapshot")) return;
  for (const std::string_view direction : MetaCycleRules::ADVANCED_DIRECTIONS) {
    const Value level = growth.has(direction) ? growth[direction] : 0;
    if (!Is::not_negative(level) || level.as_int() > MetaCycleRules::ADVANCED_MAX_LEVEL) {
      faults.report("invalid permanent growth level " + std::string(direction));
    }
  }
}

// Examines what demons have given and taken.
void check_demon_contract(const Value& prince, const Faults& faults) {
  const Value blessings =
      prince.has("demon_blessing_ids") ? prince["demon_blessing_ids"] : Value::array();
  if (faults.require(blessings.is_array(), "demon_blessing_ids must be an array")) {
    faults.require(std::ranges::all_of(blessings,
                                       [](const Value& id) {
                                         return id.as_text().starts_with("upgrade_ch1_demon_");
                                       }),
                   "invalid demon blessing id");
  }
  faults.require(!prince.has("demon_health_cost") || Is::not_negative(prince["demon_health_cost"]),
                 "demon_health_cost must be nonnegative");
}

// Examines the hero: growth, health, equipment and skills.
void check_prince(const Value& prince, int64_t growth_budget, const Faults& faults) {
  check_growth(prince, "training_growth", growth_budget, faults);
  check_growth(prince, "meal_growth", growth_budget, faults);
  check_growth(prince, "legacy_growth", kLegacyGrowthLimit, faults);
  check_permanent_growth(part_of(prince, "permanent_growth"), faults);
  const Faults own(faults.errors(), "run.chapter1.prince.");
  own.require_each(prince,
                   {"level", "xp", "might", "dexterity", "constitution", "willpower", "max_hp",
                    "current_hp", "defense", "weapon_attack"},
                   Is::not_negative, "%s must be a non-negative integer");
  const int64_t health = prince.integer("current_hp");
  own.require(prince.integer("level") >= 1, "level must be positive");
  own.require(health >= 1 && health <= prince.integer("max_hp"),
              "current_hp must be within 1..max_hp");
  own.require(prince["next_battle_weakness"].is_bool(), "next_battle_weakness must be Boolean");
  own.require_each(prince, {"equipment", "equipped_instance_ids"}, Is::object,
                   "%s must be an object");
  own.require_each(prince, {"learned_skill_ids", "equipped_skill_ids", "endpoint_passive_ids"},
                   Is::array, "%s must be an array");
  own.require(prince["upgrade_levels"].is_object(), "upgrade_levels must be an object");
  check_demon_contract(prince, faults);
  const Value charges = prince["passive_charges_used"];
  own.require(Is::object_or_null(charges), "passive_charges_used must be an object");
  for (const auto& [source, used] : charges.members()) {
    own.require(RngService::is_valid_context_id(source) && Is::not_negative(used),
                "passive_charges_used entries must be stable ids with non-negative counts");
  }
  own.require(prince["equipped_skill_ids"].size() <= 3, "equipped_skill_ids cannot exceed three");
}

void check_party(const Value& party, Value& errors) {
  const Faults own(errors, "run.chapter1.party.");
  own.require_each(party, {"recruited_partners", "default_formation"}, Is::object,
                   "%s must be an object");
  own.require(Is::not_negative(party["hire_serial"]), "hire_serial must be non-negative");
  own.require(Is::object_or_null(party["hireling"]), "hireling must be null or an object");
}

// Examines the stories of the first chapter.
void check_series(const Value& series, Value& errors) {
  const Faults own(errors, "run.chapter1.series.");
  own.require_each(series, {"hearn", "ailin", "gray_wolf", "magic_disaster"}, Is::object,
                   "%s must be an object");
  const Value wolf = part_of(series, "gray_wolf");
  own.require(!wolf.is_object() || Is::one_of(wolf["status"], {"inactive", "rescued", "destroyed",
                                                               "abandoned", "missed"}),
              "gray_wolf.status is invalid");
  const Value magic = part_of(series, "magic_disaster");
  own.require(
      !magic.is_object() || Is::one_of(magic["status"], {"inactive", "none", "unprocessed",
                                                         "purified_kept", "handed_to_guild"}),
      "magic_disaster.status is invalid");
}

}  // namespace

// Goes on after every fault, so that all of them are told.
Value Chapter1StateChecks::validate(const Value& chapter) {
  Value errors = Value::array();
  const Faults faults(errors);
  if (!faults.require(chapter.is_object(), "run.chapter1 must be an object")) {
    return Object{{"ok", false}, {"errors", errors}};
  }
  check_feedback(chapter, faults);
  check_level_up(chapter["world_level_up"], faults);
  check_world(chapter, faults);
  const Value prince = part_of(chapter, "prince");
  if (prince.is_object()) check_prince(prince, ChapterContext::growth_budget(chapter), faults);
  const Value party = part_of(chapter, "party");
  if (party.is_object()) check_party(party, errors);
  const Value series = part_of(chapter, "series");
  if (series.is_object()) check_series(series, errors);
  const Value flags = chapter["flags"];
  faults.require(
      !flags.has("party_next_battle_weakness") || flags["party_next_battle_weakness"].is_bool(),
      "run.chapter1.flags.party_next_battle_weakness must be Boolean");
  faults.require(!chapter.has("dry_rations") || Is::not_negative(chapter["dry_rations"]),
                 "run.chapter1.dry_rations must be a nonnegative integer");
  for (const Value& error : ExplorationStateChecks::validate(chapter["exploration"])["errors"]) {
    errors.push(error);
  }
  return Object{{"ok", errors.empty()}, {"errors", errors}};
}
