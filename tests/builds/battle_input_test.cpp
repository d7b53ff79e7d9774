/*
 * Builds battle inputs from requests and checks the numbers, units and skills in them, and the
 * faults named when a request does not fit. Most tests change one request or chapter step by step
 * and build again, so earlier changes still count in later checks. The first test takes the built
 * inputs on to the simulator, which has to accept them.
 */
#include "builds/build_fixture.h"
#include "core/canonical_json.h"
#include "services/documents/expedition_skill_rules.h"

namespace {

class BuildBattleInput : public BuildFixture {};

// Whether the same request gives the same battle, and one that can be fought.
void expect_playable(const ContentDB& content, const Value& request) {
  // Both builds share these dice, so their equality also shows that building once does not change
  // the next result.
  RngService rng("0123456789abcdeffedcba9876543210");
  const Value built = BattleInputBuilder::build(content, request, rng);
  // A failed assertion leaves only this function; the test goes on with its next encounter.
  ASSERT_TRUE(built.flag("ok")) << request.text("encounter_id") << built.text("error");
  const Value input = built["battle_input"];
  EXPECT_EQ(BattleInputBuilder::build(content, request, rng)["battle_input"], input);
  EXPECT_EQ(BattleSimulator::accept(input), Value(Object{{"ok", true}}))
      << request.text("encounter_id");
  // The hash cannot cover itself, so it is taken out before the rest is hashed in canonical form.
  Value unsealed = input;
  unsealed.erase("input_hash");
  EXPECT_EQ(CanonicalJson::sha256(unsealed)["hash"], input["input_hash"]);
}

TEST_F(BuildBattleInput, MakesEveryEncounterPlayable) {
  for (const char* bundle : {"tests/fixtures/builds", "content"}) {
    ASSERT_EQ(ChosenContent::use(bundle, true), Value::array());
    // Comparing with a std::string compares the letters; two char pointers would compare only
    // addresses.
    const bool is_ours = bundle == std::string("content");
    const Value prince = is_ours ? Chapter1State::create() : chapter();
    for (const Value& encounter : content().get_definitions("encounters")) {
      Value battle = request(encounter.text("id"), prince);
      // Reads the last character as a digit: a chapter ending in "2" gives 2, and with it rules
      // version 4. This holds only while chapters have one digit at the end.
      const int64_t chapter = encounter.text("chapter").back() - '0';
      battle.set("battle_rules_version", 2 + chapter);
      expect_playable(content(), battle);
    }
  }
}

TEST_F(BuildBattleInput, MakesEnemiesAsStrongAsAsked) {
  Value battle = request("encounter_ch1_patrol", chapter());
  // Scales are in basis points, 10000 being the whole, and work before the additions. The entries
  // for "hp" are there to have no effect: health follows max_hp.
  battle.set("enemy_stat_scale_bp", Object{{"max_hp", 12000}, {"hp", 100}, {"attack", 15000}});
  battle.set("enemy_stat_add", Object{{"max_hp", 20}, {"hp", 7}, {"defense", 3}});
  battle.set("enemy_group_damage_bonus_per_other_bp_override", 0);
  const Value input = build(battle);

  const Value plain = unit(input, "goblin_1");
  // 101 * 12000 / 10000 is 121.2, cut to 121, and 20 more make 141.
  EXPECT_EQ(plain["stats"]["max_hp"], 141);  // 101 and a fifth, and 20
  EXPECT_EQ(plain["stats"]["hp"], 141);
  EXPECT_EQ(plain["initial"]["hp"], 141);
  // The scale of 15000 turns 12 into 18, but does not touch the weapon's attack below.
  EXPECT_EQ(plain["stats"]["attack"], 18);
  EXPECT_EQ(plain["stats"]["weapon_attack"], 12);
  EXPECT_EQ(plain["stats"]["defense"], 4);
  EXPECT_EQ(plain["initial"]["action_bar_bp"], 500);
  // An override of 0 counts as a value and not as a missing one. The speed bonus of the pack is
  // left alone.
  EXPECT_EQ(plain["passives"]["group_damage_00"]["bonus_per_other_bp"], 0);
  EXPECT_EQ(plain["passives"]["pack_speed_01"]["speed_bonus_bp"], 500);
  // 101 * 18000 / 10000 is 181.8, cut to 181, and 20 more make 201.
  EXPECT_EQ(unit(input, "goblin_2")["stats"]["max_hp"], 201);  // 18000 in all, and 20

  battle.set("encounter_id", "encounter_ch1_chief");
  const Value chief = unit(build(battle), "chief");
  // The request still carries the override of 0, yet the chief keeps his own bonus: it is not
  // meant for him.
  EXPECT_EQ(chief["passives"]["group_damage_00"]["bonus_per_other_bp"], 800);
}

TEST_F(BuildBattleInput, ChoosesWhoComesWithTheNextPhase) {
  Value battle = request("encounter_ch1_chief", chapter());
  const Value input = build(battle);
  const Value rule = input["phase_rules"][0];
  // Stops here if one is missing, since the next lines reach for both by index.
  ASSERT_EQ(rule["reinforcements"].size(), 2);
  EXPECT_EQ(rule["reinforcements"][0]["instance_id"], "late_goblin");
  EXPECT_EQ(rule["reinforcements"][1]["instance_id"], "late_hound");
  const Value start = unit(input, "chief")["initial"];
  EXPECT_EQ(start["phase_threshold_bp"], 5000);
  EXPECT_EQ(start["phase_battle_effects"][0]["count"], 2);
  EXPECT_EQ(start["phase_battle_effects"][0]["fixed_positions"][1]["column"], "right");
  // Whom the chief, his hounds and the prince can call, and the reinforcements themselves.
  EXPECT_EQ(input["summon_blueprints"].names(),
            (std::vector<std::string>{"unit_ch1_goblin", "unit_ch1_hound", "unit_ch1_pup",
                                      "unit_ch1_wisp"}));

  // The goblin may come to the cell where the chief stands now.
  battle.set("flags", "drums_silenced", true);
  // The flag takes one of the two reinforcements away when the input is built, not during the
  // battle.
  EXPECT_EQ(build(battle)["phase_rules"][0]["reinforcements"].size(), 1);
}

TEST_F(BuildBattleInput, LetsSummonsAndMagicGrowWithTheWill) {
  const Value plain = build(request("encounter_ch1_patrol", chapter()));
  const Value wisp = plain["summon_blueprints"]["unit_ch1_wisp"];
  EXPECT_EQ(wisp["stats"]["max_hp"], 18);
  EXPECT_EQ(wisp["initial"]["hp"], 18);
  EXPECT_EQ(wisp["stats"]["action_speed"], 90);
  // A blueprint stands for a unit that is not yet on the field, so it has no cell.
  EXPECT_FALSE(wisp.has("position"));

  Value grown = chapter();
  // The potential of 4 shows below as a factor of 1.04: 10000 becomes 10400, 20000 becomes 20800
  // and 12000 becomes 12480.
  grown.set("prince", "permanent_growth", "willpower_potential", 4);
  const Value input = build(request("encounter_ch1_patrol", grown));
  const Value scaling = input["summon_blueprints"]["unit_ch1_wisp"]["summon_scaling"];
  EXPECT_EQ(scaling["max_hp"]["right"]["bp"], 20800);
  EXPECT_EQ(scaling["attack"]["bp"], 10400);
  // The points themselves are also written into the state the summoned unit starts with.
  EXPECT_EQ(input["summon_blueprints"]["unit_ch1_wisp"]["initial"]["passive_state"]
                 ["growth:summon_potential"],
            4);
  const Value bolt = unit(input, "player_prince_001")["skills"]["skill_ch1_bolt"];
  EXPECT_EQ(bolt["damage_formula"]["left"]["bp"], 10400);
  EXPECT_EQ(bolt["damage_formula"]["right"]["factor_bp"], 12480);
}

TEST_F(BuildBattleInput, LetsThePrinceStrikeWithAllOfHisAttack) {
  const auto raw_damage = [](const Value& chapter) {
    const Value input = build(request("encounter_ch1_patrol", chapter));
    return unit(input, "player_prince_001")["stats"]["physical_raw_damage"];
  };
  EXPECT_EQ(raw_damage(chapter()), 12);
  Value grown = chapter();
  grown.set("prince", "permanent_growth", "might_potential", 20);
  EXPECT_EQ(raw_damage(grown), 13);
  grown.set("flags", "doctor_attack", 3);
  // The potential is still set, and the flag adds its 3 in full: 13 + 3 = 16.
  EXPECT_EQ(raw_damage(grown), 16);
}

TEST_F(BuildBattleInput, BringsExpeditionSkillsIntoTheBattle) {
  Value battle = request("encounter_ch1_chief", chapter());
  battle.set("expedition_skill_id", ExpeditionSkillRules::STILLNESS);
  const Value still = build(battle);
  // The whole object is compared, so that the stun is shown to be the only status the chief begins
  // with.
  EXPECT_EQ(unit(still, "chief")["initial"]["statuses"],
            Value(Object{{"weak_remaining_actions", 0},
                         {"stun", true},
                         {"bleed", Value::array()},
                         {"shields", Value::array()}}));
  // The stillness holds only those who are there at the start; a reinforcement arrives without it.
  EXPECT_EQ(still["phase_rules"][0]["reinforcements"][0]["initial"]["statuses"], Value(Object{}));
  EXPECT_TRUE(still["flags"].flag("expedition_skill:skill_ch1_expedition_stillness"));

  // Replaces the first skill, as a request has room for one.
  battle.set("expedition_skill_id", ExpeditionSkillRules::REBIRTH);
  const Value prince = unit(build(battle), "player_prince_001");
  EXPECT_EQ(prince["passives"]["expedition/rebirth"]["hp_after_bp"], 5000);
  EXPECT_EQ(prince["modifiers"].size(), 1);
}

TEST_F(BuildBattleInput, LetsFriendsSpar) {
  Value battle = request("encounter_ch2_spar_b", chapter());
  // Without a newer rules version an encounter may not use a unit that is no enemy, even for a
  // friendly fight.
  EXPECT_EQ(build(battle),
            Value(Object{{"ok", false},
                         {"path", "encounter.members[0].unit_id"},
                         {"error", "Enemy encounter members must use enemy definitions."}}));
  battle.set("battle_rules_version", 4);
  const Value input = build(battle);
  EXPECT_EQ(input["battle_rules_id"], "campaign_ch2_battle_1");
  const Value fencer = input["teams"]["enemy"][0];
  // The role follows the team he fights in, while the side stays that of his definition.
  EXPECT_EQ(fencer["role"], "enemy");
  EXPECT_EQ(fencer["side"], "player");
}

TEST_F(BuildBattleInput, TellsWhatDoesNotFitTogether) {
  struct Broken {
    std::string encounter;
    // Spoils one thing in a request that could otherwise be built, so that the fault can have no
    // other cause.
    std::function<void(Value& request)> change;
    std::string fault;
  };
  // Takes the way to a field with its new value at the end, and keeps copies of them for the later
  // call.
  const auto set = [](const auto&... way) { return [=](Value& request) { request.set(way...); }; };
  const Value ally =
      Object{{"stable_instance_id", "player_partner_001"}, {"unit_id", "unit_ch1_partner_hearn"}};
  // Adds a second fighter with one changed field. He comes after the prince, which is why the
  // paths of these faults name player_units[1].
  const auto with = [&](const char* field, const Value& value) {
    Value changed = ally;
    changed.set(field, value);
    return [=](Value& request) { request.push("player_units", changed); };
  };
  const Broken cases[] = {
      {"encounter_ch1_none", set("flags", Object{}),
       "request.encounter_id: Encounter does not exist: encounter_ch1_none"},
      {"encounter_ch1_patrol", set("player_units", 0, "unit_id", "unit_ch1_goblin"),
       "request.player_units[0].unit_id: Player formation cannot contain an enemy definition."},
      {"encounter_ch1_patrol", set("player_units", 0, "unit_id", "unit_ch1_partner_hearn"),
       "request.player_units: A battle input must contain the prince."},
      {"encounter_ch1_patrol", set("player_units", 0, "skill_ids", Value::array({"skill_lost"})),
       "request.player_units[0].skill_ids[0]: Skill does not exist: skill_lost"},
      {"encounter_ch1_patrol",
       set("player_units", 0, "combat_profile", "initial_cooldowns", "skill_lost", 1),
       "request.player_units[0].combat_profile.initial_cooldowns.skill_lost: Initial cooldown "
       "references a skill outside the resolved loadout."},
      {"encounter_ch1_patrol", with("unit_id", "unit_lost"),
       "request.player_units[1].unit_id: Unit does not exist: unit_lost"},
      {"encounter_ch1_patrol", with("stable_instance_id", "player_prince_001"),
       "request.player_units[1].stable_instance_id: Duplicate battle instance ID: "
       "player_prince_001"},
      {"encounter_ch1_patrol", with("position", Object{{"row", "middle"}, {"column", "center"}}),
       "request.player_units[1].position: Two initial units occupy player/middle/center."},
      {"encounter_ch1_patrol", with("current_hp", 61),
       "request.player_units[1].current_hp: Resolved HP must be within 1..max_hp."},
      {"encounter_ch1_patrol", with("stat_overrides", Object{{"defense", -1}}),
       "request.player_units[1].stats.defense: Resolved battle stats cannot be negative."},
      {"encounter_ch1_patrol", set("enemy_stat_scale_bp", "attack", INT64_MAX),
       "encounter.members[0].stats.attack: Resolved battle stat exceeds the canonical safe integer "
       "range."},
      {"encounter_ch1_chief", with("stable_instance_id", "late_goblin"),
       "encounter.phase_rules[0].members[0].stable_instance_id: Reinforcement instance ID collides "
       "with another resolved battle unit."},
  };
  for (const auto& [encounter, change, fault] : cases) {
    // Every case starts from a fresh request, so the changes do not add up.
    Value battle = request(encounter, chapter());
    change(battle);
    const Value answer = build(battle);
    // Path and error are joined, so a right message at the wrong place fails as well.
    EXPECT_EQ(answer.text("path") + ": " + answer.text("error"), fault);
  }
}

}  // namespace
