/*
 * Checks one combat modifier against the schema of its type and gives back the first fault with
 * its path. Types that BuildEffectSchema supports are handed over whole; the others are looked up
 * in ModifierSchema and go through check_names, check_values and check_own_rules in that order.
 * The order counts, since the rules of a type read fields whose presence and kind the earlier
 * checks have settled. The value is only read, never mended.
 */
#include "services/builds/modifier_checks.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "core/json.h"
#include "services/builds/frozen_records.h"
#include "sim/battle/build_effect_schema.h"
#include "sim/battle/modifier_schema.h"
#include "sim/rng/rng_service.h"

using std::string_view;

namespace {

using Type = ModifierSchema::Type;

// check_names puts these three before the fields of the type, so no entry in ModifierSchema needs
// to list them.
constexpr WordList MODIFIER_COMMON_FIELDS = {"instance_id", "source_id", "type"};
// Only a field that is present has to be Boolean. Whether it may or must be there is for
// check_names to say.
constexpr WordList kTruthFields = {"inclusive",
                                   "exclude_boss",
                                   "requires_target_full_hp",
                                   "requires_defense_intent_or_stance",
                                   "snapshot_for_bleed",
                                   "per_target",
                                   "normal_action_only",
                                   "trigger_after_next_normal_action",
                                   "wait_for_slot"};

// What is said of a word that its field may not hold.
struct ChoiceFault {
  string_view type;
  string_view field;
  string_view message;
};
// Type and field together pick the message; a pair that isn't listed gets the general wording in
// check_choices.
constexpr ChoiceFault kChoiceFaults[] = {
    {"conditional_damage_bonus", "damage_scope", "Unknown damage scope."},
    {"conditional_damage_bonus", "skill_scope", "Unknown conditional skill scope."},
    {"first_target_direct_flat_bonus", "damage_type", "Unknown direct bonus damage type."},
    {"first_target_direct_add_bleed", "trigger", "Unknown first-target bleed trigger."},
    {"first_target_direct_add_bleed", "source_stat", "Unknown bleed source stat."},
    {"first_successful_bleed_extra_layers", "duration_policy",
     "Unknown extra bleed duration policy."},
    {"cooldown_every_normal_actions", "tie_break", "Cooldown ties must use skill priority."},
    {"summon_limit_bonus", "skill_scope", "Summon limit scope must be all_summon."},
    {"on_prince_summon_death_cooldown", "skill_scope", "Summon cooldown scope must be summon."},
};

// An empty field name puts the fault on the modifier as a whole, which is used where two fields
// are at odds.
constexpr auto& fault_at = FrozenRecords::fault;

// The kind is tested before the text is read, so a number or a missing field counts as a wrong
// word.
bool is_among(const Words& words, const Value& value) {
  return value.is_text() && words.contains(value.as_text());
}

// Whether a value can name a thing in saved documents.
bool is_stable_id(const Value& value) {
  // Uses the rule for RNG contexts, so an id that passes here has the form of a context id as
  // well.
  return RngService::is_valid_context_id(value.as_text());
}

// A field that must be a list of distinct words.
RuleResult check_words(const Value& value, string_view field, const Words& allowed,
                       string_view path) {
  // This fault is made only for its path, so that the field is joined to it in the same way as in
  // other messages.
  return FrozenRecords::_validate_unique_enum_array(value[field], allowed,
                                                    fault_at(path, field, {}).path);
}

// No field may be unknown, none may be missing.
RuleResult check_names(const Value& value, const Type& type, string_view path) {
  // One list serves twice: whole, as the names that are allowed, and cut short, as those that must
  // be there. With 3 common, 4 required and 2 optional names it has 9 entries at first and 7 after
  // the resize.
  std::vector<string_view> known(MODIFIER_COMMON_FIELDS.begin(), MODIFIER_COMMON_FIELDS.end());
  known.insert(known.end(), type.required.begin(), type.required.end());
  const size_t required = known.size();
  known.insert(known.end(), type.optional.begin(), type.optional.end());
  RuleResult fault = FrozenRecords::_validate_exact_keys(value, known, path);
  if (!fault.ok) return fault;
  // Drops the optional names, which works only because they were put in last.
  known.resize(required);
  return FrozenRecords::require_fields(value, known, path,
                                       "Required combat modifier field is missing.");
}

// Every field must hold the kind of value that its name promises, within its bounds.
RuleResult check_values(const Value& value, const Type& type, string_view path) {
  for (const string_view field : {"instance_id", "source_id"}) {
    if (is_stable_id(value[field])) continue;
    return fault_at(path, field, "Modifier IDs must be canonical stable IDs.");
  }
  for (const string_view field : kTruthFields) {
    if (!value.has(field) || value[field].is_bool()) continue;
    return fault_at(path, field, "Modifier field must be Boolean.");
  }
  for (const string_view field : ModifierSchema::NUMERIC_FIELDS) {
    if (!value.has(field) || FrozenRecords::is_whole(value[field], 0)) continue;
    return fault_at(path, field, "Modifier numeric field must be a non-negative integer.");
  }
  // Runs the other way from the numeric fields above: -2 and 0 pass, 1 is refused.
  if (value.has("cooldown_delta") &&
      !FrozenRecords::is_whole(value["cooldown_delta"], Json::kSafeIntegerMin, 0)) {
    return fault_at(path, "cooldown_delta", "Cooldown delta must be a non-positive integer.");
  }
  // The limit itself is still allowed: 10000 passes, 10001 doesn't.
  for (const string_view field : ModifierSchema::THRESHOLD_FIELDS) {
    if (value.integer(field) <= RuleInterpreter::BASIS_POINTS) continue;
    return fault_at(path, field, "Threshold basis points cannot exceed 10000.");
  }
  // These two types must state a minimum of at least 1, so that none of them allows a cooldown to
  // be cut to nothing.
  const bool changes_cooldown =
      type.name == "defense_skill_modifier" || type.name == "cooldown_first_active";
  if (changes_cooldown && value.integer("minimum_cooldown") < 1) {
    return fault_at(path, "minimum_cooldown", "This modifier's frozen cooldown minimum is 1.");
  }
  // The test of numeric fields lets 0 through; the type lists the fields for which that isn't
  // enough.
  for (const string_view field : type.positive) {
    if (value.integer(field) >= 1) continue;
    return fault_at(path, field, "This modifier field must be at least 1.");
  }
  return {};
}

// Fields with a choice of words must hold one of them; with a field named, only that one.
RuleResult check_choices(const Value& value, const Type& type, string_view path,
                         string_view only_field = {}) {
  // Goes by the choices of the type and not by the fields of the value, so a missing field fails
  // just like a wrong word.
  for (const auto& [field, words] : type.choices) {
    if (!only_field.empty() && field != only_field) continue;
    if (is_among(words, value[field])) continue;
    string_view message = "Unknown word in a combat modifier.";
    for (const ChoiceFault& known : kChoiceFaults) {
      if (known.type == type.name && known.field == field) message = known.message;
    }
    return fault_at(path, field, message);
  }
  return {};
}

// The filters say whom a conditional bonus is for.
RuleResult check_filters(const Value& value, string_view path) {
  // All three are tested before any content is looked at, so the checks below can treat them as
  // lists.
  for (const string_view field : {"target_rows", "target_statuses_any", "target_tags_any"}) {
    if (!value.has(field) || value[field].is_array()) continue;
    return fault_at(path, field, "Conditional filters must be arrays.");
  }
  const std::pair<string_view, WordList> filters[] = {
      {"target_rows", {"front", "middle", "back"}},
      {"target_statuses_any", {"bleed", "weak", "stun"}}};
  for (const auto& [field, words] : filters) {
    if (!value.has(field)) continue;
    if (RuleResult fault = check_words(value, field, words, path); !fault.ok) return fault;
  }
  // Tags have no fixed set of words and need only be distinct and non-empty. Whoever wants no tag
  // filter leaves the field out instead of giving an empty list.
  if (const Value* tags = value.find("target_tags_any")) {
    if (tags->empty()) {
      return fault_at(path, "target_tags_any", "Present target tag filters cannot be empty.");
    }
    if (!FrozenRecords::are_distinct_texts(*tags)) {
      return fault_at(path, "target_tags_any", "Target tags must be unique non-empty strings.");
    }
  }
  // True when just one of the pair is there. An inclusive of false still counts as declared, since
  // presence is compared and not the value.
  if (value.has("target_hp_max_bp") != value.has("inclusive")) {
    return fault_at(path, {}, "target_hp_max_bp and inclusive must be declared together.");
  }
  if (value.has("per_enemy_bonus_bp") != value.has("max_bonus_bp")) {
    return fault_at(path, {}, "per_enemy_bonus_bp and max_bonus_bp must be declared together.");
  }
  return {};
}

// A bonus that only counts against some enemies or with some skills.
RuleResult check_conditional_bonus(const Value& value, const Type& type, string_view path) {
  // The scope of the damage is checked first because both snapshot rules below depend on it; an
  // unknown word would match neither and slip past them.
  if (RuleResult fault = check_choices(value, type, path, "damage_scope"); !fault.ok) return fault;
  const bool snapshots = value.flag("snapshot_for_bleed");
  // The two scopes ask for opposite flags: "all" needs the snapshot, "direct" forbids it.
  if (value.text("damage_scope") == "all" && !snapshots) {
    return fault_at(path, "snapshot_for_bleed",
                    "All-damage modifiers must snapshot their bonus into bleed layers.");
  }
  if (value.text("damage_scope") == "direct" && snapshots) {
    return fault_at(path, "snapshot_for_bleed",
                    "Direct-only modifiers cannot snapshot a bleed bonus.");
  }
  if (RuleResult fault = check_choices(value, type, path, "skill_scope"); !fault.ok) return fault;
  return check_filters(value, path);
}

// What one type alone demands.
RuleResult check_own_rules(const Value& value, const Type& type, string_view path) {
  // Leaves early, because this type calls check_choices itself, one field at a time between its
  // other rules.
  if (type.name == "conditional_damage_bonus") return check_conditional_bonus(value, type, path);
  // The two sides are equal when both amounts are positive or neither is. An amount of 5 with a
  // max_hp_bp of 0 passes; 5 with 300 is refused, and so is 0 with 0.
  if (type.name == "on_bleeding_enemy_death_heal" &&
      (value.integer("amount") > 0) == (value.integer("max_hp_bp") > 0)) {
    return fault_at(path, {}, "Exactly one of amount or max_hp_bp must be positive.");
  }
  // clear_statuses is Boolean here but a list of words for the next type, so it can't stand in
  // kTruthFields.
  if (type.name == "death_prevention" && !value["clear_statuses"].is_bool()) {
    return fault_at(path, "clear_statuses", "Death prevention clear_statuses must be Boolean.");
  }
  if (type.name == "hp_threshold_cleanse_shield") {
    // An empty list is allowed and never gets to check_words; any other may hold only these two
    // words.
    if (value["clear_statuses"] != Value::array()) {
      RuleResult fault = check_words(value, "clear_statuses", {"weak", "stun"}, path);
      if (!fault.ok) return fault;
    }
    if (!is_stable_id(value["shield_source_id"])) {
      return fault_at(path, "shield_source_id", "Shield source must be a stable ID.");
    }
  }
  return check_choices(value, type, path);
}

}  // namespace

// Some types have a schema of their own; all others share the checks above.
RuleResult ModifierChecks::_validate_modifier(const Value& value, string_view path) {
  if (!value.is_object()) return fault_at(path, {}, "Combat modifier must be an object.");
  // Asked before ModifierSchema, so a type that both know follows BuildEffectSchema alone.
  if (BuildEffectSchema::supports(value.text("type"))) {
    return BuildEffectSchema::validate(value, path);
  }
  const Type* type = ModifierSchema::find(value.text("type"));
  if (!type) return fault_at(path, "type", "Unknown combat modifier type.");
  // Comes before the general checks, so these two fields get a message of their own. The words are
  // taken by place and not by name: effect_scope has to be the first of the type's choices.
  if (type->name == "skill_effect_bonus" &&
      !(is_stable_id(value["skill_id"]) &&
        is_among(type->choices.front().values, value["effect_scope"]))) {
    return fault_at(path, {},
                    "Skill specialty requires a stable skill ID and a supported effect scope.");
  }
  for (const auto check : {&check_names, &check_values, &check_own_rules}) {
    if (RuleResult fault = check(value, *type, path); !fault.ok) return fault;
  }
  return {};
}
