/*
 * Checks event definitions: the kinds of their fields, the way an event is presented, its choices
 * and its weight. The kinds are checked before the rules on values, and faults are gathered, so
 * one pass can report several. Events of formal coverage must also be able to happen, which is
 * judged from those conditions whose outcome is fixed whatever the game does.
 */
#include "services/content_checks/event_checks.h"

#include <set>

#include "services/content_checks/weight_checks.h"

namespace {

// What each choice must have. The texts for success, failure and result are missing from this list
// because they are optional: _validate_event_choices() checks only their kind.
constexpr WordList kChoiceFields = {"id",
                                    "text_id",
                                    "time_cost",
                                    "gold_cost",
                                    "check_type",
                                    "check_difficulty",
                                    "battle_encounter_id",
                                    "success_effects",
                                    "failure_effects",
                                    "close_chain_on_failure"};

// Arrival incidents show themselves; long side quests wait for the player.
void check_trigger(const ContentPlace& event) {
  // Types other than these three have no rule about the automatic trigger here.
  const std::string& type = event->text("interaction_type");
  if (type == "arrival_random" || type == "mandatory") {
    event.require({"arrival_auto_trigger"}, Is::yes, "invalid_value",
                  "Arrival incidents must auto-present after durable generation.");
  } else if (type == "side_quest") {
    event.require({"arrival_auto_trigger"}, Is::no, "invalid_value",
                  "Long sidequests must be opened from the location menu.");
  }
}

// What is part of the playable game must be able to happen.
void check_reach(const ContentPlace& event) {
  for (const Value& condition : (*event)["trigger_conditions"]) {
    // Compared with false instead of being negated, so that a condition without a fixed outcome
    // passes too. One condition that is constantly false is enough for a fault, whatever the
    // others say.
    if (FieldChecks::_constant_condition(condition) != false) continue;
    event["trigger_conditions"].fault(
        "unreachable_content", "Formal event trigger conditions cannot be statically false.");
  }
  for (const Value& condition : (*event)["expiry_conditions"]) {
    // The mirror image of the trigger rule: here a single condition that is constantly true is the
    // fault.
    if (FieldChecks::_constant_condition(condition) != true) continue;
    event["expiry_conditions"].fault("unreachable_content",
                                     "Formal event cannot be statically expired.");
  }
}

}  // namespace

void EventChecks::check_event(const ContentPlace& event) {
  _validate_typed_fields(event, {"lead_text_id", "interaction_type", "location_id", "chain_id"},
                         Value::Kind::kText);
  _validate_typed_fields(event, {"priority", "weight", "chain_step"}, Value::Kind::kInt);
  _validate_typed_fields(event, {"once_per_run", "arrival_auto_trigger"}, Value::Kind::kBool);
  _validate_typed_fields(event, {"trigger_conditions", "expiry_conditions", "choices"},
                         Value::Kind::kArray);
  _validate_enum_field(event, "interaction_type", enum_values("interaction_type"));
  check_trigger(event);
  _validate_event_choices(event["choices"]);
  WeightChecks::_validate_rng_weight_field(event, "weight");
  event.require({"chain_step"}, Is::not_below_zero, "invalid_value",
                "Event chain step must be non-negative.");
  if (event->text("coverage") == "formal") check_reach(event);
}

void EventChecks::_validate_event_choices(const ContentPlace& choices) {
  // The kind was already checked by check_event().
  if (!choices->is_array()) return;
  // Ids need to be unique only among the choices of one event.
  std::set<std::string> ids;
  for (const ContentPlace& choice : choices) {
    if (!choice.must_be_object("invalid_structure", "Event choice must be an object.")) continue;
    require_presence(choice, kChoiceFields, "Required event choice field '%s' is missing.");
    _validate_typed_fields(
        choice,
        {"id", "text_id", "check_type", "check_difficulty", "battle_encounter_id",
         "success_text_id", "failure_text_id", "result_text_id"},
        Value::Kind::kText);
    _validate_typed_fields(choice, {"time_cost", "gold_cost"}, Value::Kind::kInt);
    _validate_typed_fields(choice, {"success_effects", "failure_effects"}, Value::Kind::kArray);
    _validate_typed_fields(choice, {"close_chain_on_failure"}, Value::Kind::kBool);
    _validate_enum_field(choice, "check_type", CHECK_TYPES);
    _validate_enum_field(choice, "check_difficulty", CHECK_DIFFICULTIES);
    // Zero is a valid cost.
    choice.require({"time_cost", "gold_cost"}, Is::not_below_zero, "invalid_value",
                   "Event choice costs must be non-negative.");
    const std::string& id = choice->text("id");
    // An ill-formed id never enters the set, so two choices with the same bad id are both reported
    // as illegal and not as duplicates. With "open" given twice, the first is taken in and the
    // second gets the duplicate fault.
    if (!is_snake_case(id)) {
      choice["id"].fault("illegal_id", "Choice ID must be non-empty ASCII snake_case.");
    } else if (!ids.insert(id).second) {
      choice["id"].fault("duplicate_id", "Choice ID '%s' is duplicated.", {id});
    }
  }
}
