/*
 * Checks how the prince's chapter becomes the numbers and modifiers of a battle profile. The tests
 * start from the fixture's chapter, change some entries, resolve it and compare final stats, the
 * modifier list, the opening passive state or the error text. The last test follows the health
 * rule instead, which writes into the chapter, so the result of one call is the input of the next.
 */
#include "builds/build_fixture.h"
#include "core/testing/changed.h"

namespace {

class BuildCombatProfile : public BuildFixture {
 protected:
  static Value stats(const Value& chapter) { return profile(chapter)["final_stats"]; }

  static std::string error(const Value& chapter) {
    return RuntimeBuildResolver::resolve_prince(content(), chapter).text("error");
  }
};

TEST_F(BuildCombatProfile, AddsUpAllThatAPrinceHas) {
  struct Change {
    const char* way;
    Value value;
    const char* stat;
    int64_t expected;
  };
  const Value growth = Object{{"critical_rate", 20},
                              {"critical_damage", 10},
                              {"constitution_potential", 5},
                              {"might_potential", 8}};
  const Value instances =
      Value::array({Object{{"instance_id", "equipment/run-start/weapon"},
                           {"definition_id", "equipment_ch1_broken_royal_sword"},
                           {"equipment_slot", "weapon"},
                           {"special_enhancement", 3}}});
  // Each row stands alone on the common chapter, where might and constitution are 4. Attack fits 7
  // plus 1.25 per point of might: 12 at 4, 17 at 8, 507 at 400. Health fits 6 per point of
  // constitution, so six points more turn 84 into 120, and it never falls below 1. Resistance fits
  // constitution * 10000 / (constitution + 40), rounded down: 40000 / 44 gives 909. At -40 that
  // divisor would be zero, and the answer has to be 0.
  const Change changes[] = {
      {"day", 1, "max_hp", 84},
      {"day", 1, "attack", 12},
      {"day", 1, "status_resistance_bp", 909},
      {"prince.current_hp", 0, "hp", 1},
      {"prince.demon_health_cost", 90, "max_hp", 1},
      {"prince.meal_growth.constitution", 6, "max_hp", 120},
      {"prince.might", 400, "attack", 507},
      {"prince.constitution", 100, "status_resistance_bp", 7142},
      {"prince.constitution", -40, "status_resistance_bp", 0},
      {"prince.permanent_growth", growth, "critical_rate_bp", 1500},
      {"prince.permanent_growth", growth, "critical_damage_bp", 17000},
      {"prince.permanent_growth", growth, "max_hp", 85},
      {"flags.hunter_might", 4, "attack", 17},
      {"flags.doctor_attack", 2, "attack", 14},
      {"flags.doctor_health", 4, "max_hp", 88},
      {"inventory.equipment_instances", instances, "weapon_attack", 10},  // 9.1 rounded up
      {"prince.equipment.necklace", "equipment_ch1_charm", "defense", 0},
      {"prince.equipment.necklace", "equipment_ch1_charm", "attack", 12},
      {"prince.upgrade_levels", Object{{"upgrade_ch1_strength", 3}}, "might", 10},
      {"prince.upgrade_levels", Object{{"upgrade_ch1_edge", 3}}, "critical_rate_bp", 750},
      {"prince.endpoint_passive_ids", Value::array({"upgrade_ch1_throne"}), "extra_speed_bp", 6000},
      {"prince.demon_blessing_ids", Value::array({"upgrade_ch1_demon_pact"}), "damage_bonus_bp",
       2000},
      {"inventory.artifact_ids", Value::array({"artifact_ch1_tooth", "artifact_ch1_tooth"}),
       "might", 6},
      {"inventory.artifact_ids", Value::array({"artifact_ch1_heart", "artifact_ch1_heart"}),
       "max_hp", 94},
      {"exploration",
       Object{{"pending_loot", Object{{"artifact_ids", Value::array({"artifact_ch1_tooth"})}}}},
       "might", 5},
  };
  // Copies add up and loot still pending counts already: two teeth raise might from 4 to 6, one in
  // the pending loot raises it to 5.
  for (const auto& [way, value, stat, expected] : changes) {
    EXPECT_EQ(stats(changed(chapter(), way, value))[stat], expected) << way << " " << stat;
  }
}

TEST_F(BuildCombatProfile, TurnsTooMuchCriticalRateIntoDamage) {
  Value critical = chapter();
  // The numbers fit a base rate of 500 and 50 per point: 120 points make 6500, which is 500 above
  // the cap of 6000, and half of that lifts the damage from 15000 to 15250.
  critical.set("prince", "permanent_growth", "critical_rate", 120);
  EXPECT_EQ(stats(critical)["critical_rate_bp"], 6000);
  EXPECT_EQ(stats(critical)["critical_damage_bp"], 15250);
}

TEST_F(BuildCombatProfile, RaisesAllAttributesForEveryPassive) {
  Value master = chapter();
  master.set("prince", "might", 10);
  master.set("prince", "pursuer_trait_ids", Value::array({"pursuer_forgotten"}));
  // Levels count one by one, so these two upgrades make five of the six passives. Two full threes
  // give 10%, which turns a might of 10 into 11.
  master.set("prince", "upgrade_levels",
             Object{{"upgrade_ch1_spirit", 2}, {"upgrade_ch1_edge", 3}});
  master.set("inventory", "artifact_ids", Value::array({"artifact_ch1_mirror"}));
  EXPECT_EQ(stats(master)["might"], 11);  // 6 passives, 5% for every three
  EXPECT_EQ(stats(master)["dexterity"], 4);
}

TEST_F(BuildCombatProfile, NumbersModifiersInTheOrderOfTheirSources) {
  Value rich = chapter();
  rich.set("day", 8);
  rich.set("prince", "equipment", "necklace", "equipment_ch1_charm");
  rich.set("prince", "upgrade_levels", Object{{"upgrade_ch1_edge", 3}});
  // The tooth stands before the heart here, but the list below has them by id. The second tooth
  // still gets an entry of its own.
  rich.set("inventory", "artifact_ids",
           Value::array({"artifact_ch1_tooth", "artifact_ch1_heart", "artifact_ch1_tooth"}));
  rich.set("prince", "passive_charges_used", Object{{"artifact_ch1_heart", 1}});
  rich.set("prince", "pursuer_trait_ids", Value::array({"pursuer_boss_hunter"}));
  rich.set("prince", "permanent_growth", Object{{"dexterity_potential", 2}});
  const Value found = profile(rich);
  EXPECT_EQ(found["battle_rules_version"], 4);
  std::string sources;
  for (const Value& modifier : found["modifiers"]) {
    // The 17 characters cut off are "runtime/modifier/", which leaves the four-digit number.
    sources += modifier.text("instance_id").substr(17) + " " + modifier.text("source_id") + "\n";
  }
  EXPECT_EQ(sources,
            "0000 equipment_ch1_charm\n0001 upgrade_ch1_edge\n0002 artifact_ch1_heart\n"
            "0003 artifact_ch1_tooth\n0004 artifact_ch1_tooth\n");
  EXPECT_EQ(found["modifiers"][1]["bonus_bp"], 200);
  // Used charges are saved under the artifact's id but come out under its modifier number, 0002
  // for the heart. A change in the order of modifiers therefore moves these keys too.
  EXPECT_EQ(found["initial_passive_state"],
            Value(Object{{"growth:dexterity_potential", 2},
                         {"campaign_trait:pursuer_boss_hunter", true},
                         {"runtime/modifier/0002:uses", 1},
                         {"runtime/modifier/0002:run_limited", true}}));
}

TEST_F(BuildCombatProfile, RefusesWhatHasNoPlaceInABuild) {
  // Mostly the place is wrong and not the thing: the charm is fine as a necklace, the throne as an
  // endpoint, and the edge as an upgrade up to level 3.
  const std::pair<const char*, Value> broken[] = {
      {"prince.equipment.ring", "equipment_ch1_charm"},
      {"prince.upgrade_levels", Object{{"upgrade_ch1_edge", 4}}},
      {"inventory.artifact_ids", Value::array({"artifact_ch1_lens"})},
      {"prince.endpoint_passive_ids", Value::array({"upgrade_ch1_edge"})},
      {"prince.demon_blessing_ids", Value::array({"upgrade_ch1_throne"})},
  };
  std::string errors;
  for (const auto& [way, value] : broken) errors += error(changed(chapter(), way, value)) + "\n";
  EXPECT_EQ(errors,
            "illegal equipped item equipment_ch1_charm in ring\n"
            "illegal upgrade source upgrade_ch1_edge\n"
            "illegal artifact source artifact_ch1_lens\n"
            "illegal endpoint source upgrade_ch1_edge\n"
            "illegal demon blessing source\n");
}

TEST_F(BuildCombatProfile, LeavesWoundsOpen) {
  Value wounded = chapter();
  wounded.set("prince", "constitution", 10);
  Value healthy = RuntimeBuildResolver::apply_equipment_health_rule(content(), wounded)["chapter1"];
  EXPECT_EQ(healthy["prince"]["max_hp"], 120);
  // More constitution raises the maximum but heals nothing, so he stays at 84 of 120.
  EXPECT_EQ(healthy["prince"]["current_hp"], 84);
  healthy.set("prince", "constitution", 1);
  healthy = RuntimeBuildResolver::apply_equipment_health_rule(content(), healthy)["chapter1"];
  // Nine points less take 54 from the maximum of 120, and his 84 health is cut down to the 66 that
  // remain.
  EXPECT_EQ(healthy["prince"]["current_hp"], 66);
}

}  // namespace
