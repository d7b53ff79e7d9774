#include "check_content/lint/content_lint.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "core/disk_files.h"
#include "core/json.h"
#include "core/testing/changed.h"
#include "core/testing/test_host.h"
#include "services/content/content_files.h"

namespace {

// What the search finds in a bundle, a line for each. It looks for everything each time; only those
// findings are told whose codes begin with one of the kinds.
std::string findings(const Value& bundle, std::initializer_list<std::string_view> kinds) {
  ContentDB content;
  content.load_unchecked(bundle);
  std::string found;
  for (const Value& error : ContentLint::run(content)) {
    for (const std::string_view kind : kinds) {
      if (!error.text("code").starts_with(kind)) continue;
      found += error.text("path") + " " + error.text("message") + "\n";
    }
  }
  return found;
}

// A bundle of nothing but these definitions, given as an object of arrays by category, and the
// conversations of a chapter, as the object that they are.
Value bundle_of(const char* definitions) {
  const Json::Parsed parsed = Json::parse(definitions);
  EXPECT_TRUE(parsed.ok) << parsed.error << " in " << definitions;
  Value bundle = Object{};
  for (const auto& [category, list] : parsed.value.members()) {
    if (list.is_object()) {
      bundle.set("chapter_dialogues", category, list);
    } else {
      bundle.set("catalogs", category, "definitions", list);
    }
  }
  return bundle;
}

// Each row has a few definitions, with all that is found there of a kind.
TEST(ContentLint, FindsWhatPlayWouldNotSurvive) {
  const struct {
    const char* kind;
    const char* definitions;
    const char* expected;
  } kCases[] = {
      {"lost_id",
       R"({"services": [{"id": "service_a", "hire_unit_id": "unit_x"}, {"id": "service_b", "hire_unit_id": ""},
                        {"id": "service_c", "service_kind": "hire"}],
           "upgrades": [{"id": "upgrade_a", "required_skill_id": "skill_x", "required_upgrade_id": "upgrade_x"}],
           "dungeons": [{"id": "dungeon_a", "floor_budget_v2": {"neutral_room_id": "room_x"}}]})",
       "dungeon_a.floor_budget_v2.neutral_room_id 'room_x' is no definition of rooms.\n"
       "service_a.hire_unit_id 'unit_x' is no definition of units.\n"
       "service_c.hire_unit_id There is nobody to hire.\n"
       "upgrade_a.required_skill_id 'skill_x' is no definition of skills.\n"
       "upgrade_a.required_upgrade_id 'upgrade_x' is no definition of upgrades.\n"},
      {"idle_field",
       R"({"services": [{"id": "service_a", "usage_limit": 1, "random_attribute_pol": ["might"]}],
           "rooms": [{"id": "room_a", "reward_profile": {"equipment_chance_bp": 1200, "gold_max": 3},
                      "scenes": [{"options": [{"id": "wake", "tiem_cost": 1, "victory_effects": [
                          {"type": "add_immediate_xp", "amount": 4}, {"type": "heal_prince_bp", "amuont_bp": 4}]}]}]}],
           "chapter_3": {"definitions": [{"id": "talk", "choices": [{"choice_id": "GO", "shoes": "both"}]}]}})",
       "chapter_dialogues.chapter_3.definitions[0].choices[0].shoes Nobody reads 'shoes' here. "
       "What "
       "is read stands in known_fields.cpp.\n"
       "room_a.reward_profile.equipment_chance_bp Nobody reads 'equipment_chance_bp' here: "
       "'equipment_quality_bp' may be meant. What is read stands in known_fields.cpp.\n"
       "room_a.scenes[0].options[0].tiem_cost Nobody reads 'tiem_cost' here: 'time_cost' may be "
       "meant. What is read stands in known_fields.cpp.\n"
       "room_a.scenes[0].options[0].victory_effects[0] After a battle 'add_immediate_xp' gives "
       "nothing: the room's reward_profile pays.\n"
       "room_a.scenes[0].options[0].victory_effects[1].amount_bp Without 'amount_bp' this does "
       "nothing.\n"
       "room_a.scenes[0].options[0].victory_effects[1].amuont_bp Nobody reads 'amuont_bp' here: "
       "'amount_bp' may be meant. What is read stands in known_fields.cpp.\n"
       "service_a.random_attribute_pol Nobody reads 'random_attribute_pol' here: "
       "'random_attribute_pool' may be meant. What is read stands in known_fields.cpp.\n"},
      {"lost_text",
       R"({"events": [{"id": "event_a", "choices": [{"id": "go", "success_text_id": "text_gone"}]}],
           "rooms": [{"id": "room_a", "room_kind": "event", "options": [{"id": "sit", "result_text_id": "text_sat"}],
                      "scenes": [{"options": [{"id": "sit"}, {"id": "fight", "battle_encounter_id": "encounter_a"}]}]}],
           "services": [{"id": "service_a", "other_result_text_ids": ["text_burnt"], "random_attribute_pool": ["might"]}],
           "chapter_2": {"definitions": [{"id": "talk", "response_variants": [{"text_id": "text_hello"}]}]}})",
       "chapter_dialogues.chapter_2.definitions[0].response_variants[0].text_id No catalog has the "
       "text 'text_hello'.\n"
       "event_a.choices[0].success_text_id No catalog has the text 'text_gone'.\n"
       "event_a Nothing tells what comes of the answer 'go'.\n"
       "room_a.options[0].result_text_id No catalog has the text 'text_sat'.\n"
       "room_a.scenes[0] Nothing tells what comes of the answer 'fight'.\n"
       "service_a.other_result_text_ids[0] No catalog has the text 'text_burnt'.\n"
       "service_a No catalog has the text 'text_cook_dish_might'.\n"},
      {"unmet",
       R"({"rooms": [{"id": "room_a", "room_kind": "combat"}, {"id": "room_b", "room_kind": "combat", "depth_minimum": 7},
                     {"id": "room_c", "room_kind": "event"}, {"id": "room_d", "room_kind": "event", "benefit_room": true},
                     {"id": "room_e", "room_kind": "event"}],
           "dungeons": [{"id": "dungeon_a", "room_ids": ["room_a", "room_b", "room_c", "room_d", "room_e"],
                         "room_pools_by_depth": {"2": ["room_a", "room_b", "room_c", "room_d"]}, "search_room_id": "room_e"}],
           "skills": [{"id": "skill_a", "source_kind": "learnable_skill"}, {"id": "skill_b", "source_kind": "learnable_skill"}],
           "artifacts": [{"id": "artifact_a"}, {"id": "artifact_b", "starting_pool_enabled": true}],
           "equipment": [{"id": "equipment_a", "acquisition_minimum_floor": 9}],
           "services": [{"id": "service_a", "teaches": "skill_b", "required_skill_id": "skill_a"}]})",
       "artifact_a Nobody can come by this.\n"
       "dungeon_a.room_ids[1] 'room_b' stands on no floor that players reach.\n"
       "dungeon_a.room_ids[2] 'room_c' stands on no floor that players reach.\n"
       "equipment_a.acquisition_minimum_floor Hardly anybody comes down so far.\n"
       "skill_a Nobody can come by this.\n"},
      {"unsaid_effect",
       R"({"equipment": [{"id": "equipment_a", "combat_modifiers": [{"type": "lifesteal"}, {"type": "summon_limit_bonus"}]}],
           "skills": [{"id": "skill_a", "target_rule": "enemy_tallest", "trigger_rule": {"op": "always"},
                       "battle_effects": [{"type": "remove_status", "status": "weak"}, {"type": "dance"}]}]})",
       "equipment_a No sentence tells what 'lifesteal' does.\n"
       "skill_a.battle_effects[1] No sentence tells what 'dance' does.\n"
       "skill_a No player text names 'enemy_tallest'.\n"},
      {"lost_arrival",
       R"({"events": [{"id": "event_a", "weight": 0}, {"id": "event_b"}, {"id": "event_c", "weight": 1},
                      {"id": "event_d", "priority": 2}],
           "maps": [{"id": "map_a", "arrival_random_ids": ["event_a", "event_b", "event_c", "event_d"]},
                    {"id": "map_b", "mandatory_event_ids": ["event_a", "event_c", "event_c"]}]})",
       "map_a.arrival_random_ids[0] 'event_a' weighs nothing, and neither does another.\n"
       "map_a.arrival_random_ids[1] 'event_b' weighs nothing, and neither does another.\n"
       "map_b.mandatory_event_ids[1] 'event_c' is there twice, so nothing can be drawn.\n"
       "map_b.mandatory_event_ids[2] 'event_c' is there twice, so nothing can be drawn.\n"},
      {"lost_place",
       R"({"maps": [{"id": "map_ch1_temporary_base", "travel_edges": [{"map_id": "map_ch1_wilderness_depths"}]},
                    {"id": "map_ch1_wilderness_depths"}, {"id": "map_ch2_mill"}, {"id": "map_ch2_relay"},
                    {"id": "map_ch2_town", "travel_edges": [{"map_id": "map_ch2_relay"}]},
                    {"id": "map_ch3_dragon_valley"}, {"id": "map_ch3_final_throne"}]})",
       "map_ch1_wilderness_depths.travel_edges No road leads back from here to "
       "'map_ch1_temporary_base'.\n"
       "map_ch2_mill No chapter has this place, so nobody can go there: name it in "
       "chapter_context.h.\n"
       "map_ch2_town.travel_edges No road leads here from 'map_ch2_relay'.\n"},
      {"lost_talk",
       R"({"chapter_2": {"definitions": [{"id": "a", "allowed_locations": ["map_b"]}, {"id": "b"}, {"id": "c"}],
             "world_events": [
             {"trigger": "arrival_random", "location_id": "map_a", "dialogue_root": "a"},
             {"trigger": "day_start", "dialogue_root": "b"}, {"trigger": "manual", "dialogue_root": "b"}],
             "objects": [{"id": "pedlar"}]}})",
       "chapter_dialogues.chapter_2.c Nobody ever says this: no person, event, room or answer "
       "leads here.\n"
       "chapter_dialogues.chapter_2.objects[0] Nobody ever sees 'pedlar': who is where in this "
       "chapter stands in player_interaction_projection.cpp.\n"
       "chapter_dialogues.chapter_2.world_events[0].location_id 'a' is never said there.\n"
       "chapter_dialogues.chapter_2.world_events[0].selection_weight What weighs nothing cannot be "
       "drawn.\n"
       "chapter_dialogues.chapter_2.world_events[1].dialogue_root Another event leads to 'b' too, "
       "and forbids it elsewhere.\n"
       "chapter_dialogues.chapter_2.world_events[2].dialogue_root Another event leads to 'b' too, "
       "and forbids it elsewhere.\n"},
      {"unknown_",
       R"({"events": [{"id": "event_a", "trigger_conditions": [
             {"op": "has_flag", "key": "fake_medicine"}, {"op": "has_flag", "key": "goblin_unlocked"},
             {"op": "compare", "left": {"op": "stat", "key": "gold"}, "right": {"op": "stat", "key": "silver"}}]}],
           "services": [{"id": "service_a", "availability_conditions": [{"op": "has_flag", "key": "fake_medicine"}]}],
           "encounters": [{"id": "encounter_a", "phase_rules": [{"reinforcement_variants": [
             {"required_flag": "first_pursuer_prepared"}, {"required_flag": "prepared"}]}]}]})",
       "encounter_a.phase_rules[0].reinforcement_variants[1].required_flag No battle has the flag "
       "'prepared'.\n"
       "event_a.trigger_conditions[1] No flag 'goblin_unlocked' is ever set here.\n"
       "service_a.availability_conditions[0] No flag 'fake_medicine' is ever set here.\n"
       "event_a.trigger_conditions[2].right There is no stat 'silver' here, so this can never be "
       "worked out.\n"},
      {"unknown_",
       R"({"skills": [
             {"id": "skill_a", "reaction": true, "trigger_rule": {"op": "stat", "key": "target_hp"},
              "damage_formula": {"op": "stat", "key": "target_hp"}},
             {"id": "skill_b", "trigger_rule": {"op": "has_flag", "key": "protected_enemy_exists"},
              "battle_effects": [{"formula": {"op": "stat", "key": "protected_enemy_exists"}}]}]})",
       "skill_a.trigger_rule There is no stat 'target_hp' here, so this can never be worked out.\n"
       "skill_b.battle_effects[0].formula There is no stat 'protected_enemy_exists' here, so this "
       "can never be worked out.\n"},
      {"idle_word",
       R"({"equipment": [{"id": "equipment_a", "integer_modifiers": {"defence": 1, "defense": 1, "attack": 1},
             "acquisition_pools": ["guild", "attic", "wildernes"], "combat_modifiers": [{"target_tags_any": ["boss", "gobblin"]}]}],
           "rooms": [{"id": "room_a", "reward_profile": {"equipment_pool_tag": "attic"}}],
           "units": [{"id": "unit_a", "tags": ["goblin"], "passives": [{"other_tag": "goblin"}, {"other_tag": "golbin"}]}],
           "upgrades": [{"id": "upgrade_a", "source_kind": "level_upgrad", "integer_modifiers_by_level": [{"mihgt": 1}]},
                        {"id": "upgrade_b", "source_kind": "level_upgrade", "integer_modifiers": {"max_hp_bonus_bp": 1}}]})",
       "equipment_a.acquisition_pools[2] Nobody asks for 'wildernes', so it counts for nothing.\n"
       "equipment_a.combat_modifiers[0].target_tags_any[1] Nobody asks for 'gobblin', so it counts "
       "for nothing.\n"
       "equipment_a.integer_modifiers.attack The prince has no 'attack', so it counts for "
       "nothing.\n"
       "equipment_a.integer_modifiers.defence The prince has no 'defence', so it counts for "
       "nothing.\n"
       "unit_a.passives[1].other_tag Nobody asks for 'golbin', so it counts for nothing.\n"
       "upgrade_a.integer_modifiers_by_level[0].mihgt The prince has no 'mihgt', so it counts for "
       "nothing.\n"
       "upgrade_a.source_kind Nobody asks for 'level_upgrad', so it counts for nothing.\n"},
      {"broken_modifier",
       R"({"upgrades": [
             {"id": "upgrade_a", "max_level": 2, "combat_modifiers": [
               {"type": "summon_limit_bonus", "skill_scope": "all_summon", "amount_by_level": [1, -1, -2]}]},
             {"id": "upgrade_b", "combat_modifiers": [{"type": "summon_limit_bonus", "skill_scope": "all_summon"}]}]})",
       "upgrade_a.combat_modifiers[0] At level 2.amount: Modifier numeric field must be a "
       "non-negative integer.\n"
       "upgrade_b.combat_modifiers[0] At level 1.amount: Required combat modifier field is "
       "missing.\n"},
      {"dead_end",
       R"({"events": [
             {"id": "event_a", "choices": [{"time_cost": 1}, {"gold_cost": 1}, {"required_dungeon_unlocked": "bone"}]},
             {"id": "event_b", "choices": [{"success_effects": [
               {"type": "set_flag", "key": "fake_medicine", "value": true},
               {"type": "add_int", "key": "gold", "value": {"op": "const", "value": 5}},
               {"type": "add_int", "key": "fake_medicine", "value": {"op": "const", "value": 5}},
               {"type": "add_int", "key": "current_day", "value": {"op": "const", "value": 1}},
               {"type": "set_value", "key": "prince_max_hp", "value": {"op": "const", "value": 99}}]}]},
             {"id": "event_c", "choices": [{"id": "lift", "check_type": "might", "check_difficulty": "none"}]}],
           "dungeons": [{"id": "dungeon_a", "chapter": "chapter_1", "special_room_pool_ids": []},
                        {"id": "dungeon_b", "chapter": "chapter_2", "special_room_pool_ids": []}],
           "services": [{"id": "service_ch1_guild_artifact_shop", "service_kind": "artifact_shop"},
                        {"id": "service_ch2_artifact_shop", "service_kind": "artifact_shop", "usage_limit": 1}],
           "rooms": [{"id": "room_a", "options": [
             {"id": "Lift", "check_type": "might", "check_difficulty": "easy"},
             {"id": "Leave", "check_type": "none", "check_difficulty": "none"}]},
                     {"id": "room_b", "options": [{"id": "wait", "time_cost": 2}, {"id": "leave"}],
                      "scenes": [{"options": [{"id": "wait"}]}]}]})",
       "dungeon_b.special_room_pool_ids 'service_ch2_artifact_shop' is not there at any time and "
       "for "
       "nothing, so no black market can be entered.\n"
       "event_a.choices No choice is free of time, gold and an unlocked dungeon.\n"
       "event_b.choices[0].success_effects[2].key 'add_int' cannot change 'fake_medicine' in an "
       "event.\n"
       "event_b.choices[0].success_effects[3].key 'add_int' cannot change 'current_day' in an "
       "event.\n"
       "event_b.choices[0].success_effects[4].key 'set_value' cannot change 'prince_max_hp' in an "
       "event.\n"
       "event_c.choices[0].check_difficulty An attribute is tested here, so 'check_difficulty' "
       "cannot be \"none\".\n"
       "room_a.options[0].id Nothing can be tested under the id 'Lift'.\n"
       "room_b.scenes[0] Everything that one can do here takes time.\n"},
      {"fast_growth",
       R"({"services": [
             {"id": "service_a", "service_kind": "attribute_training", "usage_group": "yard", "usage_limit": 1},
             {"id": "service_b", "service_kind": "attribute_training", "usage_group": "yard", "usage_limit": 1},
             {"id": "service_c", "service_kind": "meal"},
             {"id": "service_d", "service_kind": "meal", "random_attribute_pool": ["might"], "usage_limit": 1},
             {"id": "service_e", "service_kind": "meal", "random_attribute_pool": ["might"], "usage_limit": 1},
             {"id": "service_f", "service_kind": "attribute_training", "chapter": "chapter_2"}]})",
       "service_e The prince could grow more than once a day, and his run not be saved.\n"
       "service_f The prince could grow more than once a day, and his run not be saved.\n"},
      {"stuck_level_up",
       R"({"upgrades": [
             {"id": "a", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 9},
             {"id": "b", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 9},
             {"id": "c", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 9},
             {"id": "d", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 9},
             {"id": "e", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 3},
             {"id": "f", "coverage": "formal", "source_kind": "level_upgrade", "required_skill_id": "x", "selection_weight": 0}],
           "skills": [{"id": "skill_a"}, {"id": "skill_b"}, {"id": "skill_c", "build_tags": [], "attribute_tags": []}],
           "rooms": [{"id": "room_a", "options": [{"room_success_effects": [
             {"type": "grant_immediate_skill", "skill_id": "skill_b", "fallback_skill_id": "skill_c"}]}]}]})",
       "f.selection_weight Level-ups fail over an upgrade whose 'selection_weight' is 0.\n"
       "skill_b.attribute_tags Level-ups fail for a prince who has learned a skill without "
       "'attribute_tags'.\n"
       "skill_b.build_tags Level-ups fail for a prince who has learned a skill without "
       "'build_tags'.\n"
       "upgrades From level 14 on there may be fewer than four to choose from.\n"},
      {"empty_pool",
       R"({"equipment": [
             {"id": "equipment_a", "rarity": "common", "equipment_slot": "ring", "acquisition_pools": ["wilderness"]},
             {"id": "equipment_b", "rarity": "common", "equipment_slot": "ring", "acquisition_pools": ["ruins"], "acquisition_minimum_floor": 3},
             {"id": "equipment_c", "rarity": "rare", "equipment_slot": "ring", "acquisition_pools": ["lair"]}],
           "rooms": [
             {"id": "room_a", "reward_profile": {"equipment_count": 1}},
             {"id": "room_b", "reward_profile": {"equipment_count": 1, "equipment_pool_tag": "ruins"}},
             {"id": "room_c", "depth_minimum": 3, "reward_profile": {"equipment_count": 1, "equipment_pool_tag": "ruins"}},
             {"id": "room_d", "reward_profile": {"equipment_pool_tag": "lair"}, "options": [
               {"room_success_effects": [{"type": "grant_pending_equipment"}, {"type": "roll_equipment_or_ambush"}]},
               {"search_profile": {"equipment_pool_tag": "ruins"}}]},
             {"id": "room_e", "options": [{"room_success_effects": [
               {"type": "grant_pending_equipment", "slot_filter": ["ring"]},
               {"type": "grant_pending_equipment", "slot_filter": ["armor"]},
               {"type": "grant_pending_artifact_pool"}]}]}]})",
       "room_b.reward_profile No common equipment is there to be drawn from 'ruins'.\n"
       "room_d.options[0].room_success_effects[0] No common equipment is there to be drawn from "
       "'lair'.\n"
       "room_d.options[1].search_profile No common equipment is there to be drawn from 'ruins'.\n"
       "room_e.options[0].room_success_effects[1] No common equipment is there to be drawn from "
       "'wilderness'.\n"
       "room_e.options[0].room_success_effects[2] The room has no artifacts to give.\n"},
  };
  for (const auto& test : kCases) {
    EXPECT_EQ(findings(bundle_of(test.definitions), {test.kind}), test.expected);
  }
}

