/*
 * Builds whole bundles of sample content in memory and writes them out as a folder of JSON files.
 * The literals hold what is particular to a definition; a Builder lays each over the defaults of
 * its category and over fields common to all, and gathers the results by category. The chapter
 * functions then add expeditions with their own rooms, and the last step makes the catalogs and
 * completes the manifest from them. All definitions must be added before that step, since entry
 * points and catalog paths are read off what is there. The writer follows the manifest's paths.
 */
#include "services/content/testing/sample_bundle.h"

#include "core/json.h"
#include "services/documents/stamina_rules.h"
#include "services/rooms/special_room_rules.h"

namespace {

// What all definitions of a category share unless they say otherwise.
constexpr char kDefaults[] = R"json({
"artifacts": {"rarity": "common", "selection_weight": 10, "effects": [], "build_tags": [], "attribute_tags": [],
  "acquisition_tier": "c", "acquisition_status": "available", "mechanism_tags": ["survival"],
  "determinism": {"effect_order": "array_order"}},
"dungeons": {"grade": "c", "entry_time_cost": 8, "endpoint_depth": 6, "boss_encounter_id": "encounter_ch1_chief",
  "endpoint_passive_pool": [], "equipment_reward_pool": ["equipment_ch1_spear"], "scaling_table": [], "special_event_pool": [],
  "determinism": {"layout_generation": "generated_and_saved", "generated_before_display": true}},
"encounters": {"battle_kind": "dungeon", "victory_xp": 10, "phase_rules": [],
  "determinism": {"member_order": "stable_instance_id", "formation_repair": "forbidden"}},
"equipment": {"equipment_slot": "weapon", "rarity": "common", "selection_weight": 10, "integer_modifiers": {},
  "unique_per_run": false, "effects": [], "build_tags": [], "attribute_tags": [], "acquisition_pools": ["wilderness"],
  "determinism": {"modifier_order": "stable_key"}},
"events": {"location_id": "map_ch1_camp", "priority": 0, "weight": 10, "once_per_run": true, "chain_id": "", "chain_step": 0,
  "trigger_conditions": [{"op": "always"}], "expiry_conditions": [],
  "determinism": {"generation": "pre_display_saved", "candidate_order": "stable_id", "rng_stream": "event"}},
"maps": {"map_kind": "hub", "travel_edges": [], "arrival_random_ids": [], "side_quest_ids": [], "mandatory_event_ids": [],
  "service_ids": [], "determinism": {"route_tie_break": "stable_id"}},
"rooms": {"room_kind": "event", "depth_minimum": 1, "depth_maximum": 9, "selection_weight": 10, "encounter_pool": [],
  "reward_pool": [], "exploration_type": "dungeon", "danger": "low", "preview_text_id": "text_line", "reward_profile": {},
  "resolution": {"choices_field": "options", "check_source": "option", "effects_source": "option"},
  "reward_categories": [], "availability_conditions": [],
  "options": [{"id": "go_on", "text_id": "text_line", "check_type": "none", "check_difficulty": "none",
    "battle_encounter_id": "", "room_success_effects": [], "room_failure_effects": [], "victory_effects": [],
    "defeat_effects": []}],
  "determinism": {"pool_order": "stable_id", "generation": "pre_display_saved"}},
"services": {"location_id": "map_ch1_camp", "availability_conditions": [], "time_cost": 1, "gold_cost": 5,
  "price_formula": null, "usage_limit": 1, "effects": [],
  "determinism": {"offer_order": "stable_id", "generated_before_display": true}},
"skills": {"type": "attack", "trigger_rule": {"op": "always"}, "cooldown_actions": 2, "priority_default": 1,
  "target_rule": "enemy_exposed", "damage_formula": {"op": "stat", "key": "attack"}, "can_crit": true,
  "damage_type": "physical", "defense_ignore": 0, "status_effects": [], "battle_effects": [], "summon_unit_id": "",
  "summon_limit": 0, "reaction": false, "reaction_priority": 0, "phase_minimum": 1, "effects": [],
  "determinism": {"target_tie_break": "stable_id", "effect_order": "array_order", "snapshot_targets": true}},
"units": {"faction": "enemy", "tags": ["goblin"], "boss_tag": false, "max_hp": 30, "attack": 6, "defense": 1,
  "agility": 5, "might": 3, "constitution": 3, "willpower": 1, "crit_rate": 500, "status_resistance": 0,
  "normal_attack_rule": "enemy_exposed", "normal_attack_damage_type": "physical", "normal_attack_can_crit": true,
  "skill_priority": [], "passives": [], "phase_rules": [], "default_slot": {"row": "front", "column": "left"},
  "determinism": {"initial_action_bar_bp": 0, "skill_scan": "priority_order", "intent_generation": "fixed_priority"}},
"upgrades": {"rarity": "common", "selection_weight": 10, "max_level": 3, "unique_per_run": false,
  "eligibility_conditions": [], "effects": [], "build_tags": [], "attribute_tags": [], "source_kind": "endpoint_passive",
  "determinism": {"candidate_order": "stable_id", "generation": "pre_display_saved"}}
})json";

