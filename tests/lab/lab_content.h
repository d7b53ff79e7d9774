/*
 * Holds a small chapter as one JSON literal and turns it into loaded content. The literal gives
 * what sets a definition apart; load() adds the common fields, sorts the definitions into catalogs
 * and hands them to the ContentDB with a manifest and one text. The definitions refer to each
 * other by id: the dungeon to its rooms, the rooms to encounters, the encounters to units. Tests
 * count on the exact figures, so a number changed here moves results there: the axe's
 * weapon_attack of 12, for one, is part of an expected attack of 22.
 */
#pragma once

#include "core/json.h"
#include "services/content/content_db.h"

// A small chapter for trial battles: a build of every kind, a dungeon and the first pursuer.
namespace lab_content {

// What a definition leaves out, it has as finished content of the first chapter.
constexpr char kDefinitions[] = R"json({
"units": [
  {"id": "unit_ch1_prince", "faction": "player", "tags": ["prince"], "max_hp": 84, "attack": 7, "agility": 4, "crit_rate": 500, "might": 4, "constitution": 4, "willpower": 4, "default_slot": {"row": "middle", "column": "center"}},
  {"id": "unit_ch1_partner_hearn", "faction": "ally", "tags": ["partner"], "source_kind": "partner", "acquisition": "hearn_partner_route", "max_hp": 60, "attack": 9, "default_slot": {"row": "back", "column": "left"}, "skill_priority": ["skill_ch1_hearn_precision_shot"]},
  {"id": "unit_ch1_partner_ailin", "faction": "ally", "tags": ["partner"], "source_kind": "partner", "acquisition": "ailin_partner_route", "max_hp": 56, "attack": 5, "default_slot": {"row": "back", "column": "left"}},
  {"id": "unit_ch1_hireling_archer", "faction": "player", "tags": ["hireling"], "source_kind": "hireling", "acquisition": "guild_hire", "max_hp": 40, "attack": 8, "default_slot": {"row": "back", "column": "right"}},
  {"id": "unit_ch1_goblin", "faction": "enemy", "tags": ["goblin"], "max_hp": 40, "attack": 10, "agility": 4, "default_slot": {"row": "front", "column": "left"}},
  {"id": "unit_ch1_pursuer_captain", "faction": "enemy", "tags": ["boss"], "boss_tag": true, "max_hp": 130, "attack": 15, "agility": 5, "default_slot": {"row": "middle", "column": "center"}}
],
"skills": [
  {"id": "skill_ch1_prince_deflect_counter", "source_kind": "learnable_skill", "acquisition": "initial_prince_skill", "type": "attack", "trigger_rule": {"op": "always"}, "target_rule": "enemy_any", "cooldown_actions": 3, "damage_type": "physical", "damage_formula": {"op": "stat", "key": "attack"}},
  {"id": "skill_ch1_prince_royal_thrust", "source_kind": "learnable_skill", "acquisition": "initial_prince_skill", "type": "attack", "trigger_rule": {"op": "always"}, "target_rule": "enemy_exposed", "cooldown_actions": 2, "damage_type": "physical", "damage_formula": {"op": "stat", "key": "attack"}},
  {"id": "skill_ch1_prince_lacerate", "source_kind": "learnable_skill", "acquisition": "guild_training", "type": "attack", "trigger_rule": {"op": "always"}, "target_rule": "enemy_exposed", "cooldown_actions": 2, "damage_type": "physical", "damage_formula": {"op": "stat", "key": "might"},
   "status_effects": [{"status": "bleed", "base_chance_bp": 10000, "stacks": 2, "duration_actions": 3, "snapshot_stat": "might", "refresh": "none"}]},
  {"id": "skill_ch1_prince_deep_cut", "source_kind": "learnable_skill", "acquisition": "goblin_skill_special_room", "type": "attack", "trigger_rule": {"op": "always"}, "target_rule": "enemy_exposed", "damage_type": "physical", "damage_formula": {"op": "stat", "key": "attack"}},
  {"id": "skill_ch1_prince_magic_bolt", "source_kind": "learnable_skill", "acquisition": "guild_training", "type": "attack", "trigger_rule": {"op": "always"}, "target_rule": "enemy_any", "cooldown_actions": 2, "damage_type": "magical", "damage_formula": {"op": "stat", "key": "willpower"}},
  {"id": "skill_ch1_hearn_precision_shot", "source_kind": "partner_skill", "type": "attack", "trigger_rule": {"op": "always"}, "target_rule": "enemy_any", "damage_type": "physical", "damage_formula": {"op": "stat", "key": "attack"}},
  {"id": "skill_ch1_hearn_precision_shot_enhanced", "source_kind": "partner_skill", "type": "attack", "trigger_rule": {"op": "always"}, "target_rule": "enemy_any", "damage_type": "physical", "damage_formula": {"op": "stat", "key": "attack"}}
],
"equipment": [
  {"id": "equipment_ch1_broken_royal_sword", "equipment_slot": "weapon", "acquisition_pools": ["initial"], "integer_modifiers": {"weapon_attack": 7}},
  {"id": "equipment_ch1_shadow_guard_leather", "equipment_slot": "armor", "acquisition_pools": ["initial"], "integer_modifiers": {"defense": 2}},
  {"id": "equipment_ch1_cord", "equipment_slot": "necklace", "acquisition_pools": ["wilderness", "bone"], "integer_modifiers": {"constitution": 2}},
  {"id": "equipment_ch1_ring", "equipment_slot": "ring", "acquisition_pools": ["wilderness"], "integer_modifiers": {"critical_rate_bp": 6000, "luck": 9}},
  {"id": "equipment_ch1_axe", "equipment_slot": "weapon", "acquisition_pools": ["goblin"], "integer_modifiers": {"weapon_attack": 12}},
  {"id": "equipment_ch1_sketch", "equipment_slot": "ring", "coverage": "draft"}
],
"upgrades": [
  {"id": "upgrade_ch1_might", "source_kind": "level_upgrade", "acquisition": "level_up", "max_level": 5, "integer_modifiers_by_level": [{"might": 2}], "combat_modifiers": [{"type": "first_direct_flat_reduction", "amount_by_level": [5, 9], "charges": 2}]},
  {"id": "upgrade_ch1_oath", "source_kind": "level_upgrade", "acquisition": "level_up", "max_level": 3, "unique_per_run": true},
  {"id": "upgrade_ch1_old_way", "source_kind": "level_upgrade", "acquisition": "level_up", "max_level": 3, "retired_from_new_pool": true},
  {"id": "upgrade_ch1_wide_cuts", "source_kind": "level_upgrade", "acquisition": "level_up", "max_level": 3, "required_skill_id": "skill_ch1_prince_lacerate"},
  {"id": "upgrade_ch1_desperate_last_stand", "source_kind": "level_upgrade", "acquisition": "level_up", "max_level": 1},
  {"id": "upgrade_ch1_goblin_end", "source_kind": "endpoint_passive", "acquisition": "goblin_endpoint", "max_level": 1, "integer_modifiers": {"max_hp_bonus_bp": 1000}},
  {"id": "upgrade_ch1_goblin_other_end", "source_kind": "endpoint_passive", "acquisition": "goblin_endpoint", "max_level": 1},
  {"id": "upgrade_ch1_bone_end", "source_kind": "endpoint_passive", "acquisition": "bone_endpoint", "max_level": 1, "integer_modifiers": {"willpower": 3}}
],
"artifacts": [
  {"id": "artifact_ch1_pebble", "acquisition_tier": "c", "acquisition": "wilderness_elite", "integer_modifiers": {"max_hp": 5}},
  {"id": "artifact_ch1_crown", "acquisition_tier": "b", "acquisition": "goblin_bone_boss", "integer_modifiers": {"defense": 1}},
  {"id": "artifact_ch1_seed", "acquisition_tier": "b", "acquisition": "magic_investigation"},
  {"id": "artifact_ch1_prototype", "acquisition_tier": "a", "acquisition_status": "lab_only", "acquisition": "nowhere"}
],
"services": [
  {"id": "service_ch1_base_train_might"}, {"id": "service_ch1_base_train_willpower"}
],
"dungeons": [
  {"id": "dungeon_ch1_goblin_camp", "endpoint_depth": 6, "room_pools_by_depth": {"1": ["room_ch1_gate", "room_ch1_hall", "room_ch1_gate"], "infinite": ["room_ch1_hall"]},
   "special_rooms": {"skill_room_ids": ["room_ch1_cell"]},
   "scaling": {"boss_fixed_floor": 6, "schedule": [{"floor_min": 1, "floor_max": 3, "stage": 0}, {"floor_min": 4, "floor_max": 6, "stage": 1}],
     "stage_profiles": [{"stage": 0, "max_hp_bp": 10000, "attack_bp": 10000, "defense_add": 0, "agility_bp": 10000}, {"stage": 1, "max_hp_bp": 11800, "attack_bp": 11200, "defense_add": 0, "agility_bp": 10400}]}}
],
"rooms": [
  {"id": "room_ch1_gate", "room_kind": "combat", "depth_minimum": 1, "depth_maximum": 2, "encounter_pool": [{"encounter_id": "encounter_ch1_patrol"}, {"encounter_id": "encounter_ch1_pack", "stage_minimum": 1}, {"encounter_id": ""}]},
  {"id": "room_ch1_hall", "room_kind": "elite", "fixed_battle_no_stage_scaling": true, "encounter_pool": [{"encounter_id": "encounter_ch1_pack", "stage_maximum": 1}]},
  {"id": "room_ch1_cell", "room_kind": "combat", "encounter_pool": [{"encounter_id": "encounter_ch1_patrol"}], "temporary_partner_unit_id": "unit_ch1_partner_hearn", "temporary_ally_locked_slot": {"row": "back", "column": "center"}}
],
"encounters": [
  {"id": "encounter_ch1_patrol", "battle_kind": "dungeon", "members": [{"stable_instance_id": "goblin_1", "unit_id": "unit_ch1_goblin", "position": {"row": "front", "column": "left"}}]},
  {"id": "encounter_ch1_pack", "battle_kind": "dungeon", "members": [
    {"stable_instance_id": "goblin_1", "unit_id": "unit_ch1_goblin", "position": {"row": "front", "column": "left"}},
    {"stable_instance_id": "goblin_2", "unit_id": "unit_ch1_goblin", "position": {"row": "front", "column": "right"}}]},
  {"id": "encounter_ch1_first_pursuer", "battle_kind": "boss", "members": [
    {"stable_instance_id": "enemy_pursuer_captain_001", "unit_id": "unit_ch1_pursuer_captain", "position": {"row": "middle", "column": "center"}}],
   "phase_rules": [{"phase": 2, "source_instance_id": "enemy_pursuer_captain_001", "trigger_hp_lte_bp": 5000, "require_source_alive": true, "preserve_locked_intent": false, "damage_bonus_bp": 1000, "speed_bonus_bp": 300,
     "reinforcement_variants": [
       {"required_flag": "first_pursuer_prepared", "required_value": false, "members": [
         {"stable_instance_id": "enemy_guard_001", "unit_id": "unit_ch1_goblin", "position": {"row": "front", "column": "left"}}]},
       {"required_flag": "first_pursuer_prepared", "required_value": true, "members": [
         {"stable_instance_id": "enemy_recruit_001", "unit_id": "unit_ch1_goblin", "position": {"row": "back", "column": "left"}}]}]}]}
]})json";

