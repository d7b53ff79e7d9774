/*
 * Checks a passive modifier against the schema of its type before it is used. accept_modifier goes
 * from origin and required fields through unknown fields and numbers to the rules of single types,
 * then to Booleans and fixed word choices, and returns the first failure with its path. Later
 * steps read fields whose presence the earlier ones have established, so the order matters. The
 * rules version matters only for the cleanse shield and for is_legal_specialty.
 */
#include "sim/battle/modifier_acceptance.h"

#include <algorithm>
#include <iterator>
#include <string_view>
#include <vector>

#include "sim/battle/unit_acceptance.h"
#include "sim/rng/rng_service.h"

using std::string_view;

namespace battles {
namespace {

// Tested on modifiers of all types, but only where the field is present.
constexpr string_view kTruths[] = {
    "inclusive",          "requires_target_full_hp",          "per_target",
    "normal_action_only", "trigger_after_next_normal_action", "wait_for_slot"};

constexpr char kNotBoolean[] = "modifier field must be Boolean";

bool is_stable_id(const Value& value) {
  return value.is_text() && RngService::is_valid_context_id(value.as_text());
}

// A value that is not text is refused before its text is read, so numbers and nulls simply do not
// match.
template <class Words>
bool is_one_of(const Value& value, const Words& words) {
  return value.is_text() &&
         std::find(std::begin(words), std::end(words), value.as_text()) != std::end(words);
}

// Looks for each item among those before it: in a, b, a the third is found at the first place,
// which is not its own. The cost grows with the square of the length, which suits these short
// lists.
bool has_repeats(const Value& list) {
  for (const Value* item = list.begin(); item != list.end(); ++item) {
    if (std::find(list.begin(), item, *item) != item) return true;
  }
  return false;
}

Failure accept_truths(const Value& modifier, const RulePath& path, const auto& fields) {
  for (const string_view field : fields) {
    if (modifier.has(field) && !modifier[field].is_bool())
      return refuse({path, field}, kNotBoolean);
  }
  return {};
}

// A modifier of a build names itself and its source, and holds nothing unknown.
Failure accept_origin(const std::string& id, const Value& modifier, const RulePath& path) {
  // The id is held twice, as the dictionary key and inside the modifier, and the two must agree
  // exactly.
  if (modifier["instance_id"] != Value(id)) {
    return refuse({path, "instance_id"}, "modifier instance_id must match its dictionary key");
  }
  if (!is_stable_id(id)) {
    return refuse({path, "instance_id"}, "modifier instance_id must be a canonical stable id");
  }
  if (!is_stable_id(modifier["source_id"])) {
    return refuse({path, "source_id"}, "modifier source_id must be a non-empty stable string");
  }
  return {};
}

// Refuses each field that neither the type nor the common origin fields account for, so a misspelt
// option cannot go unnoticed. A trigger is known only for types that define one, and must then
// equal the type's own.
Failure accept_known_fields(const Value& modifier, const RulePath& path,
                            const ModifierSchema::Type& type) {
  const auto is_known = [&type](string_view field) {
    return field == "instance_id" || field == "source_id" || field == "type" ||
           (field == "trigger" && !type.trigger.empty()) ||
           std::ranges::find(type.required, field) != type.required.end() ||
           std::ranges::find(type.optional, field) != type.optional.end();
  };
  for (const auto& [field, value] : modifier.members()) {
    if (!is_known(field)) {
      return refuse({path, field}, "unknown modifier field");
    }
  }
  if (!type.trigger.empty() && modifier["trigger"].to_text() != type.trigger) {
    return refuse({path, "trigger"}, "modifier trigger must match its canonical derived value");
  }
  return {};
}

Failure accept_numbers(const Value& modifier, const RulePath& path,
                       const ModifierSchema::Type& type, bool from_build) {
  // A modifier from a build is tested on the numeric fields of its type; one without an origin is
  // tested on the list shared by all types.
  for (const string_view field : from_build ? type.numeric : ModifierSchema::NUMERIC_FIELDS) {
    const Value* number = modifier.find(field);
    if (number && !is_count(*number)) {
      return refuse({path, field}, "modifier field must be a non-negative safe integer");
    }
  }
  // A change of cooldown may only shorten it: 0 and -2 pass, 1 is refused.
  if (modifier.has("cooldown_delta")) {
    const Value delta = modifier["cooldown_delta"];
    if (!delta.is_int() || delta.as_int() > 0 || !is_safe(delta.as_int())) {
      return refuse({path, "cooldown_delta"}, "cooldown_delta must be a non-positive integer");
    }
  }
  // These two types must state a floor of at least 1, so their reduction cannot be declared to go
  // down to no cooldown.
  if ((type.name == "cooldown_first_active" || type.name == "defense_skill_modifier") &&
      modifier.integer("minimum_cooldown") < 1) {
    return refuse({path, "minimum_cooldown"},
                  "active and defense cooldown modifiers require a minimum cooldown of at least 1");
  }
  // Thresholds are shares of a whole in basis points: 10000 passes, 10001 does not.
  for (const string_view field : ModifierSchema::THRESHOLD_FIELDS) {
    if (modifier.integer(field) > kWhole) {
      return refuse({path, field}, "basis point threshold cannot exceed 10000");
    }
  }
  // Zero has passed the general test above, but for the fields that the type lists here it is
  // refused too.
  for (const string_view field : type.positive) {
    if (modifier.integer(field) < 1) {
      return refuse({path, field}, "modifier field must be at least 1");
    }
  }
  return {};
}

// A filter that names what its targets must be or have.
Failure accept_filter(const Value& modifier, const RulePath& path, string_view field,
                      const std::vector<string_view>& words) {
  const RulePath place(path, field);
  const Value filter = modifier[field];
  // Leaving the filter out means no condition and is fine. A filter that is present must name
  // something, all of it known and nothing twice.
  if (!modifier.has(field)) return {};
  if (filter.empty()) return refuse(place, "present conditional enum arrays cannot be empty");
  const bool known = std::all_of(filter.begin(), filter.end(),
                                 [&](const Value& word) { return is_one_of(word, words); });
  if (!known || has_repeats(filter)) {
    return refuse(place, "conditional enum values must be unique frozen strings");
  }
  return {};
}

// Tags are free text, so unlike the other filters they are not compared with a fixed list; they
// need only be filled and unique.
Failure accept_tag_filter(const Value& modifier, const RulePath& path) {
  const RulePath place(path, "target_tags_any");
  const Value tags = modifier["target_tags_any"];
  if (!modifier.has("target_tags_any")) return {};
  if (tags.empty()) return refuse(place, "present target tag filters cannot be empty");
  if (!std::all_of(tags.begin(), tags.end(), is_filled_text) || has_repeats(tags)) {
    return refuse(place, "target tags must be unique non-empty strings");
  }
  return {};
}

// Checks the scope words first, then the link between scope and bleed, then the filters, and last
// the fields that make sense only in pairs.
Failure accept_conditional_damage(const Value& modifier, const RulePath& path,
                                  const ModifierSchema::Type& type) {
  for (const ModifierSchema::Choice& choice : type.choices) {
    if (!is_one_of(modifier[choice.field], choice.values)) {
      return refuse(path, "unknown conditional damage scope");
    }
  }
  // The two must go together: scope "all" needs snapshot_for_bleed set, and any other scope needs
  // it unset.
  const bool all = modifier.text("damage_scope") == "all";
  if (all != modifier.flag("snapshot_for_bleed")) {
    return refuse({path, "snapshot_for_bleed"},
                  all ? "all-scope damage bonuses must explicitly snapshot for bleed"
                      : "direct-scope damage bonuses cannot snapshot for bleed");
  }
  // Done before the filters are walked, because the functions below go through them as lists.
  for (const char* field : {"target_rows", "target_statuses_any", "target_tags_any"}) {
    if (modifier.has(field) && !modifier[field].is_array()) {
      return refuse({path, field}, "conditional filter must be an array");
    }
  }
  Failure failure = accept_filter(modifier, path, "target_rows", {"front", "middle", "back"});
  if (!failure) {
    failure = accept_filter(modifier, path, "target_statuses_any", {"bleed", "weak", "stun"});
  }
  if (!failure) failure = accept_tag_filter(modifier, path);
  constexpr string_view kConditionTruths[] = {
      "inclusive", "exclude_boss", "requires_target_full_hp", "requires_defense_intent_or_stance",
      "snapshot_for_bleed"};
  if (!failure) failure = accept_truths(modifier, path, kConditionTruths);
  if (failure) return failure;
  // Either both fields are there or neither. A health limit without inclusive would leave open
  // what happens at exactly the limit.
  if (modifier.has("target_hp_max_bp") != modifier.has("inclusive")) {
    return refuse(path, "target_hp_max_bp and inclusive must be declared together");
  }
  // Likewise, a bonus that grows with each enemy must come with its cap, and a cap with its bonus.
  if (modifier.has("per_enemy_bonus_bp") != modifier.has("max_bonus_bp")) {
    return refuse(path, "per_enemy_bonus_bp and max_bonus_bp must be declared together");
  }
  return {};
}

Failure accept_cleanse_shield(const Value& modifier, const RulePath& path, int64_t rules_version) {
  const RulePath place(path, "clear_statuses");
  const Value cleared = modifier["clear_statuses"];
  if (!cleared.is_array()) return refuse(place, "threshold clear_statuses must be an array");
  // From rules version 2 on, the list may be empty if there is a shield to give: with
  // shield_amount 50 it passes under version 2 and is refused under version 1. With no shield and
  // nothing to clear, the modifier would do nothing.
  if (cleared.empty() && (rules_version < 2 || modifier.integer("shield_amount") <= 0)) {
    return refuse(place, "threshold clear_statuses cannot be empty");
  }
  constexpr string_view kCleared[] = {"weak", "stun"};
  for (const Value* status = cleared.begin(); status != cleared.end(); ++status) {
    if (!is_one_of(*status, kCleared)) {
      return refuse(place, "threshold clear_statuses may contain only weak and stun");
    }
    // Searches from the start up to this entry; a hit at an earlier place means that the status is
    // listed twice.
    if (std::find(cleared.begin(), status, *status) != status) {
      return refuse(place, "threshold clear_statuses must be unique");
    }
  }
  if (!is_stable_id(modifier["shield_source_id"])) {
    return refuse({path, "shield_source_id"}, "shield source must be a stable id");
  }
  return {};
}

Failure accept_type_rules(const Value& modifier, const RulePath& path,
                          const ModifierSchema::Type& type, int64_t rules_version) {
  if (type.name == "conditional_damage_bonus") {
    return accept_conditional_damage(modifier, path, type);
  }
  // The two comparisons are equal when both amounts are positive or neither is. An amount of 5
  // with a max_hp_bp of 0 gives true and false, and passes.
  if (type.name == "on_bleeding_enemy_death_heal" &&
      (modifier.integer("amount") > 0) == (modifier.integer("max_hp_bp") > 0)) {
    return refuse(path, "exactly one of amount or max_hp_bp must be positive");
  }
  // For this type clear_statuses is a Boolean, while hp_threshold_cleanse_shield uses the same
  // name for a list of statuses.
  if (type.name == "death_prevention" && !modifier["clear_statuses"].is_bool()) {
    return refuse({path, "clear_statuses"}, "death prevention clear_statuses must be Boolean");
  }
  if (type.name == "hp_threshold_cleanse_shield") {
    return accept_cleanse_shield(modifier, path, rules_version);
  }
  return {};
}

// What is said of a word that a type does not know.
struct ChoiceError {
  string_view type;
  const char* field;  // null where the modifier itself is refused
  const char* error;
};
// A type must have an entry here for accept_choices to test its words. Each entry has a single
// message, which serves for all the choices of its type.
constexpr ChoiceError kChoiceErrors[] = {
    {"first_target_direct_flat_bonus", "damage_type", "unknown damage type"},
    {"first_target_direct_add_bleed", nullptr, "unknown first bleed modifier enum"},
    {"first_successful_bleed_extra_layers", "duration_policy", "unknown duration policy"},
    {"cooldown_every_normal_actions", "tie_break", "unknown cooldown tie break"},
    {"summon_limit_bonus", "skill_scope", "unknown summon scope"},
    {"on_prince_summon_death_cooldown", "skill_scope", "unknown summon cooldown scope"},
};

// Finds the message by the type's name first; a type without one passes at once. Conditional
// damage has no entry because accept_conditional_damage has already tested its choices.
Failure accept_choices(const Value& modifier, const RulePath& path,
                       const ModifierSchema::Type& type) {
  const auto error = std::ranges::find(kChoiceErrors, type.name, &ChoiceError::type);
  if (error == std::end(kChoiceErrors)) return {};
  for (const ModifierSchema::Choice& choice : type.choices) {
    if (is_one_of(modifier[choice.field], choice.values)) continue;
    // A null field puts the error on the modifier as a whole, since the type has no single field
    // to blame.
    return error->field ? refuse({path, error->field}, error->error) : refuse(path, error->error);
  }
  return {};
}

}  // namespace

// Reads the first choice of the type without looking whether there is one, so callers must pass a
// type whose first choice lists the effect scopes.
bool is_legal_specialty(const Value& modifier, const ModifierSchema::Type& type,
                        int64_t rules_version) {
  return rules_version >= 2 && is_stable_id(modifier["skill_id"]) &&
         is_one_of(modifier["effect_scope"], type.choices[0].values);
}

Failure accept_modifier(const std::string& id, const Value& modifier, const RulePath& path,
                        const ModifierSchema::Type& type, int64_t rules_version) {
  // Units also have this one by their kind, without an origin.
  const bool from_build = type.name != "first_direct_flat_reduction" || modifier.has("instance_id");
  // Stays empty for a modifier without an origin, which skips the tests of origin and of unknown
  // fields but goes through all the others.
  Failure failure;
  if (from_build) failure = accept_origin(id, modifier, path);
  if (failure) return failure;
  // Comes before the tests of values, so that an absent field is reported as missing and not as a
  // bad number or word.
  for (const string_view field : type.required) {
    if (!modifier.has(field)) return refuse({path, field}, "required modifier field is missing");
  }
  if (from_build) failure = accept_known_fields(modifier, path, type);
  if (!failure) failure = accept_numbers(modifier, path, type, from_build);
  if (!failure) failure = accept_type_rules(modifier, path, type, rules_version);
  if (!failure) failure = accept_truths(modifier, path, kTruths);
  return failure ? failure : accept_choices(modifier, path, type);
}

}  // namespace battles
