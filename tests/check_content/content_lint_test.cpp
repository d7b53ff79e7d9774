#include "check_content/lint/content_lint.h"

#include <gtest/gtest.h>

#include "core/disk_files.h"
#include "core/json.h"
#include "core/testing/test_host.h"
#include "services/content/content_files.h"

namespace {

// Each row is a little content with all that a search finds there.
TEST(ContentLint, FindsWhatPlayWouldNotSurvive) {
  using Find = void (*)(const ContentDB&, Value&);
  const struct {
    Find find;
    const char* category;
    const char* definitions;
    const char* expected;
  } kCases[] = {
      {&ContentLint::find_lost_ids, "services",
       R"([{"id": "service_a", "hire_unit_id": "unit_x"}, {"id": "service_b", "hire_unit_id": ""},
           {"id": "service_c", "service_kind": "hire"}])",
       "service_a.hire_unit_id 'unit_x' is no definition of units.\n"
       "service_c.hire_unit_id There is nobody to hire.\n"},
      {&ContentLint::find_lost_ids, "dungeons",
       R"([{"id": "dungeon_a", "floor_budget_v2": {"neutral_room_id": "room_x"}}])",
       "dungeon_a.floor_budget_v2.neutral_room_id 'room_x' is no definition of rooms.\n"},
      {&ContentLint::find_unknown_names, "events",
       R"([{"id": "event_a", "trigger_conditions": [
             {"op": "has_flag", "key": "fake_medicine"}, {"op": "has_flag", "key": "goblin_unlocked"},
             {"op": "compare", "left": {"op": "stat", "key": "gold"}, "right": {"op": "stat", "key": "silver"}}]}])",
       "event_a.trigger_conditions[1] No flag 'goblin_unlocked' is ever set here.\n"
       "event_a.trigger_conditions[2].right There is no stat 'silver' here, so this can never be "
       "worked out.\n"},
      {&ContentLint::find_unknown_names, "services",
       R"([{"id": "service_a", "availability_conditions": [{"op": "has_flag", "key": "fake_medicine"}]}])",
       "service_a.availability_conditions[0] No flag 'fake_medicine' is ever set here.\n"},
      {&ContentLint::find_unknown_names, "skills",
       R"([{"id": "skill_a", "reaction": true, "trigger_rule": {"op": "stat", "key": "target_hp"},
            "damage_formula": {"op": "stat", "key": "target_hp"}},
           {"id": "skill_b", "trigger_rule": {"op": "has_flag", "key": "protected_enemy_exists"},
            "battle_effects": [{"formula": {"op": "stat", "key": "protected_enemy_exists"}}]}])",
       "skill_a.trigger_rule There is no stat 'target_hp' here, so this can never be worked out.\n"
       "skill_b.battle_effects[0].formula There is no stat 'protected_enemy_exists' here, so this "
       "can never be worked out.\n"},
      {&ContentLint::find_unknown_names, "encounters",
       R"([{"id": "encounter_a", "phase_rules": [{"reinforcement_variants": [
             {"required_flag": "first_pursuer_prepared"}, {"required_flag": "prepared"}]}]}])",
       "encounter_a.phase_rules[0].reinforcement_variants[1].required_flag No battle has the flag "
       "'prepared'.\n"},
      {&ContentLint::find_broken_modifiers, "upgrades",
       R"([{"id": "upgrade_a", "max_level": 2, "combat_modifiers": [
             {"type": "summon_limit_bonus", "skill_scope": "all_summon", "amount_by_level": [1, -1, -2]}]},
           {"id": "upgrade_b", "combat_modifiers": [{"type": "summon_limit_bonus", "skill_scope": "all_summon"}]}])",
       "upgrade_a.combat_modifiers[0] At level 2.amount: Modifier numeric field must be a "
       "non-negative integer.\n"
       "upgrade_b.combat_modifiers[0] At level 1.amount: Required combat modifier field is "
       "missing.\n"},
      {&ContentLint::find_early_skills, "skills",
       R"([{"id": "skill_a", "chapter": "chapter_2", "max_uses_per_battle": 1},
           {"id": "skill_b", "chapter": "chapter_3", "battle_effects": [{"type": "grant_shield"}]},
           {"id": "skill_c", "chapter": "chapter_1", "battle_effects": [{"type": "heal"}, {"type": "grant_shield"}]}])",
       "skill_a.max_uses_per_battle Battles count uses from chapter 3 on, but its chapter brings "
       "it earlier.\n"
       "skill_c.battle_effects[1] Battles know 'grant_shield' from chapter 3 on, but its chapter "
       "brings it earlier.\n"},
      {&ContentLint::find_dead_ends, "events",
       R"([{"id": "event_a", "choices": [{"time_cost": 1}, {"gold_cost": 1}, {"required_dungeon_unlocked": "bone"}]},
           {"id": "event_b", "choices": [{"success_effects": [
             {"type": "set_flag", "key": "fake_medicine"}, {"type": "add_int", "key": "fake_medicine"}]}]}])",
       "event_a.choices No choice is free of time, gold and an unlocked dungeon.\n"
       "event_b.choices[0].success_effects[1].key 'add_int' cannot change 'fake_medicine', so the "
       "event would never end.\n"},
      {&ContentLint::find_fast_growth, "services",
       R"([{"id": "service_a", "service_kind": "attribute_training", "usage_group": "yard", "usage_limit": 1},
           {"id": "service_b", "service_kind": "attribute_training", "usage_group": "yard", "usage_limit": 1},
           {"id": "service_c", "service_kind": "meal"},
           {"id": "service_d", "service_kind": "meal", "random_attribute_pool": ["might"], "usage_limit": 1},
           {"id": "service_e", "service_kind": "meal", "random_attribute_pool": ["might"], "usage_limit": 1},
           {"id": "service_f", "service_kind": "attribute_training", "chapter": "chapter_2"}])",
       "service_e The prince could grow more than once a day, and his run not be saved.\n"
       "service_f The prince could grow more than once a day, and his run not be saved.\n"},
      {&ContentLint::find_short_choices, "upgrades",
       R"([{"id": "a", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 9},
           {"id": "b", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 9},
           {"id": "c", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 9},
           {"id": "d", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 9},
           {"id": "e", "coverage": "formal", "source_kind": "level_upgrade", "max_level": 3},
           {"id": "f", "coverage": "formal", "source_kind": "level_upgrade", "required_skill_id": "x"}])",
       "upgrades From level 14 on there may be fewer than four to choose from.\n"},
  };
  for (const auto& test : kCases) {
    ContentDB content;
    content.load_unchecked(Object{
        {"catalogs",
         Object{{test.category, Object{{"definitions", Json::parse(test.definitions).value}}}}}});
    Value errors = Value::array();
    test.find(content, errors);
    std::string found;
    for (const Value& error : errors) {
      found += error.text("path") + " " + error.text("message") + "\n";
    }
    EXPECT_EQ(found, test.expected);
  }
}