// Some definitions are there to be turned down, and tests count on that: the sketch is a draft,
// and the prototype is marked lab_only with an acquisition that no route offers. To complete them
// would take away errors which the audit has to report. The same holds for gaps such as the gate's
// depth_maximum of 2, without which a choice of that room at depth 4 might no longer fail. The
// function is inline because it is defined in a header, which more than one test file may include.
inline void load(ContentDB& content) {
  // Filled below to the shape that an export has as well, for example catalogs, units, definitions
  // and then the list. Tests walk down this path to edit a definition, so its names can't change
  // here alone.
  Value catalogs = Object{};
  // The name of a category becomes the name of its catalog as it stands. A new category in the
  // literal therefore needs no change in this loop, but a misspelt one would make a catalog of its
  // own and leave the right one short.
  for (const auto& [category, definitions] : Json::parse(kDefinitions).value.members()) {
    // Even an entry with nothing but an id becomes a whole definition:
    // service_ch1_base_train_might ends up with five fields, the id and the four that are added
    // here.
    for (const Value& written : definitions) {
      // These are what the audit looks for in a piece it accepts: enabled, formal, and of the
      // first chapter. The chapter also reaches the battles, since an encounter of chapter_1 is
      // fought by rules 3. The text_id is made from the id, so equipment_ch1_cord looks for
      // text_equipment_ch1_cord.
      Value definition = Object{{"chapter", "chapter_1"},
                                {"coverage", "formal"},
                                {"enabled", true},
                                {"text_id", "text_" + written.text("id")}};
      // After the common fields, so that what is written wins. The sketch says draft and stays
      // one; the other way round it would become formal, fill the ring slot and spoil the audit
      // test that expects the ring to be missing. A field is replaced whole and not merged.
      for (const auto& [name, value] : written.members()) definition.set(name, value);
      // Appends in the order of the literal, and nothing is merged or dropped here: an id written
      // twice would give two definitions.
      catalogs.push(category, "definitions", definition);
    }
  }
  // The key has to be the text_id made above, or the name isn't found. One text is enough, as the
  // audit test reads the display_name of the cord and compares it with this one. The other
  // definitions have a text_id too, but no entry here; a test that wants their name has to add it.
  const Value strings = Object{{"text_equipment_ch1_cord", "一根绳"}};
  // The default_locale and the key under texts are both zh_cn and have to stay alike, since the
  // string lies under that key. Tests that need other content export this bundle, change it and
  // load it again by the same call, so they start from what is put together here. The balance
  // section is there but holds nothing; the builds to be measured come from the bundle that a test
  // hands to the runner.
  content.load_unchecked(
      Object{{"manifest", Object{{"content_version", "sample-1"}, {"default_locale", "zh_cn"}}},
             {"catalogs", catalogs},
             {"texts", Object{{"zh_cn", Object{{"strings", strings}}}}},
             {"balance", Object{}}});
}

}  // namespace lab_content