// The first chapter, and what the later ones need of it.
constexpr char kDefinitions[] = R"json({
"artifacts": [
{"id": "artifact_ch1_tooth", "integer_modifiers": {"attack": 1}, "combat_modifiers": [{"type": "conditional_stats", "min_enemy_count": 3, "damage_bonus_bp": 500, "defense_bonus": 0}]},
{"id": "artifact_ch1_purified_crystal", "acquisition_tier": "b", "quest_only": true}
],
"dungeons": [
{"id": "dungeon_ch1_validation_hall", "endpoint_depth": 2, "room_pools_by_depth": {"1": ["room_ch1_hall"], "2": ["room_ch1_fight"]}}
],
"encounters": [
{"id": "encounter_ch1_patrol", "members": [
  {"stable_instance_id": "goblin_1", "unit_id": "unit_ch1_goblin", "position": {"row": "front", "column": "left"}, "initial_action_bar_bp": 0},
  {"stable_instance_id": "goblin_2", "unit_id": "unit_ch1_goblin", "position": {"row": "front", "column": "right"}, "initial_action_bar_bp": 500, "stat_scale_bp": {"max_hp": 12000}}]},
{"id": "encounter_ch1_chief", "battle_kind": "boss", "members": [
  {"stable_instance_id": "chief", "unit_id": "unit_ch1_chief", "position": {"row": "middle", "column": "center"}, "initial_action_bar_bp": 0}],
  "phase_rules": [{"phase": 2, "source_instance_id": "chief", "trigger_hp_lte_bp": 5000, "require_source_alive": true, "preserve_locked_intent": false, "damage_bonus_bp": 1000, "speed_bonus_bp": 0,
    "reinforcement_variants": [{"required_flag": "drums_silenced", "required_value": false, "members": [
      {"stable_instance_id": "late_goblin", "unit_id": "unit_ch1_goblin", "position": {"row": "front", "column": "left"}, "initial_action_bar_bp": 0}]}]}]}
],
"equipment": [
{"id": "equipment_ch1_spear", "integer_modifiers": {"weapon_attack": 4}, "build_tags": ["physical"], "attribute_tags": ["might"], "acquisition_band": "starter"}
],
"events": [
{"id": "event_ch1_stranger", "interaction_type": "arrival_random", "arrival_auto_trigger": true, "choices": [
  {"id": "greet", "text_id": "text_line", "time_cost": 0, "gold_cost": 0, "check_type": "none", "check_difficulty": "none", "battle_encounter_id": "", "success_effects": [{"type": "set_flag", "sequence": 0, "key": "met_stranger", "value": true}], "failure_effects": [], "close_chain_on_failure": false},
  {"id": "rob", "text_id": "text_line", "time_cost": 1, "gold_cost": 0, "check_type": "might", "check_difficulty": "hard", "battle_encounter_id": "encounter_ch1_patrol", "success_effects": [], "failure_effects": [], "close_chain_on_failure": true, "failure_text_id": "text_line"}]},
{"id": "event_ch1_lost_ring", "interaction_type": "side_quest", "arrival_auto_trigger": false, "choices": [], "expiry_conditions": [{"op": "has_flag", "key": "ring_sold"}]}
],
"maps": [
{"id": "map_ch1_camp", "travel_edges": [{"map_id": "map_ch1_adventurer_guild", "time_cost": 2}], "arrival_random_ids": ["event_ch1_stranger"], "side_quest_ids": ["event_ch1_lost_ring"], "service_ids": ["service_ch1_meal", "service_ch1_shop"]},
{"id": "map_ch1_adventurer_guild", "map_kind": "outer", "travel_edges": [{"map_id": "map_ch1_camp", "time_cost": 2}], "service_ids": ["service_ch1_guild_crystal_purification"]}
],
"rooms": [
{"id": "room_ch1_hall"},
{"id": "room_ch1_fight", "room_kind": "combat", "danger": "normal", "encounter_pool": [{"encounter_id": "encounter_ch1_patrol", "weight": 3, "stage_minimum": 0, "stage_maximum": 5}], "reward_profile": {"gold_min": 4, "gold_max": 9, "equipment_quality_bp": {"common": 8000, "uncommon": 1500, "rare": 500}}},
{"id": "room_ch1_loot", "room_kind": "normal_combat", "reward_pool": [{"reward_id": "equipment_ch1_spear", "weight": 1}]}
],
"services": [
{"id": "service_ch1_meal", "service_kind": "meal", "random_attribute_pool": ["might", "willpower"], "attribute_gain": 1, "price_formula": {"op": "const", "value": 5}},
{"id": "service_ch1_shop", "service_kind": "artifact_shop", "offers": [{"id": "tooth", "artifact_id": "artifact_ch1_tooth", "gold_cost": 60, "minimum_day": 1}]},
{"id": "service_ch1_guild_crystal_purification", "service_kind": "crystal_purification", "location_id": "map_ch1_adventurer_guild", "time_cost": 3, "gold_cost": 80,
  "required_crystal_id": "story_ch1_anomalous_crystal", "consume_crystal": true, "options": [
  {"id": "keep", "text_id": "text_line", "result_text_id": "text_line", "magic_disaster_status": "purified_kept", "grant_artifact_id": "artifact_ch1_purified_crystal", "gold_reward": 0},
  {"id": "hand_to_guild", "text_id": "text_line", "result_text_id": "text_line", "magic_disaster_status": "handed_to_guild", "gold_reward": 130}]}
],
"skills": [
{"id": "skill_ch1_stab", "source_kind": "learnable_skill", "build_tags": ["bleed"], "attribute_tags": ["might"],
  "status_effects": [{"status": "bleed", "base_chance_bp": 6000, "stacks": 1, "duration_actions": 3, "snapshot_stat": "might", "refresh": "none"}]},
{"id": "skill_ch1_war_cry", "type": "summon", "reaction": true, "reaction_trigger": "after_attacked", "damage_formula": null, "battle_effects": [
  {"type": "defense_stance", "reduction_bp": 5000, "charges": 1, "physical_only": true, "expires_on_next_action": true, "counter_damage_formula": {"op": "stat", "key": "attack"}, "counter_damage_type": "physical", "counter_can_crit": false},
  {"type": "heal", "formula": {"op": "const", "value": 4}, "target_rule": "self"},
  {"type": "remove_bleed", "count": 2, "target_rule": "self"},
  {"type": "remove_status", "status": "weak", "target_rule": "self"},
  {"type": "grant_shield", "formula": {"op": "const", "value": 4}, "target_rule": "all_allies", "source_id": "skill_ch1_war_cry/shield"},
  {"type": "gain_action_bar", "amount_bp": 12000, "target_rule": "self"},
  {"type": "summon", "unit_id": "unit_ch1_hound", "count": 1},
  {"type": "timed_damage_buff", "target_rule": "all_allies", "damage_bonus_bp": 20000, "duration_actions": 2, "once_per_battle": true},
  {"type": "self_damage", "amount": 3, "ignore_defense": true, "shield_absorbs": false},
  {"type": "break_defense_intent"},
  {"type": "refresh_bleed", "duration_actions": 3, "target_rule": "enemy_any"}]}
],
"units": [
{"id": "unit_ch1_goblin", "skill_priority": ["skill_ch1_stab"], "passives": [{"type": "pack_speed", "other_tag": "goblin", "speed_bonus_bp": 500}]},
{"id": "unit_ch1_chief", "boss_tag": true, "max_hp": 140, "skill_priority": ["skill_ch1_war_cry"]},
{"id": "unit_ch1_hound", "tags": [], "summon_scaling": {"max_hp": {"op": "const", "value": 12}, "attack": {"op": "const", "value": 3}, "defense": {"op": "const", "value": 0}, "action_speed": {"op": "const", "value": 100}}}
],
"upgrades": [
{"id": "upgrade_ch1_edge", "source_kind": "level_upgrade", "core_attribute_growth": false, "build_tags": ["physical"]},
{"id": "upgrade_ch1_strength", "source_kind": "level_upgrade", "core_attribute_growth": true, "attribute_tags": ["might"]}
]
})json";