// Each row is one change to sound definitions, with the battles that it spoils.
TEST(ContentLint, FindsBattlesThatCannotBegin) {
  const Value sound = ContentFiles::read(DiskFiles("tests"), "fixtures/builds", true)["bundle"];
  EXPECT_EQ(findings(sound, {"broken_battle"}), "");
  const struct {
    const char* way;
    const char* value;
    const char* expected;
  } kCases[] = {
      {"encounters.definitions.1.phase_rules.0.source_instance_id", R"("nobody")",
       "encounter_ch1_chief No battle begins with this: Phase source is not an initial member. "
       "(encounter.phase_rules[0].source_instance_id)\n"},
      {"units.definitions.3.passives", R"([{"type": "first_direct_flat_reduction"}])",
       "unit_ch1_hireling_archer No battle begins with this: required modifier field is missing "
       "(teams.player[0].passives.first_direct_flat_reduction_00.amount)\n"},
      {"skills.definitions.5.max_uses_per_battle", "1",
       "encounter_ch1_chief No battle begins with this: bounded skills require rules5 and a "
       "positive integer "
       "(summon_blueprints.unit_ch1_goblin.skills.skill_ch1_stab.max_uses_per_battle)\n"
       "encounter_ch1_patrol No battle begins with this: bounded skills require rules5 and a "
       "positive integer (teams.enemy[0].skills.skill_ch1_stab.max_uses_per_battle)\n"},
      {"skills.definitions.8",
       R"({"id": "skill_ch1_shield", "battle_effects": [{"type": "grant_shield"}],
        "trigger_rule": {"op": "always"}})",
       "skill_ch1_shield No battle begins with this: new support effects require rules5 "
       "(teams.player[0].skills.skill_ch1_shield.battle_effects)\n"},
      {"skills.definitions.8",
       R"({"id": "skill_ch1_dance", "battle_effects": [{"type": "dance"}], "trigger_rule": {"op": "always"}})",
       "skill_ch1_dance.battle_effects[0] No battle hears of 'dance': skill_snapshots.cpp leaves "
       "it "
       "out.\n"},
  };
  for (const auto& test : kCases) {
    const Value broken =
        changed(sound, std::string("catalogs.") + test.way, Json::parse(test.value).value);
    EXPECT_EQ(findings(broken, {"broken_battle"}), test.expected);
  }
}

