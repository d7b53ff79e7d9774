/*
 * Checks a single skill: the kinds and ranges of its own fields, then its lists of status effects
 * and battle effects. Status effects all have the same fixed fields, whereas the fields of a
 * battle effect depend on its type, which the vocabulary maps to a list of names. The table
 * kEffectFields then supplies the check for each of those names, so the types need no code of
 * their own. Tags are judged only for certain skills, the search for executable fields runs for
 * all.
 */
#include "services/content_checks/skill_checks.h"

#include "services/content_checks/executable_checks.h"
#include "services/content_checks/tag_checks.h"
#include "sim/rng/rng_service.h"

namespace {

// Serves as both the allowed and the required fields, so a status effect must have exactly these
// six.
constexpr WordList kStatusFields = {"status",           "base_chance_bp", "stacks",
                                    "duration_actions", "snapshot_stat",  "refresh"};

// The battle effects name what they cleanse by the words of battles, not of status effects.
constexpr WordList kCleansedStatuses = {"weak", "stun"};

void check_target(const ContentPlace& effect, std::string_view field) {
  SkillChecks::_validate_battle_target_rule(effect, field);
}

void check_truth(const ContentPlace& effect, std::string_view field) {
  effect.require({field}, Is::truth, "invalid_structure", "Field must be Boolean.");
}

// Adapts the formula check, which takes the place of the formula itself, to the table's form of
// effect and field name.
void check_formula(const ContentPlace& effect, std::string_view field) {
  FieldChecks::check_formula(effect[field]);
}

// Null means that there is no formula to judge; any other value must pass as one.
void check_formula_if_any(const ContentPlace& effect, std::string_view field) {
  if (!(*effect)[field].is_null()) check_formula(effect, field);
}

void check_counter_type(const ContentPlace& effect, std::string_view field) {
  effect.require({field}, ContentVocabulary::DAMAGE_TYPES, "illegal_enum",
                 "Unknown counter damage type.");
}

// The id must meet the rule by which RngService accepts context ids, not merely be some text.
void check_shield_source(const ContentPlace& effect, std::string_view field) {
  if (RngService::is_valid_context_id(effect->text(field))) return;
  effect[field].fault("invalid_structure", "Shield source must be a stable content ID.");
}

void check_cleansed_status(const ContentPlace& effect, std::string_view field) {
  effect.require({field}, kCleansedStatuses, "illegal_enum",
                 "Only weak/stun cleansing is supported.");
}

// Asks only for text that is not empty; whether such a unit exists is not looked up here.
void check_summoned_unit(const ContentPlace& effect, std::string_view field) {
  effect.require({field}, Is::filled_text, "invalid_structure", "Summon unit ID must be explicit.");
}

// What a field of a battle effect must hold. Every name means the same in all types of effects.
struct EffectField {
  std::string_view name;
  // Takes the effect and the field's name rather than the value, so that a fault can be placed on
  // the field.
  void (*check)(const ContentPlace& effect, std::string_view field);
};
// A field that a type lists but this table lacks is checked for its presence alone, so a new field
// with rules of its own needs an entry here. The entry then applies to every type that lists the
// name, which is why a name cannot mean different things in two types.
constexpr EffectField kEffectFields[] = {
    {"reduction_bp", FieldChecks::_validate_bp},
    {"charges", FieldChecks::_validate_non_negative_int},
    {"count", FieldChecks::_validate_non_negative_int},
    {"amount", FieldChecks::_validate_non_negative_int},
    {"amount_bp", FieldChecks::_validate_non_negative_int},
    {"damage_bonus_bp", FieldChecks::_validate_non_negative_int},
    {"duration_actions", FieldChecks::_validate_non_negative_int},
    {"physical_only", check_truth},
    {"expires_on_next_action", check_truth},
    {"counter_can_crit", check_truth},
    {"once_per_battle", check_truth},
    {"ignore_defense", check_truth},
    {"shield_absorbs", check_truth},
    {"formula", check_formula},
    {"counter_damage_formula", check_formula_if_any},
    {"counter_damage_type", check_counter_type},
    {"target_rule", check_target},
    {"source_id", check_shield_source},
    {"status", check_cleansed_status},
    {"unit_id", check_summoned_unit},
};

}  // namespace