// The room in which an expedition searches for loot.
constexpr char kSearchRoom[] = R"json({"options": [
  {"id": "search", "text_id": "text_line", "check_type": "dexterity", "check_difficulty": "easy", "battle_encounter_id": "",
   "room_success_effects": [{"type": "roll_ambush", "chance_bp": 2500, "encounter_pool": [{"id": "encounter_ch1_patrol", "weight": 1}]}, {"type": "set_stamina_move_cost", "amount": 2}],
   "room_failure_effects": [{"type": "grant_pending_equipment", "slot_filter": ["weapon"]}], "victory_effects": [], "defeat_effects": [], "minimum_current_hp": 2,
   "search_profile": {"weights": [40, 30, 20, 0, 10], "artifact_source_room_id": "room_ch1_hidden", "deep_artifact_source_room_id": "room_ch1_hidden", "equipment_pool_tag": "wilderness",
     "empty_text_id": "text_line", "gold_text_id": "text_line", "equipment_text_id": "text_line", "ambush_text_id": "text_line", "artifact_text_id": "text_line"}}]})json";

// The numbers of a dungeon and the wilderness in the first chapter.
constexpr char kFirstChapterRules[] = R"json({
"exploration_type": "dungeon",
"special_rooms": {"partner_room_ids": [], "longline_room_ids": [], "skill_room_ids": [], "partner_limit": 1, "longline_limit": 1, "skill_limit": 2},
"entry": {"location_id": "map_ch1_camp", "shared_daily_flag": "explored_today", "unlock_flag": "", "closed_for_run_flag": "", "minimum_time": 8, "pending_day_end_continues": true},
"room_category_weights": {"infinite": {"combat": 50, "event": 20, "equipment": 10, "recovery": 10, "elite": 10}},
"reward_rules": {},
"boss_rewards": {"victory_xp": 60, "gold": 30, "equipment_count": 1, "time_sand_chance_bp": 500, "crystal_chance_bp": 0,
  "endpoint_choice_count": 3, "endpoint_choice_required": true, "artifact_pool_ids": ["artifact_ch1_tooth"],
  "boss_artifact_ids": ["artifact_ch1_tooth"], "equipment_quality_bp": {"common": 5000, "uncommon": 4000, "rare": 1000}},
"graph_rules": {"node_ranges": {"1": {"minimum": 5, "maximum": 6}, "2": {"minimum": 5, "maximum": 7}, "3": {"minimum": 6, "maximum": 8},
    "4": {"minimum": 6, "maximum": 8}, "5": {"minimum": 6, "maximum": 8}, "6": {"minimum": 3, "maximum": 3}, "infinite": {"minimum": 6, "maximum": 8}},
  "connected": true, "unique_node_ids": true, "unique_edge_ids": true, "integer_coordinates": true, "backtracking": true,
  "generate_complete_floor_before_display": true, "maximum_degree": 3, "main_path_unresolved_minimum": 2,
  "main_path_unresolved_maximum": 4, "branch_count_minimum": 1, "branch_length_minimum": 1, "branch_length_maximum": 3,
  "recovery_required_floor_minimum": 2, "recovery_required_floor_maximum": 5, "entry_room_id": "room_ch1_hall"},
