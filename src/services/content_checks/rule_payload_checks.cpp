/*
 * Walks the definitions of the required catalogs and judges each member by its name, so a rule
 * holds at whatever depth the name turns up. The recursive walk hands each member of an object to
 * the name rules, descends into it, and at the end compares certain members of that object with
 * each other. The name rules come from the vocabulary, from the endings of names and from the
 * table kChecks, which leads on to the checks of effects, formulas, references and room pools.
 * Findings are reported as faults on the place concerned, and the walk goes on after them.
 */
#include "services/content_checks/rule_payload_checks.h"

#include <unordered_map>

#include "services/content_checks/exploration_effect_checks.h"
#include "services/content_checks/room_pool_checks.h"

namespace {

// The kinds of rooms that may have an empty reward pool.
constexpr WordList kUnrewardedRooms = {
    "entry",         "empty",           "combat",           "elite",  "event", "recovery",
    "skill_special", "partner_special", "longline_special", "stairs", "boss",  "deeper_exit",
    "preparation"};

void check_weight(const ContentPlace& weight) {
  if (Is::not_negative(*weight)) return;
  weight.fault("negative_weight", "Weight must be a non-negative integer.");
}

// Only an array that is there and empty is a fault; a value of another kind passes this check
// unjudged.
void check_reward_pool_ids(const ContentPlace& ids) {
  if (!ids->is_array() || !ids->empty()) return;
  ids.fault("empty_reward_pool", "Reward pool must not be empty.");
}

// Only an array reaches the rule interpreter; a value of another kind is left alone here.
void check_effects(const ContentPlace& effects) {
  if (effects->is_array()) RulePayloadChecks::_validate_effects(effects);
}

void check_trigger_rule(const ContentPlace& rule) {
  if (rule->is_object()) FieldChecks::check_condition(rule);
}

// Null stands for no formula and passes. Everything else, even a value of the wrong kind, goes on
// to the formula check.
void check_formula(const ContentPlace& formula) {
  if (!formula->is_null()) FieldChecks::check_formula(formula);
}

// The table holds functions of one argument, and a default argument is no part of a function
// pointer's type, so this wrapper supplies it. The endpoint depth stays at -1, which demands no
// particular last depth.
void check_room_pools(const ContentPlace& pools) {
  RoomPoolChecks::_validate_room_pools(pools);
}

using Check = void (*)(const ContentPlace& value);

// What the values of certain names must be, beside the vocabulary's words and references.
const std::unordered_map<std::string_view, Check> kChecks = {
    {"position", FieldChecks::_validate_position},
    {"default_position", FieldChecks::_validate_position},
    {"default_slot", FieldChecks::_validate_position},
    {"references", RulePayloadChecks::_validate_explicit_references},
    {"room_pools_by_depth", check_room_pools},
    {"weight", check_weight},
    {"reward_pool_ids", check_reward_pool_ids},
    {"effects", check_effects},
    {"success_effects", check_effects},
    {"failure_effects", check_effects},
    {"room_success_effects", ExplorationEffectChecks::_validate_exploration_effects},
    {"room_failure_effects", ExplorationEffectChecks::_validate_exploration_effects},
    {"victory_effects", ExplorationEffectChecks::_validate_exploration_effects},
    {"defeat_effects", ExplorationEffectChecks::_validate_exploration_effects},
    {"trigger_rule", check_trigger_rule},
    {"damage_formula", check_formula},
    {"price_formula", check_formula},
};

// Judges a member of an object by its name.
void check_member(const ContentPlace& object, const ContentPlace& member) {
  // The tests below add up rather than exclude each other: one member can be judged by the
  // vocabulary, by its ending and by the table in turn.
  const std::string_view name = member.name();
  const ContentVocabulary::Field& known = ContentVocabulary::field(name);
  if (known.enum_values) {
    FieldChecks::_validate_enum_field(object, name, *known.enum_values);
  }
  // A reward_id is checked as a reference even where the vocabulary gives it neither a target nor
  // a list.
  if (!known.refers_to.empty() || !known.lists.empty() || name == "reward_id") {
    FieldChecks::_validate_reference_value(name, member);
  }
  // The ending includes the underscore, so the plain name weight does not match it and needs its
  // own entry in kChecks.
  if (name.ends_with("_weight")) check_weight(member);
  if (name.ends_with("_conditions")) RulePayloadChecks::_validate_condition_list(member);
  if (const auto check = kChecks.find(name); check != kChecks.end()) check->second(member);
}

// What some members of an object must be to each other.
void check_object(const ContentPlace& object) {
  // Both bounds must be present and integers before they are compared. Equal bounds pass: 3 and 3
  // describe a single depth, while 4 and 3 leave none.
  const Value* lowest = object->find("depth_minimum");
  const Value* highest = object->find("depth_maximum");
  if (lowest && highest && lowest->is_int() && highest->is_int() &&
      lowest->as_int() > highest->as_int()) {
    object.fault("unreachable_content", "Minimum depth exceeds maximum depth.");
  }
  // Only a pool that is present and empty can be a fault here. An empty one passes for a combat
  // room, but a kind outside kUnrewardedRooms is faulted.
  const Value* kind = object->find("room_kind");
  const Value* rewards = object->find("reward_pool");
  if (kind && rewards && rewards->is_array() && rewards->empty() &&
      !kUnrewardedRooms.contains(kind->as_text())) {
    object["reward_pool"].fault("empty_reward_pool",
                                "This room kind requires a non-empty reward pool.");
  }
}

}  // namespace