TEST(ContentLint, KnowsWhatConversationsCanAskFor) {
  Value bundle = bundle_of(R"({
    "maps": [{"id": "map_a"}],
    "rooms": [{"id": "room_a", "options": [{"type": "set_flag", "key": "bell_rung"}]}]})");
  bundle.set("manifest", "dialogue", "journal",
             Json::parse(R"([
      {"op": "has_flag", "key": "goblin_unlocked"}, {"op": "has_flag", "key": "at_location_map_a"},
      {"op": "has_flag", "key": "gray_wolf_rescued"}, {"op": "has_flag", "key": "bell_rung"},
      {"op": "has_flag", "key": "at_location_map_b"}])")
                 .value);
  EXPECT_EQ(findings(bundle, {"unknown_"}),
            "manifest.dialogue.journal[4] No flag 'at_location_map_b' is ever set here.\n");
}

TEST(ContentLint, FindsPeopleWhoAreNowhere) {
  Value bundle = bundle_of("{}");
  bundle.set("manifest", "dialogue",
             Json::parse(R"({
      "speakers": {"speaker_a": {}, "speaker_b": {}, "speaker_c": {}},
      "placements": [{"speaker_id": "speaker_a"}], "bindings": {"event_a": "speaker_c"}})")
                 .value);
  EXPECT_EQ(findings(bundle, {"lost_talk"}),
            "manifest.dialogue.speakers.speaker_b Nobody ever meets 'speaker_b': one of the "
            "placements must name him.\n");
}