"scaling_table": [
  {"stage": 0, "max_hp_bp": 10000, "attack_bp": 10000, "defense_bonus": 0, "speed_bp": 10000},
  {"stage": 1, "max_hp_bp": 11800, "attack_bp": 11200, "defense_bonus": 0, "speed_bp": 10400},
  {"stage": 2, "max_hp_bp": 14000, "attack_bp": 12700, "defense_bonus": 1, "speed_bp": 10800},
  {"stage": 3, "max_hp_bp": 16800, "attack_bp": 14500, "defense_bonus": 1, "speed_bp": 11200},
  {"stage": 4, "max_hp_bp": 20200, "attack_bp": 16600, "defense_bonus": 2, "speed_bp": 11600},
  {"stage": 5, "max_hp_bp": 24500, "attack_bp": 19100, "defense_bonus": 3, "speed_bp": 12000}],
"post_stage5_scaling": {"max_hp_multiplier_bp": 12200, "attack_multiplier_bp": 11500, "defense_bonus": 1, "speed_multiplier_bp": 10300},
"scaling": {"schedule": [{"floor_min": 1, "floor_max": 3, "stage": 0}], "stage_profiles": [
  {"stage": 0, "max_hp_bp": 10000, "attack_bp": 10000, "defense_add": 0, "agility_bp": 10000},
  {"stage": 1, "max_hp_bp": 11800, "attack_bp": 11200, "defense_add": 0, "agility_bp": 10400},
  {"stage": 2, "max_hp_bp": 14000, "attack_bp": 12700, "defense_add": 1, "agility_bp": 10800},
  {"stage": 3, "max_hp_bp": 16800, "attack_bp": 14500, "defense_add": 1, "agility_bp": 11200},
  {"stage": 4, "max_hp_bp": 20200, "attack_bp": 16600, "defense_add": 2, "agility_bp": 11600},
  {"stage": 5, "max_hp_bp": 24500, "attack_bp": 19100, "defense_add": 3, "agility_bp": 12000}],
  "post_stage_5": {"interval": 3, "max_hp_bp": 12200, "attack_bp": 11500, "defense_add": 1, "agility_bp": 10300},
  "stage_five_floor_min": 16, "boss_fixed_floor": 6}
})json";

// What the wilderness has in its own way.
constexpr char kWilderness[] = R"json({
"id": "dungeon_ch1_woods", "exploration_type": "wilderness", "endpoint_depth": 0, "boss_encounter_id": "", "boss_rewards": {},
"special_rooms": {"partner_room_ids": [], "longline_room_ids": [], "skill_room_ids": [], "partner_limit": 1, "longline_limit": 1, "skill_limit": 2,
  "hearn_h2_room_id": "room_ch1_hall", "ailin_herb_room_id": "room_ch1_hall", "gray_wolf_room_id": "room_ch1_hall"}
})json";

// What the dungeons of the second and third chapter have in common, and what each has of its own.
constexpr char kCampaignRules[] = R"json({
"exploration_type": "dungeon",
"special_rooms": {"partner_room_ids": [], "longline_room_ids": [], "skill_room_ids": [], "partner_limit": 1, "longline_limit": 1, "skill_limit": 2},
"allow_infinite": false, "withdraw_rules": {}, "defeat_rules": {},
"graph_rules": {"node_ranges": {"1": [5, 6], "2": [5, 7], "3": [6, 8], "4": [6, 8], "5": [6, 8], "6": {"minimum": 3, "maximum": 3}},
  "entry_room_id": "room_ch1_hall", "exit_room_id": "room_ch1_hall", "preparation_room_id": "room_ch1_hall",
  "boss_room_id": "room_ch1_fight", "early_growth_room_id": "room_ch1_hall", "maximum_degree": 3,
  "minimum_battle_wins_before_boss": 3, "maximum_elite_wins_before_boss": 2},
"floor_budget_v2": {"maximum_benefit_rooms": 2, "standard_recovery_room_id": "room_ch1_hall", "neutral_room_id": "room_ch1_hall"}
})json";
// Laid over kCampaignRules, and the result over the defaults for dungeons. What is left out here
// comes from there: the entry time cost stays 8, in step with the minimum_time of 8 below, and the
// boss encounter is still that of the first chapter. The "ch2" in the id decides the chapter that
// the definition is given.
constexpr char kSecondChapter[] = R"json({
"id": "dungeon_ch2_ogre_fortress", "grade": "b", "unlock": {"minimum_day": 8}, "entry_location_id": "map_ch2_guild",
"entry": {"location_id": "map_ch2_guild", "shared_daily_flag": "explored_today", "minimum_time": 8, "pending_day_end_continues": true},
"scaling": {"policy": "ch2_boss_identity_before_per_floor", "max_hp_start_bp": 10000, "attack_start_bp": 10000, "agility_start_bp": 10000,
  "max_hp_step_bp": 1800, "attack_step_bp": 1200, "agility_step_bp": 200, "defense_every_floors": 3},
