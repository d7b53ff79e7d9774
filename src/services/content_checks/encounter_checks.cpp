/*
 * Checks battle definitions: who stands in the formation at the start, how phases change the
 * fight, and which groups may join it. The starting members and those of each reinforcement go
 * through the same member check, so both obey the same formation rules. Faults are recorded at the
 * place concerned and the examination goes on, passing over only what has the wrong kind to be
 * read further.
 */
#include "services/content_checks/encounter_checks.h"

#include <set>

#include "services/content_checks/executable_checks.h"

namespace {

// Nine members pass, a tenth is refused.
constexpr size_t kFormationCells = 9;
constexpr WordList kMemberFields = {"stable_instance_id", "unit_id", "position",
                                    "initial_action_bar_bp", "stat_scale_bp"};
constexpr WordList kScaledStats = {"max_hp", "attack", "defense", "agility"};
// Serves both as the allowed and as the required names, so a field added here becomes mandatory in
// each phase rule.
constexpr WordList kPhaseFields = {"phase",
                                   "source_instance_id",
                                   "trigger_hp_lte_bp",
                                   "require_source_alive",
                                   "preserve_locked_intent",
                                   "damage_bonus_bp",
                                   "speed_bonus_bp",
                                   "reinforcement_variants"};

void check_member(const ContentPlace& member) {
  FieldChecks::_validate_exact_dictionary_keys(member, kMemberFields);
  FieldChecks::require_presence(member, {"stable_instance_id", "unit_id", "position"},
                                "Encounter member field '%s' is required.");
  FieldChecks::_validate_typed_fields(member, {"stable_instance_id", "unit_id"},
                                      Value::Kind::kText);
  for (const std::string_view field : {"stable_instance_id", "unit_id"}) {
    // The kind was checked above; this is about the spelling, and each of the two ids gets its own
    // fault.
    if (FieldChecks::is_snake_case(member->text(field))) continue;
    member[field].fault("illegal_id", "Encounter member IDs must be non-empty ASCII snake_case.");
  }
  FieldChecks::_validate_position(member["position"]);
  FieldChecks::_validate_non_negative_int(member, "initial_action_bar_bp");

  const ContentPlace scale = member["stat_scale_bp"];
  member.require_if_given({"stat_scale_bp"}, Is::object, "invalid_structure",
                          "Stat scaling must be an object.");
  // Ends here for a scale that is missing, which is allowed, and for one of another kind, which
  // has its fault already.
  if (!scale->is_object()) return;
  FieldChecks::_validate_exact_dictionary_keys(scale, kScaledStats);
  for (const auto& [stat, share] : scale->members()) {
    FieldChecks::_validate_non_negative_int(scale, stat);
  }
}

// One of the groups that may join the battle, chosen by a flag.
void check_reinforcement(const ContentPlace& variant) {
  if (!variant.must_be_object("invalid_structure", "Reinforcement variant must be an object."))
    return;
  FieldChecks::_validate_exact_dictionary_keys(variant,
                                               {"required_flag", "required_value", "members"});
  // The test is on the kind, so a missing flag or value is reported like a wrong one, while false
  // is a sound required_value.
  if (!(*variant)["required_flag"].is_text() || !(*variant)["required_value"].is_bool()) {
    variant.fault("invalid_structure", "Reinforcement flag/value must be explicit.");
  }
  // The cells are counted afresh for each group, so a reinforcement may name a cell that a
  // starting member also names. Only two members of the same group clash.
  EncounterChecks::_validate_encounter_members(variant["members"]);
}

}  // namespace

void EncounterChecks::check_encounter(const ContentPlace& encounter) {
  _validate_typed_fields(encounter, {"battle_kind"}, Value::Kind::kText);
  _validate_typed_fields(encounter, {"victory_xp"}, Value::Kind::kInt);
  _validate_typed_fields(encounter, {"phase_rules"}, Value::Kind::kArray);
  _validate_enum_field(encounter, "battle_kind", BATTLE_KINDS);
  _validate_encounter_members(encounter["members"]);
  encounter.require({"victory_xp"}, Is::not_below_zero, "invalid_value",
                    "Encounter XP must be non-negative.");
  _validate_encounter_phase_rules(encounter["phase_rules"]);
  // Starts at the encounter itself and so covers the members and phase rules nested in it as well.
  ExecutableChecks::_validate_no_executable_fields(encounter);
  const ContentPlace determinism = encounter["determinism"];
  // Applies to formal encounters that carry a determinism object; others are passed over.
  if (encounter->text("coverage") == "formal" && determinism->is_object()) {
    determinism.require({"formation_repair"}, {"forbidden"}, "illegal_enum",
                        "Formal enemy encounters must provide a complete legal formation and "
                        "forbid runtime repair.");
  }
}

void EncounterChecks::_validate_encounter_members(const ContentPlace& members) {
  if (!members->is_array()) {
    members.fault("invalid_structure", "Encounter members must be an array.");
    return;
  }
  // Neither this fault nor the next one ends the check, so members of an oversized formation are
  // still examined one by one.
  if (members->empty()) {
    members.fault("empty_encounter", "Encounter members must not be empty.");
  }
  if (members->size() > kFormationCells) {
    members.fault("invalid_formation", "Encounter formation cannot exceed nine cells.");
  }
  // Row and column, taken as text, form the key of a cell. Two members at row 0 and column 1 both
  // give ("0", "1"); the second insertion fails, and the fault stands at the second member.
  std::set<std::pair<std::string, std::string>> cells;
  for (const ContentPlace& member : members) {
    if (!member.must_be_object("invalid_structure", "Encounter member must be an object."))
      continue;
    check_member(member);
    const Value position = (*member)["position"];
    // A position that is no object has no cell to compare and is left to check_member().
    if (position.is_object() &&
        !cells.emplace(position["row"].to_text(), position["column"].to_text()).second) {
      member["position"].fault("duplicate_formation_position",
                               "Encounter members cannot occupy the same initial cell.");
    }
  }
}

void EncounterChecks::_validate_encounter_phase_rules(const ContentPlace& phase_rules) {
  // check_encounter() has already checked the kind of this field, so there is nothing to add here.
  if (!phase_rules->is_array()) return;
  for (const ContentPlace& rule : phase_rules) {
    if (!rule.must_be_object("invalid_structure", "Encounter phase rule must be an object."))
      continue;
    _validate_exact_dictionary_keys(rule, kPhaseFields);
    require_presence(rule, kPhaseFields, "Encounter phase field '%s' is required.");
    _validate_bp(rule, "trigger_hp_lte_bp");
    for (const std::string_view field : {"phase", "damage_bonus_bp", "speed_bonus_bp"}) {
      _validate_non_negative_int(rule, field);
    }
    // Either Boolean value is accepted; only a missing one or another kind is at fault.
    rule.require({"require_source_alive", "preserve_locked_intent"}, Is::truth, "invalid_structure",
                 "Field must be Boolean.");
    rule.require({"reinforcement_variants"}, Is::filled_array, "invalid_structure",
                 "At least one reinforcement variant is required.");
    const ContentPlace variants = rule["reinforcement_variants"];
    // The demand for a filled array above has already reported this case.
    if (!variants->is_array()) continue;
    for (const ContentPlace& variant : variants) check_reinforcement(variant);
  }
}