TEST(ContentLint, FindsWhatWasRenamedThatPlayersMayHold) {
  TestHost world;
  world.resources.make_folder("content");
  world.resources.write("content/published_ids.json",
                        R"({"artifacts": ["artifact_a", "artifact_b"], "maps": ["map_a"]})");
  const std::string found = findings(
      bundle_of(R"({"artifacts": [{"id": "artifact_a"}, {"id": "artifact_c"}]})"), {"renamed_id"});
  EXPECT_TRUE(found.starts_with("artifact_b This was published")) << found;
  EXPECT_NE(found.find("\nmap_a This was published"), found.npos) << found;
  EXPECT_EQ(std::ranges::count(found, '\n'), 2) << found;
}

TEST(ContentLint, FindsWhatTheProgramMisses) {
  TestHost world;
  for (const char* folder : {"src/a", "src/testing", "content/text", "content/localization"}) {
    world.resources.make_folder(folder);
  }
  world.resources.write("src/a/b.cpp", R"(
      show("text_lost_word"); has("text_id"); show("text_here_too"); go("map_ch1_camp");
      go("map_ch1_lost"); go("map_ch2_later"); go("map_ch1_"); meet("unit_ch1_nobody"); go("dungeon_ch1_validation_hall");)");
  world.resources.write("src/a/c.cpp", R"(show("text_code_a_" + key); show_one("0123456789ab");)");
  world.resources.write("src/a/texts.h", R"(constexpr char kLeft[] = "text_days_left";)");
  world.resources.write("src/a/d.cpp", R"(
      fill(PlayerText::text(kLeft), {days(a, b)}); fill(PlayerText::text(kLeft), {days, "a, b"});
      fill(text("text_here_too"),
           {}); show(kLeft, {"a", "b"});)");
  world.resources.make_folder("src/ui_dev");
  world.resources.write("src/ui_dev/player_text_registry.json",
                        R"({"entries": {"camp": {"text": "营地"}, "gate": {"text": "城门"}}})");
  world.resources.write("src/testing/c.cpp", R"(show("text_made_up");)");
  world.resources.write(
      "content/text/code_zh_cn.json",
      R"({"strings": {"text_here_too": "第%d天", "text_days_left": "还剩%d", "text_marks": "%s（%s）"}})");
  world.resources.write("content/localization/en.json",
                        R"({"strings": {"第%d天": "Day", "营地": "Camp", "还剩%d": "%d left"}})");
  const Value bundle = Json::parse(R"({
    "manifest": {"scope": {"chapter": "chapter_1"}, "balance": "rules.json",
                 "catalogs": {"events": "catalogs/events.json"}, "texts": {"zh_cn": "text/zh_cn.json"}},
    "balance": {"meta_cycle": {"attribute_price_base": 1, "attribute_price_numerator": 1,
      "attribute_price_denominator": 1, "time_price_base": 1, "time_price_numerator": 1,
      "time_price_denominator": 1, "reset_cost": 0, "reroll_cost": 0, "candidate_increment": 1,
      "base_candidates": 3, "pursuer_traits": []}, "revision_v6": {"levels_per_time_point": 0, "death_time_cost": 8, "meta_time_per_level": 1,
      "shop_daily_count": 4, "hunter_chance_bp": 1, "doctor_chance_bp": 1, "doctor_attack_gain": 1,
      "doctor_health_gain": 4, "equipment_sell_prices": {"common": 3, "uncommon": 6, "rare": 12}}},
    "catalogs": {"maps": {"definitions": [{"id": "map_ch1_camp", "text_id": "text_camp", "lead_text_id": "text_left"}]}},
    "chapter_dialogues": {"chapter_2": {"definitions": [{"speaker": "营地"}, {"speaker": "守卫"}]}},
    "texts": {"zh_cn": {"strings": {"text_camp": "营地", "text_left": "还剩%d", "text_odd": "古怪"}}}})")
                           .value;
  EXPECT_EQ(
      findings(bundle, {"no_", "wrong_placeholders"}),
      "chapter_dialogues.chapter_2.definitions[0].speaker '守卫' has no English form.\n"
      "player_text_registry.entries.gate.text '城门' has no English form.\n"
      "texts.code_zh_cn.strings.text_marks '%s（%s）' has no English form.\n"
      "texts.zh_cn.strings.text_odd '古怪' has no English form.\n"
      "text_code_a_0123456789ab src/a/c.cpp shows this text, which no catalog has.\n"
      "text_lost_word src/a/b.cpp shows this text, which no catalog has.\n"
      "map_ch1_camp.lead_text_id Nothing fills the placeholders of '还剩%d' here.\n"
      "text_days_left src/a/d.cpp fills 2 words into '还剩%d'.\n"
      "text_here_too src/a/d.cpp fills 0 words into '第%d天'.\n"
      "texts.code_zh_cn.strings.text_here_too '第%d天' and 'Day' have different placeholders.\n");
  EXPECT_EQ(findings(bundle, {"lost_id"}),
            "map_ch1_lost src/a/b.cpp names this, but it is no definition of maps.\n");
  EXPECT_EQ(findings(bundle, {"missing_setting"}),
            "balance.meta_cycle.pursuer_traits 'pursuer_traits' must list traits with an id and a "
            "name.\n"
            "balance.revision_v6.equipment_sell_prices.rare A 'rare' piece must sell for 1 to 9 "
            "gold.\n"
            "balance.revision_v6.karl_chance_bp 'karl_chance_bp' must be an integer from 0 on.\n"
            "balance.revision_v6.levels_per_time_point 'levels_per_time_point' must be a positive "
            "integer.\n"
            "manifest.balance Rules read 'balance' from balance.json.\n");
}

TEST(ContentLint, BuildsTheFloorsOfEveryDungeon) {
  Value bundle = ContentFiles::read(DiskFiles("tests"), "fixtures/floors", true)["bundle"];
  EXPECT_EQ(findings(bundle, {"broken_floor"}), "");
  // One that a floor draws for all its battles must be no elite.
  Value bundle_of_elites = bundle;
  const Value list = bundle["catalogs"]["rooms"]["definitions"];
  for (size_t i = 0; i < list.size(); ++i) {
    if (list[i].text("room_kind") != "combat") continue;
    bundle_of_elites.set("catalogs", "rooms", "definitions", i, "counts_toward_elite_cap", true);
  }
  EXPECT_NE(findings(bundle_of_elites, {"broken_floor"}).find("three times"), std::string::npos);
  // Without its battles no dungeon can be built.
  Value rooms = Value::array();
  for (const Value& room : bundle["catalogs"]["rooms"]["definitions"]) {
    if (room.text("room_kind") != "combat") rooms.push(room);
  }
  bundle.set("catalogs", "rooms", "definitions", rooms);
  EXPECT_NE(findings(bundle, {"broken_floor"}), "");
}

}  // namespace