"reward_rules": {"ordinary_victory_xp_bp": 13000, "elite_victory_xp_bp": 12500, "boss_gold": 80, "boss_equipment_count": 1}
})json";
// Raises entry_time_cost and the minimum_time of the entry together to 10, because the default
// cost of 8 would otherwise stay beside the new minimum.
constexpr char kThirdChapter[] = R"json({
"id": "dungeon_ch3_forge", "grade": "a", "entry_time_cost": 10, "unlock": {"minimum_day": 15}, "entry_location_id": "map_ch3_guild",
"entry": {"location_id": "map_ch3_guild", "shared_daily_flag": "explored_today", "minimum_time": 10, "pending_day_end_continues": true},
"scaling": {"policy": "ch3_boss_identity_before_per_floor", "max_hp_start_bp": 10000, "attack_start_bp": 10000, "agility_start_bp": 10000,
  "max_hp_step_bp": 1400, "attack_step_bp": 800, "agility_step_bp": 200, "defense_every_floors": 3, "boss_including_adds_and_summons": "identity"},
"reward_rules": {"ordinary_victory_xp_bp": 10000, "elite_victory_xp_bp": 10000, "boss_gold": 100, "boss_equipment_count": 1,
  "ordinary_gold": [22, 30], "elite_gold": [42, 58], "normal_equipment_quality_bp": {"common": 5500, "uncommon": 4500, "rare": 0},
  "boss_equipment_quality_bp": {"common": 0, "uncommon": 4000, "rare": 6000}}
})json";

// The catalogs and entry points are missing on purpose: finished() adds them from the definitions.
// The paths under "balance" and "texts" decide where write() puts those documents. Speakers,
// bindings and placements name ids from kDefinitions, such as event_ch1_stranger and
// service_ch1_meal, so renaming one there means renaming it here. The content_version is copied
// into the catalogs, but kBalance and kTexts spell out the same "sample-1" themselves, so the
// three literals must change together.
constexpr char kManifest[] = R"json({
"content_schema_version": 2, "content_version": "sample-1", "default_locale": "zh_cn", "balance": "balance.json",
"texts": {"zh_cn": "text/zh_cn.json"},
"scope": {"chapter": "chapter_1", "dungeon_ranks": ["c"], "pursuer_tier": "first"},
"dialogue": {"version": 1,
  "speakers": {"speaker_cook": {"name_text_id": "text_name", "intro_text_id": "text_description", "portrait_id": "portrait_person_silhouette",
    "entry_node": "hello", "entry_variants": [{"condition": {"op": "has_flag", "key": "met_cook"}, "node_id": "again"}]}},
  "nodes": {
    "hello": {"speaker_id": "speaker_cook", "text_id": "text_line", "choices": [{"choice_id": "more", "choice_text_id": "text_answer",
      "condition": {"op": "always"}, "effect": {"type": "noop"}, "close_dialogue": false, "next_dialogue_id": "again"}]},
    "again": {"speaker_id": "speaker_cook", "text_id": "text_line", "choices": []}},
  "bindings": {"event_ch1_stranger": "speaker_cook", "service_ch1_meal": "speaker_cook"},
  "event_lines": {"event_ch1_stranger": "text_line"},
  "receipt_lines": {"event_ch1_stranger": {"greet": {"success": "text_line"}}},
  "topic_texts": {"service_ch1_meal": "text_answer"},
  "placements": [{"speaker_id": "speaker_cook", "location_id": "map_ch1_camp", "condition": {"op": "always"}}],
  "journal": [{"id": "ring", "title_text_id": "text_name", "condition": {"op": "always"}, "stages": [{"text_id": "text_line", "condition": {"op": "always"}}]}]}
})json";
// Carries its own schema and content version, since finished() stamps those on the catalogs and
// takes this document as it is.
constexpr char kBalance[] = R"json({
"schema_version": 2, "content_version": "sample-1",
"fixed_point": {"basis_point_scale": 10000, "rounding_mode": "floor_at_rule_endpoint"},
"safety_caps_bp": {"boss_stun_resistance_bp": 9000, "critical_rate_bp": 6000, "defender_damage_reduction_bp": 8000, "extra_speed_bp": 6000, "status_resistance_bp": 7500},
"skill_limits": {"minimum_normal_cooldown_actions": 1},
"overflow_policy": {"mode": "checked_integer", "maximum_health_design_cap": false, "defense_design_cap": false},
"meta_cycle": {"advanced_prices": {"base": 10, "linear": 5, "quadratic": 1}}
})json";
// The definitions and dialogues of the samples make do with these four strings, however many text
// ids they need. A definition that names a fifth one needs an entry here too. The locale is the
// key under which finished() files the document and the one that the manifest lists.
constexpr char kTexts[] = R"json({
"schema_version": 2, "content_version": "sample-1", "locale": "zh_cn",
"strings": {"text_name": "名", "text_description": "述", "text_line": "请进。", "text_answer": "多谢。"}
})json";
// Serves the second and the third chapter alike. What it names from the catalogs, such as
// encounter_ch1_patrol, service_ch1_meal and unit_ch1_hound, belongs to the first chapter, so it
// needs a bundle that holds kDefinitions. Within the document, "greeting" is the root for both the
// object and the world event, and the effect of the first choice needs the partner profile "keen".
constexpr char kChapterDialogue[] = R"json({
"definitions": [{"id": "greeting", "text_id": "text_line", "speaker": "守卫", "choices": [
  {"choice_id": "fight", "label_text_id": "text_answer", "next": "$close", "action": {"type": "battle", "encounter_id": "encounter_ch1_patrol"},
   "effects": [{"type": "grant_item_once", "item_id": "artifact_ch1_tooth"}, {"type": "partner_profile_upgrade", "profile_id": "keen"}]},
  {"choice_id": "eat", "label_text_id": "text_answer", "next": "greeting", "action": {"type": "meal_preview", "service_id": "service_ch1_meal"}}]}],