TEST(ContentLint, FindsSkillsThatComeTooEarlyWithTheirOwners) {
  ContentDB content;
  content.load_unchecked(Json::parse(R"({"catalogs": {
    "encounters": {"definitions": [{"id": "encounter_a", "chapter": "chapter_1", "members": [{"unit_id": "unit_a"}]}]},
    "units": {"definitions": [{"id": "unit_a", "skill_priority": ["skill_call"]},
                              {"id": "unit_b", "skill_priority": ["skill_guard"]}]},
    "skills": {"definitions": [
      {"id": "skill_call", "chapter": "chapter_3", "summon_unit_id": "unit_b"},
      {"id": "skill_guard", "chapter": "chapter_3", "max_uses_per_battle": 1}]}}})")
                             .value);
  Value errors = Value::array();
  ContentLint::find_early_skills(content, errors);
  ASSERT_EQ(errors.size(), 1u);
  EXPECT_EQ(errors[0].text("path"), "skill_guard.max_uses_per_battle");
}

TEST(ContentLint, KnowsWhatConversationsCanAskFor) {
  ContentDB content;
  content.load_unchecked(Json::parse(R"({
    "catalogs": {"maps": {"definitions": [{"id": "map_a"}]},
                 "rooms": {"definitions": [{"id": "room_a", "options": [{"type": "set_flag", "key": "bell_rung"}]}]}},
    "manifest": {"dialogue": {"journal": [
      {"op": "has_flag", "key": "goblin_unlocked"}, {"op": "has_flag", "key": "at_location_map_a"},
      {"op": "has_flag", "key": "gray_wolf_rescued"}, {"op": "has_flag", "key": "bell_rung"},
      {"op": "has_flag", "key": "at_location_map_b"}]}}})")
                             .value);
  Value errors = Value::array();
  ContentLint::find_unknown_names(content, errors);
  ASSERT_EQ(errors.size(), 1u);
  EXPECT_EQ(errors[0].text("path"), "manifest.dialogue.journal[4]");
}

