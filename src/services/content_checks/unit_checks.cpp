/*
 * Checks one unit definition: first the types of its fields, then enums and ranges, and last the
 * nested passives and summon scaling, which have methods of their own. Each step reports what it
 * finds and lets the next one run, so a unit can collect several faults. The nested checks
 * therefore have to cope with values of the wrong type.
 */
#include "services/content_checks/unit_checks.h"

#include "services/content_checks/executable_checks.h"

namespace {

constexpr WordList kStats = {"attack",       "defense",   "agility",   "might",
                             "constitution", "willpower", "crit_rate", "status_resistance"};
constexpr WordList kScalingFields = {"max_hp", "attack", "defense", "action_speed"};

}  // namespace

void UnitChecks::check_unit(const ContentPlace& unit) {
  unit.require_if_given({"normal_attack_enabled"}, Is::truth, "invalid_type",
                        "Normal attack policy must be Boolean.");
  _validate_typed_fields(unit, {"faction", "normal_attack_rule", "normal_attack_damage_type"},
                         Value::Kind::kText);
  _validate_typed_fields(unit, {"tags", "skill_priority", "passives", "phase_rules"},
                         Value::Kind::kArray);
  _validate_typed_fields(unit, {"max_hp"}, Value::Kind::kInt);
  _validate_typed_fields(unit, kStats, Value::Kind::kInt);
  _validate_typed_fields(unit, {"normal_attack_can_crit", "boss_tag"}, Value::Kind::kBool);
  _validate_typed_fields(unit, {"default_slot"}, Value::Kind::kObject);
  _validate_position(unit["default_slot"]);
  _validate_enum_field(unit, "normal_attack_rule", enum_values("target_rule"));
  _validate_enum_field(unit, "normal_attack_damage_type", DAMAGE_TYPES);
  // Health has a stricter bound than the other stats: 0 is a fault for "max_hp" but fine for
  // "attack", which is why "max_hp" isn't part of kStats.
  unit.require({"max_hp"}, Is::not_below_one, "invalid_value",
               "Unit maximum health must be positive.");
  unit.require(kStats, Is::not_below_zero, "invalid_value",
               "Unit base stats must be non-negative.");
  _validate_unit_passives(unit["passives"]);
  _validate_summon_scaling(unit["summon_scaling"]);
  ExecutableChecks::_validate_no_executable_fields(unit);
}

void UnitChecks::_validate_unit_passives(const ContentPlace& passives) {
  // The type of this field is checked in check_unit, so anything but an array is passed over here
  // without a second fault.
  if (!passives->is_array()) return;
  for (const ContentPlace& passive : passives) {
    if (!passive.must_be_object("invalid_structure", "Unit passive must be an object.")) continue;
    _validate_exact_dictionary_keys(passive, UNIT_PASSIVE_ALLOWED_KEYS);
    passive.require({"type"}, UNIT_PASSIVE_TYPES, "illegal_enum", "Unknown unit passive type.");
    // Numbers are recognised by name, not by passive type: any member ending in "_bp" has to be a
    // non-negative integer, as do the three named ones.
    for (const auto& [name, value] : passive->members()) {
      if (name.ends_with("_bp") || name == "amount" || name == "charges" ||
          name == "defense_bonus") {
        _validate_non_negative_int(passive, name);
      }
    }
  }
}

void UnitChecks::_validate_summon_scaling(const ContentPlace& scaling) {
  if (scaling->is_null()) return;
  if (!scaling.must_be_object("invalid_structure", "Summon scaling must be an object.")) return;
  // Null and an empty object both mean that there is no scaling. As soon as one member is given,
  // all four formulas are required.
  if (scaling->empty()) return;
  _validate_exact_dictionary_keys(scaling, kScalingFields);
  require_presence(scaling, kScalingFields, "Summon scaling formula '%s' is required.");
  for (const std::string_view stat : kScalingFields) {
    // A formula that is absent has been dealt with by the presence check, so only given ones are
    // examined.
    if (scaling->has(stat)) check_formula(scaling[stat]);
  }
}