"objects": [{"id": "notice_board", "location_id": "map_ch1_camp", "dialogue_root": "greeting"}],
"world_events": [{"id": "arrival", "location_id": "map_ch1_camp", "dialogue_root": "greeting", "trigger": "chapter_start"}],
"partner_profiles": [{"id": "keen", "unit_id": "unit_ch1_hound", "integer_additions": {"attack": 1}}]
})json";

// The text must be valid JSON, because only the value of the parse result is kept. Each call
// parses anew, so a caller can go on to change what it gets.
Value parsed(const char* json) {
  return Json::parse(json).value;
}

// A copy with the members of another object put over its own.
Value with(Value object, const Value& members) {
  // Members are replaced whole and never merged. Where both sides have "special_rooms", the one
  // from members drops out nothing less than the entire old object, which is why kWilderness
  // repeats the empty lists and limits beside its three room ids. To change a single inner member,
  // callers use set() with a path instead.
  for (const auto& [name, value] : members.members()) object.set(name, value);
  return object;
}

// Collects the definitions of a bundle and fills in what they leave open.
class Builder {
 public:
  // Every builder starts with the definitions of the first chapter, so the later chapters can
  // refer to its rooms, units and encounters. The special rooms and calm upgrades are made here
  // too, because their ids are handed to expeditions later and must be complete before the first
  // one is added.
  Builder() {
    for (const auto& [category, list] : parsed(kDefinitions).members()) {
      for (const Value& definition : list) add(category, definition);
    }
    // Makes one room for each entry of the table, so a kind added there gets its room here without
    // further work. The empty options replace the default list, which would otherwise give each of
    // these rooms the choice "go_on".
    for (const auto& [kind, group, picture] : SpecialRoomRules::KIND_GROUPS) {
      add("rooms", Object{{"id", "room_ch1_special_" + std::string(kind)},
                          {"special_room_kind", kind},
                          {"special_group", group},
                          {"special_schedule_only", true},
                          {"options", Value::array()}});
      // Remembered under the same id as above, for the special_room_pool_ids of each expedition.
      special_rooms_.push("room_ch1_special_" + std::string(kind));
    }
    // Gives upgrade_ch1_calm_1 to upgrade_ch1_calm_6. They set no source_kind and so keep the
    // default "endpoint_passive", unlike the upgrades in kDefinitions, which say "level_upgrade".
    // That is what fits them for the endpoint_passive_pool of the dungeons.
    for (int i = 1; i <= 6; ++i) {
      const std::string number = std::to_string(i);
      add("upgrades", Object{{"id", "upgrade_ch1_calm_" + number}});
      passives_.push("upgrade_ch1_calm_" + number);
    }
  }

  // Builds a definition from three layers, of which the later wins: the common fields, the
  // defaults of the category, then the definition itself. For room_ch1_fight, "enabled" comes from
  // the first, "selection_weight" 10 from the second, and "danger" is "normal" because its own
  // value covers the default "low". The category must be a key of kDefaults to get a middle layer,
  // and the id must have the form explained below.
  void add(std::string_view category, const Value& definition) {
    // Parsed at the first call and shared by all builders after that. The object is never deleted,
    // so it stays usable until the program ends.
    static const Value& defaults = *new Value(parsed(kDefaults));
    const std::string& id = definition.text("id");
    // Takes the one character after the first "_ch" of the id. In "encounter_ch1_chief" that "_ch"
    // stands at index 9, so index 12 gives "1" and the chapter is "chapter_1"; the second "_ch",
    // in "_chief", does not count. An id must therefore have "_ch" and a single digit before any
    // other "_ch". Without one, find() gives npos, adding 3 wraps round to 2, and the third
    // character of the id would pass for the chapter.
    const Value common = Object{{"chapter", "chapter_" + id.substr(id.find("_ch") + 3, 1)},
                                {"coverage", "formal"},
                                {"enabled", true},
                                {"sort_order", 0},
                                {"references", Value::array()},
                                {"text_id", "text_name"},
                                {"description_text_id", "text_description"}};
    // The inner call puts the defaults over the common fields, and the outer one puts the
    // definition over both. Turning the two round would let defaults cover what a definition says.
    // Definitions keep the order in which they were added.
    catalogs_.push(category, "definitions", with(with(common, defaults[category]), definition));
  }