void RulePayloadChecks::_validate_catalog_rule_payloads(const ContentPlace& catalogs) {
  for (const std::string_view category : REQUIRED_CATEGORIES) {
    const ContentPlace catalog = catalogs[category];
    const ContentPlace definitions = catalog["definitions"];
    // A category without an array of definitions is passed over, and the walk goes on with the
    // next one.
    if (!definitions->is_array()) continue;
    for (const ContentPlace& definition : definitions) _validate_recursive_rules(definition);
  }
}

// An array passes its own name on to its elements, while each member of an object starts a new
// name. Plain values end the recursion.
void RulePayloadChecks::_validate_recursive_rules(const ContentPlace& value,
                                                  std::string_view parent_name) {
  if (value->is_array()) {
    // As nested arrays keep the name, each inner array of a set field is tested for repeats too,
    // separately from its neighbours.
    if (field(parent_name).is_set) _validate_stable_set_unique(value, parent_name);
    for (const ContentPlace& element : value) _validate_recursive_rules(element, parent_name);
  } else if (value->is_object()) {
    for (const ContentPlace& member : value) {
      check_member(value, member);
      _validate_recursive_rules(member, member.name());
    }
    check_object(value);
  }
}

// Judges only the form of a reference: a known category and an id that is not empty. Whether the
// id exists in that category is not looked up here.
void RulePayloadChecks::_validate_explicit_references(const ContentPlace& references) {
  if (!references->is_array()) {
    references.fault("invalid_structure", "References must be an array.");
    return;
  }
  for (const ContentPlace& reference : references) {
    if (!reference->is_object()) {
      reference.fault("dangling_reference", "Reference must be a category/ID object.");
    } else if (!REQUIRED_CATEGORIES.contains(reference->text("category")) ||
               reference->text("id").empty()) {
      reference.fault("dangling_reference",
                      "Reference category and ID must be explicit and valid.");
    }
  }
}

void RulePayloadChecks::_validate_effects(const ContentPlace& effects) {
  _append_rule_validation(effects, RuleInterpreter::validate_effects(*effects, ""));
}

// Reached through names that end in _conditions. Unlike a trigger_rule, which is skipped when it
// is no object, a list of the wrong kind is a fault; an empty array passes.
void RulePayloadChecks::_validate_condition_list(const ContentPlace& conditions) {
  if (!conditions->is_array()) {
    conditions.fault("invalid_structure", "Conditions must be an array.");
    return;
  }
  for (const ContentPlace& condition : conditions) check_condition(condition);
}