TEST(ContentLint, FindsRewardsWithNothingToDrawFrom) {
  ContentDB content;
  content.load_unchecked(Json::parse(R"({"catalogs": {
    "equipment": {"definitions": [
      {"id": "equipment_a", "rarity": "common", "equipment_slot": "ring", "acquisition_pools": ["wilderness"]},
      {"id": "equipment_b", "rarity": "common", "equipment_slot": "ring", "acquisition_pools": ["ruins"], "acquisition_minimum_floor": 3},
      {"id": "equipment_c", "rarity": "rare", "equipment_slot": "ring", "acquisition_pools": ["lair"]}]},
    "rooms": {"definitions": [
      {"id": "room_a", "reward_profile": {"equipment_count": 1}},
      {"id": "room_b", "reward_profile": {"equipment_count": 1, "equipment_pool_tag": "ruins"}},
      {"id": "room_c", "depth_minimum": 3, "reward_profile": {"equipment_count": 1, "equipment_pool_tag": "ruins"}},
      {"id": "room_d", "reward_profile": {"equipment_count": 1, "equipment_pool_tag": "lair"}},
      {"id": "room_e", "options": [{"room_success_effects": [
        {"type": "grant_pending_equipment", "slot_filter": ["ring"]},
        {"type": "grant_pending_equipment", "slot_filter": ["armor"]},
        {"type": "grant_pending_artifact_pool"}]}]}]}}})")
                             .value);
  Value errors = Value::array();
  ContentLint::find_empty_pools(content, errors);
  std::string paths;
  for (const Value& error : errors) paths += error.text("path") + "\n";
  EXPECT_EQ(paths,
            "room_b.reward_profile\nroom_d.reward_profile\n"
            "room_e.options[0].room_success_effects[1]\n"
            "room_e.options[0].room_success_effects[2]\n");
}

TEST(ContentLint, FindsTextsThatCannotBeShown) {
  TestHost world;
  for (const char* folder : {"src/a", "src/testing", "content/text", "content/localization"}) {
    world.resources.make_folder(folder);
  }
  world.resources.write("src/a/b.cpp",
                        R"(show("text_lost_word"); has("text_id"); show("text_here_too");)");
  world.resources.write("src/testing/c.cpp", R"(show("text_made_up");)");
  world.resources.write("content/text/code_zh_cn.json",
                        R"({"strings": {"text_here_too": "第%d天"}})");
  world.resources.write("content/localization/en.json",
                        R"({"strings": {"第%d天": "Day", "营地": "Camp", "还剩%d": "%d left"}})");
  ContentDB content;
  content.load_unchecked(Json::parse(R"({
    "catalogs": {"maps": {"definitions": [{"id": "map_a", "text_id": "text_camp", "lead_text_id": "text_left"}]}},
    "chapter_dialogues": {"chapter_2": {"definitions": [{"speaker": "营地"}, {"speaker": "守卫"}]}},
    "texts": {"zh_cn": {"strings": {"text_camp": "营地", "text_left": "还剩%d", "text_odd": "古怪"}}}})")
                             .value);
  Value errors = Value::array();
  ContentLint::find_text_gaps(content, errors);
  std::string found;
  for (const Value& error : errors) {
    found += error.text("path") + " " + error.text("message") + "\n";
  }
  EXPECT_EQ(
      found,
      "map_a.lead_text_id Nothing fills the placeholders of '还剩%d' here.\n"
      "text_lost_word src/a/b.cpp shows this text, which no catalog has.\n"
      "texts.zh_cn.strings.text_odd '古怪' has no English form.\n"
      "texts.code_zh_cn.strings.text_here_too '第%d天' and 'Day' have different placeholders.\n"
      "chapter_dialogues.chapter_2.definitions[0].speaker '守卫' has no English form.\n");
}

TEST(ContentLint, BuildsTheFloorsOfEveryDungeon) {
  const Value read = ContentFiles::read(DiskFiles("tests"), "fixtures/floors", true);
  const auto findings = [](const Value& bundle) {
    ContentDB content;
    content.load_unchecked(bundle);
    Value errors = Value::array();
    ContentLint::find_broken_floors(content, errors);
    return errors;
  };
  Value bundle = read["bundle"];
  EXPECT_EQ(Json::write_indented(findings(bundle)), "[]");
  // Without its battles no dungeon can be built.
  Value rooms = Value::array();
  for (const Value& room : bundle["catalogs"]["rooms"]["definitions"]) {
    if (room.text("room_kind") != "combat") rooms.push(room);
  }
  bundle.set("catalogs", "rooms", "definitions", rooms);
  EXPECT_FALSE(findings(bundle).empty());
}

}  // namespace