  // Adds an expedition with the rooms that each must have for itself.
  void add_expedition(Value dungeon, const std::string& room_prefix) {
    // The supply rooms and the hidden room take the type of their expedition. Without it they
    // would get "dungeon" from the defaults, in the wilderness as well.
    const Value type = dungeon["exploration_type"];
    // One supply room for each kind of stamina, with its id noted in the dungeon in the same pass,
    // so that the list and the rooms cannot drift apart. The prefix must differ between
    // expeditions, or two of them would define the same ids: the den makes "room_ch1_supply_" and
    // a kind, the woods "room_ch1_woods_supply_" and a kind.
    for (const std::string_view kind : StaminaRules::KINDS) {
      const std::string id = room_prefix + "supply_" + std::string(kind);
      add("rooms", Object{{"id", id}, {"exploration_type", type}, {"stamina_kind", kind}});
      dungeon.push("stamina_room_ids", id);
    }
    // Its reward profile replaces the empty one of the defaults and offers an artifact from
    // kDefinitions. The search room literal names "room_ch1_hidden" as the source of its
    // artifacts, and that id comes about here only for the prefix "room_ch1_". One expedition of
    // the bundle must therefore be added with that prefix.
    add("rooms", Object{{"id", room_prefix + "hidden"},
                        {"exploration_type", type},
                        {"hidden_reward_room", true},
                        {"special_group", "reward"},
                        {"hidden_passive_pool", Value::array({"upgrade_ch1_edge"})},
                        {"reward_profile",
                         Object{{"artifact_pool", Value::array({"artifact_ch1_tooth"})}}}});
    dungeon.set("hidden_room_id", room_prefix + "hidden");
    // The literal has no id, since it serves all expeditions; each puts its own over it.
    add("rooms", with(parsed(kSearchRoom), Object{{"id", room_prefix + "search"}}));
    dungeon.set("search_room_id", room_prefix + "search");
    // The same rooms for each expedition, whatever its chapter, since the constructor makes them
    // once for the whole bundle.
    dungeon.set("special_room_pool_ids", special_rooms_);
    // Gives floors 1 to 6 the same three rooms from kDefinitions. The path sets one floor at a
    // time, so an "infinite" pool that the caller has put beside them stays.
    for (const char* floor : {"1", "2", "3", "4", "5", "6"}) {
      dungeon.set("room_pools_by_depth", floor,
                  Value::array({"room_ch1_fight", "room_ch1_hall", "room_ch1_loot"}));
    }
    // Comes last because add() merges the dungeon as it is now. An id noted in it after this call
    // would be missing from the catalog, though the room itself would be there.
    add("dungeons", dungeon);
  }

  // Puts a head on each catalog: its category, the schema version and the content version given.
  // The walk goes over the member while the changes go into a copy, so the builder stays as it
  // was. The 2 is the same number as CONTENT_SCHEMA_VERSION and as in the manifest, balance and
  // texts, and must move with them.
  Value catalogs(const std::string& version) const {
    Value headed = catalogs_;
    for (const auto& [category, catalog] : catalogs_.members()) {
      headed.set(category, with(catalog, Object{{"category", category},
                                                {"schema_version", 2},
                                                {"content_version", version}}));
    }
    return headed;
  }
  const Value& passives() const { return passives_; }

 private:
  // From the name of a category to an object with its "definitions". The head of each catalog is
  // missing until catalogs() adds it.
  Value catalogs_ = Object{};
  // Ids only; the rooms themselves stand among the definitions.
  Value special_rooms_ = Value::array();
  // Ids of the calm upgrades, filled by the constructor and not changed afterwards.
  Value passives_ = Value::array();
};

// Adds two expeditions that share one set of rules. The woods are derived from the den while it
// has neither id nor passives, so the order of the steps below matters.
void add_first_chapter(Builder& builder) {
  Value den = parsed(kFirstChapterRules);
  // The pool is set in two places, under the depth "infinite" and as infinite_room_pool, from one
  // value so that they agree. It leaves out room_ch1_hall, which the numbered floors do have.
  const Value infinite = Value::array({"room_ch1_fight", "room_ch1_loot"});
  den.set("room_pools_by_depth", "infinite", infinite);
  den.set("infinite_room_pool", infinite);

  // The wilderness literal empties the boss rewards and the boss encounter, and brings its own id.
  // Everything that it does not name, such as the scaling table and the infinite pools, is taken
  // over from the den.
  Value woods = with(den, parsed(kWilderness));
  // Changes one number within "scaling" and leaves the stage profiles alone. Put into kWilderness,
  // it would have replaced the whole object. The 0 goes with the endpoint depth of 0 there, where
  // the den has its boss on floor 6.
  woods.set("scaling", "boss_fixed_floor", 0);
  // Evens out the floors: each gets 5 to 7 nodes, also the sixth, which has exactly 3 in the den.
  // The rest of graph_rules is kept.
  for (const char* floor : {"1", "2", "3", "4", "5", "6", "infinite"}) {
    woods.set("graph_rules", "node_ranges", floor, Object{{"minimum", 5}, {"maximum", 7}});
  }
  builder.add_expedition(woods, "room_ch1_woods_");

  den.set("id", "dungeon_ch1_den");
  // Set after the woods were derived, so that they keep the empty pool of the defaults. Moved
  // above that step, it would give the passives to the wilderness as well.
  den.set("endpoint_passive_pool", builder.passives());
  builder.add_expedition(den, "room_ch1_");
}