// No fault ends this method, so a skill gets all its faults in one pass.
void SkillChecks::check_skill(const ContentPlace& skill) {
  _validate_enum_field(skill, "type", SKILL_TYPES);
  _validate_typed_fields(skill, {"trigger_rule"}, Value::Kind::kObject);
  _validate_typed_fields(skill,
                         {"cooldown_actions", "priority_default", "defense_ignore", "summon_limit",
                          "reaction_priority", "phase_minimum"},
                         Value::Kind::kInt);
  _validate_typed_fields(skill, {"target_rule", "summon_unit_id", "damage_type"},
                         Value::Kind::kText);
  _validate_typed_fields(skill, {"can_crit", "reaction"}, Value::Kind::kBool);
  _validate_typed_fields(skill, {"status_effects", "battle_effects", "effects"},
                         Value::Kind::kArray);
  _validate_enum_field(skill, "target_rule", enum_values("target_rule"));
  _validate_enum_field(skill, "damage_type", DAMAGE_TYPES);
  // Only the outer kind is judged here; the formula itself is judged by RulePayloadChecks, which
  // finds it by its name.
  skill.require({"damage_formula"}, Is::object_or_null, "invalid_structure",
                "Damage formula must be an object or null.");
  // Applies only when a cooldown is stated, so a skill may leave it out, but a stated 0 is a
  // fault.
  skill.require_if_given({"cooldown_actions"}, Is::positive, "invalid_value",
                         "Normal skill cooldown must be at least 1.");
  skill.require({"reaction_priority"}, Is::not_below_zero, "invalid_value",
                "Reaction priority must be non-negative.");
  // The trigger is demanded only of skills that are flagged as reactions; on others it is not
  // looked at here.
  if (skill->flag("reaction")) {
    skill.require({"reaction_trigger"}, REACTION_TRIGGERS, "illegal_enum",
                  "Reaction skills must declare a frozen reaction trigger.");
  }
  skill.require({"phase_minimum"}, Is::not_below_one, "invalid_value",
                "Minimum battle phase must be at least 1.");
  // Both lists are optional to these two calls, which return at once if the value is no array; a
  // wrong kind is left to the typed check above.
  _validate_status_effects(skill["status_effects"]);
  _validate_battle_effects(skill["battle_effects"]);
  // Tags are required of learnable skills and of this one skill, which is named by its id and so
  // is covered whatever its source_kind.
  if (skill->text("source_kind") == "learnable_skill" ||
      skill->text("id") == "skill_ch1_measured_strike") {
    TagChecks::_validate_content_tags(skill);
  }
  ExecutableChecks::_validate_no_executable_fields(skill);
}

void SkillChecks::_validate_status_effects(const ContentPlace& effects) {
  if (!effects->is_array()) return;
  for (const ContentPlace& effect : effects) {
    if (!effect.must_be_object("invalid_structure", "Status effect must be an object.")) continue;
    // The two calls complement each other: the first faults fields outside the list, the second
    // faults those that are missing.
    _validate_exact_dictionary_keys(effect, kStatusFields);
    require_presence(effect, kStatusFields, "Status effect field '%s' is required.");
    effect.require({"status"}, STATUS_TYPES, "illegal_enum", "Unknown battle status.");
    effect.require({"snapshot_stat"}, STATUS_SNAPSHOT_STATS, "illegal_enum",
                   "Unknown status snapshot stat.");
    effect.require({"refresh"}, STATUS_REFRESH_MODES, "illegal_enum",
                   "Unknown status refresh mode.");
    effect.require({"base_chance_bp", "stacks", "duration_actions"}, Is::not_negative,
                   "invalid_value", "Status numeric fields must be non-negative integers.");
    // The upper limit needs its own test, as the one above only rules out negative numbers. A
    // chance of 10000, which is certainty, passes; 10001 does not.
    if (effect->integer("base_chance_bp") > RuleInterpreter::BASIS_POINTS) {
      effect["base_chance_bp"].fault("invalid_value", "Base status chance cannot exceed 10000 bp.");
    }
  }
}

void SkillChecks::_validate_battle_effects(const ContentPlace& effects) {
  if (!effects->is_array()) return;
  for (const ContentPlace& effect : effects) {
    if (!effect.must_be_object("invalid_structure", "Battle effect must be an object.")) continue;
    const std::string type = (*effect)["type"].to_text();
    // The list belongs to the type, and a null pointer means that the type is unknown. Nothing can
    // then be said about the other fields, so the effect is left after one fault.
    const WordList* const known = battle_effect_keys(type);
    if (!known) {
      effect["type"].fault("unknown_effect", "Unknown battle effect '%s'.", {type});
      continue;
    }
    _validate_exact_dictionary_keys(effect, *known);
    require_presence(effect, *known, "Battle effect field '%s' is required.");
    // Goes through the table rather than the effect's own fields, so a field foreign to this type
    // is faulted above but its value is not judged.
    for (const EffectField& field : kEffectFields) {
      if (known->contains(field.name)) field.check(effect, field.name);
    }
  }
}

// Uses the same words as the target_rule of the skill itself, so a rule allowed in one place is
// allowed in the other.
void SkillChecks::_validate_battle_target_rule(const ContentPlace& effect, std::string_view field) {
  effect.require({field}, enum_values("target_rule"), "illegal_enum",
                 "Unknown battle target rule.");
}
