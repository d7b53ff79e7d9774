#include "console/calls.h"
#include "console/kept_content.h"
#include "services/builds/artifact_schema.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/battle_request_checks.h"
#include "services/builds/combat_profile_checks.h"
#include "services/builds/encounter_scaling.h"
#include "services/builds/enemy_strength.h"
#include "services/builds/initial_statuses.h"
#include "services/builds/modifier_checks.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/builds/skill_snapshots.h"
#include "services/builds/unit_snapshots.h"
#include "sim/battle/build_effect_schema.h"

namespace {

void add_battle_input_calls(Console& console) {
  console.add("BattleInputBuilder.build", &BattleInputBuilder::build);
  console.add("BattleInputBuilder._validate_request", &BattleRequestChecks::_validate_request);
  console.add("BattleInputBuilder._validate_combat_profile",
              &CombatProfileChecks::_validate_combat_profile);
  console.add("BattleInputBuilder._validate_initial_statuses",
              &InitialStatuses::_validate_initial_statuses);
  console.add("BattleInputBuilder._validate_modifier", &ModifierChecks::_validate_modifier);
  console.add("BattleInputBuilder._normalized_initial_statuses",
              &InitialStatuses::_normalized_initial_statuses);
  console.add("BattleInputBuilder._normalized_modifiers", &UnitSnapshots::_normalized_modifiers);

  console.add(
      "BattleInputBuilder._resolve_unit_snapshot",
      +[](const ContentDB& content, const Value& source, const Value& scale,
          std::string_view path) -> Value {
        const RuleResult unit = UnitSnapshots::_resolve_unit_snapshot(content, source, scale, path);
        return unit.ok ? Value(Object{{"ok", true}, {"unit", unit.value}}) : Value(unit);
      });
  console.add("BattleInputBuilder._skill_snapshot", &SkillSnapshots::_skill_snapshot);
  console.add("BattleInputBuilder._runtime_target_rule", &SkillSnapshots::_runtime_target_rule);
  console.add("BattleInputBuilder._runtime_status_effects",
              &SkillSnapshots::_runtime_status_effects);
  console.add("BattleInputBuilder._runtime_battle_effects",
              &SkillSnapshots::_runtime_battle_effects);
  console.add("BattleInputBuilder._potential_formula", &SkillSnapshots::_potential_formula);
  console.add("BattleInputBuilder._modifier_passive_snapshot",
              &UnitSnapshots::_modifier_passive_snapshot);
  console.add("BattleInputBuilder._mul_bp_floor", &UnitSnapshots::_mul_bp_floor);
  console.add("BattleInputBuilder._merge_stat_scale", &EnemyStrength::_merge_stat_scale);
  console.add("BattleInputBuilder._apply_enemy_stat_add", &EnemyStrength::_apply_enemy_stat_add);
  console.add("BattleInputBuilder._apply_group_damage_override",
              &EnemyStrength::_apply_group_damage_override);
}

void add_resolver_calls(Console& console) {
  console.add("RuntimeBuildResolver.resolve_prince", &RuntimeBuildResolver::resolve_prince,
              {false});
  console.add("RuntimeBuildResolver.build_player_units", &RuntimeBuildResolver::build_player_units,
              {Object{}});
  console.add("RuntimeBuildResolver.apply_battle_progress",
              &RuntimeBuildResolver::apply_battle_progress);
  console.add("RuntimeBuildResolver.apply_equipment_health_rule",
              &RuntimeBuildResolver::apply_equipment_health_rule);
  console.add("RuntimeBuildResolver.stat_modifiers", &RuntimeBuildResolver::stat_modifiers, {1});
  console.add("RuntimeBuildResolver._runtime_modifier", &RuntimeBuildResolver::_runtime_modifier);
  console.add("RuntimeBuildResolver.find_equipment_instance",
              &RuntimeBuildResolver::find_equipment_instance);
  console.add("RuntimeBuildResolver.equipment_definition_for_instance",
              &RuntimeBuildResolver::equipment_definition_for_instance, {Object{}});
}

void add_scaling_calls(Console& console) {
  console.add("EncounterScaling.strength_stage", &EncounterScaling::strength_stage);
  console.add("EncounterScaling.strength_profile", &EncounterScaling::strength_profile);
  console.add("EncounterScaling.for_battle", &EncounterScaling::for_battle, {false, -1});
  console.add("EncounterScaling.notice_stage", &EncounterScaling::notice_stage);
  console.add("EncounterScaling.victory_xp", &EncounterScaling::victory_xp);
}

}  // namespace

void add_build_calls(Console& console) {
  add_battle_input_calls(console);
  add_resolver_calls(console);
  add_scaling_calls(console);
  console.add("BuildEffectSchema.supports", &BuildEffectSchema::supports);
  console.add("BuildEffectSchema.validate", &BuildEffectSchema::validate);
  console.add("ArtifactSchema.validate", &ArtifactSchema::validate);
}