// The chapter is a short form such as "ch2". It goes into the ids of the map, artifacts and rooms,
// where add() reads the digit from it, so it must match the "_ch2" in the id that own_rules
// brings.
void add_later_chapter(Builder& builder, const char* own_rules, const std::string& chapter) {
  // The place that own_rules names as entry_location_id: "map_ch2_guild" for "ch2". It has no
  // travel edges, as the defaults leave them empty.
  builder.add("maps", Object{{"id", "map_" + chapter + "_guild"}});
  Value dungeon = with(parsed(kCampaignRules), parsed(own_rules));
  dungeon.set("endpoint_passive_pool", builder.passives());
  // Six relics for "ch2" and four for any other chapter, so the third gets artifact_ch3_relic_1 to
  // artifact_ch3_relic_4. Their tier "a" covers the default "c". Each id goes into the end pool as
  // its artifact is made, and the pool must be full before the dungeon is added below.
  for (int i = 1; i <= (chapter == "ch2" ? 6 : 4); ++i) {
    const std::string artifact = "artifact_" + chapter + "_relic_" + std::to_string(i);
    builder.add("artifacts", Object{{"id", artifact}, {"acquisition_tier", "a"}});
    dungeon.push("artifact_end_pool", artifact);
  }
  builder.add_expedition(dungeon, "room_" + chapter + "_");
}

// Puts the bundle together. Whatever nothing else refers to is an entry point.
Value finished(const Builder& builder, Value manifest) {
  // The version is read from the manifest, so that the catalogs cannot differ from it.
  const Value catalogs = builder.catalogs(manifest.text("content_version"));
  // The category is both the key in the manifest and the key of the catalog in the bundle. write()
  // relies on that: it takes "maps" with its path "catalogs/maps.json" from the one and looks up
  // "maps" in the other.
  for (const auto& [category, catalog] : catalogs.members()) {
    manifest.set("catalogs", category, "catalogs/" + category + ".json");
  }
  // These three categories go in whole, even a map that others lead to, such as map_ch1_camp.
  // Anything else has to be reached from one of them or from another part of the bundle, so a new
  // event or room needs something that names it.
  for (const char* category : {"dungeons", "maps", "upgrades"}) {
    for (const Value& definition : catalogs[category]["definitions"]) {
      manifest.push("entry_points", Object{{"category", category}, {"id", definition["id"]}});
    }
  }
  // The keys here are those that write() looks up. The texts must have an entry for each locale
  // that the manifest lists, which is "zh_cn" alone.
  return Object{{"manifest", manifest},
                {"catalogs", catalogs},
                {"texts", Object{{"zh_cn", parsed(kTexts)}}},
                {"balance", parsed(kBalance)}};
}

}  // namespace

// The smaller bundle: the manifest keeps the scope of its literal, with the rank "c" that the
// dungeons get by default, and there are no chapter dialogues.
Value SampleBundle::chapter_1() {
  Builder builder;
  add_first_chapter(builder);
  return finished(builder, parsed(kManifest));
}

// Starts from the same first chapter and adds the other two. The manifest has to be changed before
// finished() takes it, while the dialogue documents go into the bundle that comes out.
Value SampleBundle::all_chapters() {
  Builder builder;
  add_first_chapter(builder);
  add_later_chapter(builder, kSecondChapter, "ch2");
  add_later_chapter(builder, kThirdChapter, "ch3");
  Value manifest = parsed(kManifest);
  // Replaces the scope whole. The ranks are the grades of the dungeons in the bundle: "c" by
  // default, "b" in the second chapter and "a" in the third.
  manifest.set("scope", Object{{"chapter", "chapter_1_2_3"},
                               {"dungeon_ranks", Value::array({"a", "b", "c"})},
                               {"pursuer_tier", "third"},
                               {"available_through_day", 21}});
  // Notes only the paths, such as "dialogues/chapter_2.json". The documents follow below under the
  // same two names, and a chapter added here needs its document there.
  for (const char* chapter : {"chapter_2", "chapter_3"}) {
    manifest.set("chapter_dialogues", chapter, std::string("dialogues/") + chapter + ".json");
  }
  Value bundle = finished(builder, manifest);
  // Has to wait until now, because finished() makes a new object that has no place for chapter
  // dialogues.
  bundle.set("chapter_dialogues", "chapter_2", parsed(kChapterDialogue));
  bundle.set("chapter_dialogues", "chapter_3", parsed(kChapterDialogue));
  return bundle;
}

// The manifest decides what is written and where, with paths relative to root. A document in the
// bundle that the manifest does not list is left out, so both must be kept in step by whoever
// changes a bundle.
void SampleBundle::write(const Value& bundle, Files& files, const std::string& root) {
  const auto write_file = [&](const std::string& path, const Value& document) {
    const std::string whole = root + "/" + path;
    // Cuts at the last slash: "out/catalogs/maps.json" needs the folder "out/catalogs". There is
    // always a slash to find, since one was put after root, and for the manifest the folder is
    // root itself.
    files.make_folder(whole.substr(0, whole.rfind('/')));
    files.write(whole, Json::write_indented(document));
  };
  const Value manifest = bundle["manifest"];
  write_file("manifest.json", manifest);
  // The balance stands apart from the loop because the manifest gives it a single path and not an
  // object of names and paths.
  write_file(manifest.text("balance"), bundle["balance"]);
  // Within each part, the name in the manifest leads to the document and the value beside it to
  // the file. For the texts, "zh_cn" finds the strings, and "text/zh_cn.json" says where they go.
  for (const char* part : {"catalogs", "texts", "chapter_dialogues"}) {
    for (const auto& [name, path] : manifest[part].members()) {
      write_file(path.as_text(), bundle[part][name]);
    }
  }
}
