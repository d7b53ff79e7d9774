/*
 * Fills the console's table with the calls that resolve builds, prepare battle input, scale
 * encounters, handle level-ups and trade equipment and artifacts. Each entry ties the text name
 * that a request sends to a function; the console turns the JSON arguments into that function's
 * parameters and its result into a plain value. A ContentDB parameter is filled from the console's
 * kept object, so requests leave it out, and kept_content.h must stay included for that to work.
 * Registration runs none of these functions: add_build_calls only stores them, group by group, for
 * later requests.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "services/builds/artifact_schema.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/battle_request_checks.h"
#include "services/builds/combat_profile_checks.h"
#include "services/builds/encounter_scaling.h"
#include "services/builds/enemy_strength.h"
#include "services/builds/formation.h"
#include "services/builds/frozen_records.h"
#include "services/builds/initial_statuses.h"
#include "services/builds/level_up_candidates.h"
#include "services/builds/level_up_service.h"
#include "services/builds/modifier_checks.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/builds/skill_snapshots.h"
#include "services/builds/summon_blueprints.h"
#include "services/builds/unit_snapshots.h"
#include "services/content/balance_settings.h"
#include "services/documents/experience.h"
#include "services/economy/artifact_acquisition_rules.h"
#include "services/economy/artifact_shop.h"
#include "services/economy/balance_revision_rules.h"
#include "services/economy/equipment_batch_policy.h"
#include "services/economy/equipment_selling.h"
#include "services/economy/partner_gifts.h"
#include "sim/battle/build_effect_schema.h"

namespace {

using Texts = std::vector<std::string>;

// Lets a check be called with a list of texts for the words that it allows.
template <RuleResult (*check)(const Value&, const Words&, std::string_view)>
RuleResult with_texts(const Value& value, const Texts& allowed, std::string_view path) {
  // The views point into `allowed`, which the console holds until the answer is made, and the
  // temporary vector lives to the end of this statement, so both outlast the check. For the texts
  // "a" and "b" the vector holds two views and no copied characters. A check that stored the views
  // for later would be left with dangling ones.
  return check(value, std::vector<std::string_view>(allowed.begin(), allowed.end()), path);
}

// One prefix covers functions from many classes, so a name is no guide to where its code lives:
// `_normalized_modifiers` is in UnitSnapshots and `_merge_stat_scale` in EnemyStrength. The name
// is the key of the lookup, so after a rename here a request with the old text gets an unknown
// call error.
void add_battle_input_calls(Console& console) {
  console.add("BattleInputBuilder.build", &BattleInputBuilder::build);
  console.add("BattleInputBuilder._validate_request", &BattleRequestChecks::_validate_request);
  console.add("BattleInputBuilder._validate_combat_profile",
              &CombatProfileChecks::_validate_combat_profile);
  console.add("BattleInputBuilder._validate_initial_statuses",
              &InitialStatuses::_validate_initial_statuses);
  console.add("BattleInputBuilder._validate_modifier", &ModifierChecks::_validate_modifier);
  // The check is a template argument, so each use of the adapter is a plain function of its own,
  // and `add` can deduce its parameters from the pointer. A request sends the value, the list of
  // allowed texts and the path, in that order.
  console.add("BattleInputBuilder._validate_unique_enum_array",
              &with_texts<FrozenRecords::_validate_unique_enum_array>);
  console.add("BattleInputBuilder._validate_exact_keys",
              &with_texts<FrozenRecords::_validate_exact_keys>);
  // The unary plus turns the lambda, which captures nothing, into a function pointer; `add` cannot
  // deduce parameter types from a lambda object. The wrapper also fixes the call at two arguments,
  // a value and a path.
  console.add(
      "BattleInputBuilder._validate_no_executable_value",
      +[](const Value& value, std::string_view path) {
        return FrozenRecords::_validate_no_executable_value(value, path);
      });
  console.add("BattleInputBuilder._normalized_initial_statuses",
              &InitialStatuses::_normalized_initial_statuses);
  console.add("BattleInputBuilder._normalized_modifiers", &UnitSnapshots::_normalized_modifiers);

  // Four parameters, but three arguments in a request: source, scale and path. The content comes
  // from the kept object.
  console.add(
      "BattleInputBuilder._resolve_unit_snapshot",
      +[](const ContentDB& content, const Value& source, const Value& scale,
          std::string_view path) -> Value {
        const RuleResult unit = UnitSnapshots::_resolve_unit_snapshot(content, source, scale, path);
        // A success is rebuilt as an object with the snapshot under "unit", while a failure goes
        // through RuleResult's own conversion. Callers should therefore look at "ok" before they
        // read "unit".
        return unit.ok ? Value(Object{{"ok", true}, {"unit", unit.value}}) : Value(unit);
      });
  console.add("BattleInputBuilder._unit_role", &UnitSnapshots::_unit_role);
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
  console.add("BattleInputBuilder._summoner_stats_for_blueprint",
              &SummonBlueprints::_summoner_stats_for_blueprint);
}

void add_resolver_calls(Console& console) {
  // Default arguments are no part of a function pointer's type, so what a request may leave out
  // has to be listed here. The single false belongs to the last parameter; if another were added
  // behind it, the default would move to that one.
  console.add("RuntimeBuildResolver.resolve_prince", &RuntimeBuildResolver::resolve_prince,
              {false});
  // The list holds one default, an empty object. Bare braces would be an empty list and make the
  // last argument required.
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
  // Defaults fill up from the end: a request that leaves out one argument gets -1 for the last,
  // and one that leaves out two gets false and -1. To set the last argument, a request must also
  // send the one before it.
  console.add("EncounterScaling.for_battle", &EncounterScaling::for_battle, {false, -1});
  console.add("EncounterScaling.notice_stage", &EncounterScaling::notice_stage);
  console.add("EncounterScaling.victory_xp", &EncounterScaling::victory_xp);
}

void add_level_up_calls(Console& console) {
  // This function comes from Experience and `_eligible_candidates` from LevelUpCandidates; the
  // other five are LevelUpService's own.
  console.add("LevelUpService.xp_required", &Experience::xp_required);
  console.add("LevelUpService.grant_xp", &LevelUpService::grant_xp);
  console.add("LevelUpService.generate_choice", &LevelUpService::generate_choice);
  console.add("LevelUpService._eligible_candidates", &LevelUpCandidates::_eligible_candidates);
  console.add("LevelUpService.apply_choice", &LevelUpService::apply_choice);
  console.add("LevelUpService.bonus_passive_candidates", &LevelUpService::bonus_passive_candidates);
  console.add("LevelUpService.apply_bonus_passive", &LevelUpService::apply_bonus_passive);
}

void add_economy_calls(Console& console) {
  // Here even the last part of the name differs from the function: a request for `config` runs
  // BalanceSettings::read.
  console.add("BalanceRevisionRules.config", &BalanceSettings::read);
  console.add("BalanceRevisionRules.death_time", &BalanceRevisionRules::death_time);
  console.add("BalanceRevisionRules.migrate_time", &BalanceRevisionRules::migrate_time);
  console.add("BalanceRevisionRules.legacy_reward", &BalanceRevisionRules::legacy_reward,
              {Object{}});
  // The braces make a list with the one default 10000, not a list of ten thousand entries, because
  // a vector prefers its initializer-list constructor.
  console.add("BalanceRevisionRules.stable_roll", &BalanceRevisionRules::stable_roll, {10000});
  // The function wants a pointer to the content, but the console recognises kept objects only
  // after stripping references and const, not pointers. Taking a reference here lets it supply the
  // content, so a request sends just the chapter and the shop.
  console.add(
      "BalanceRevisionRules.daily_offers",
      +[](const Value& chapter, const Value& shop, const ContentDB& content) {
        return BalanceRevisionRules::daily_offers(chapter, shop, &content);
      });
  console.add("BalanceRevisionRules.daily_partners", &PartnerGifts::daily_partners);
  console.add("BalanceRevisionRules.karl_loot", &PartnerGifts::karl_loot);
  console.add("BalanceRevisionRules.sell_price", &EquipmentSelling::sell_price);
  console.add("BalanceRevisionRules.sell_location", &EquipmentSelling::sell_location);
  console.add("BalanceRevisionRules._sellable_instance", &EquipmentSelling::_sellable_instance);
  console.add("BalanceRevisionRules.sell_equipment", &EquipmentSelling::sell_equipment);
  console.add("BalanceRevisionRules.sell_equipment_batch", &EquipmentSelling::sell_equipment_batch);
  console.add("BalanceRevisionRules.remove_equipment_instance",
              &EquipmentSelling::remove_equipment_instance);

  console.add("EquipmentBatchPolicy.allowed", &EquipmentBatchPolicy::allowed);
  console.add("EquipmentBatchPolicy.build_tags", &EquipmentBatchPolicy::build_tags);
  console.add("EquipmentBatchPolicy.matches_build", &EquipmentBatchPolicy::matches_build);

  // The LocationService names lead to ArtifactShop, except for the last, which leads to Formation.
  console.add("LocationService.artifact_offer_availability",
              &ArtifactShop::artifact_offer_availability);
  console.add("LocationService.commit_artifact_purchase", &ArtifactShop::commit_artifact_purchase,
              {false});
  console.add("LocationService.artifact_shop_usage_key", &ArtifactShop::artifact_shop_usage_key);
  console.add("LocationService.allocate_nearest_position", &Formation::allocate_nearest_position);

  console.add("ArtifactAcquisitionRules.starting_candidate",
              &ArtifactAcquisitionRules::starting_candidate);
  console.add("ArtifactAcquisitionRules.owned_count", &ArtifactAcquisitionRules::owned_count);
  console.add("ArtifactAcquisitionRules.weight_for", &ArtifactAcquisitionRules::weight_for);
  console.add("ArtifactAcquisitionRules.weight_for_definition",
              &ArtifactAcquisitionRules::weight_for_definition);
  console.add("ArtifactAcquisitionRules.rank_key", &ArtifactAcquisitionRules::rank_key);
}

}  // namespace

// The order of these groups is free, since no name occurs twice among them or in the three calls
// added directly. A repeated name would silently replace the earlier entry.
void add_build_calls(Console& console) {
  add_battle_input_calls(console);
  add_resolver_calls(console);
  add_scaling_calls(console);
  add_level_up_calls(console);
  add_economy_calls(console);
  console.add("BuildEffectSchema.supports", &BuildEffectSchema::supports);
  console.add("BuildEffectSchema.validate", &BuildEffectSchema::validate);
  console.add("ArtifactSchema.validate", &ArtifactSchema::validate);
}
