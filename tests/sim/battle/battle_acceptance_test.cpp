/*
 * Feeds BattleSimulator sound inputs with one thing changed and checks which fault it names and
 * where. Most cases are rows of a table that expect_refusals() applies to a copy of a sound
 * battle, asking both accept() and simulate(). The remaining tests pin the hash of the small
 * battle, show that an input may carry its own hash, and look at what a refused battle still
 * answers.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "core/canonical_json.h"
#include "sim/battle/battle_simulator.h"
#include "sim/battle/small_battle.h"

namespace {

struct Refusal {
  // Written with dots throughout, as in teams.enemy.0.team, while the path in the answer has
  // brackets, as in teams.enemy[0].team.
  std::string place;  // of the one value that differs from a sound battle
  Value value;
  // Need not be the place that was changed: a rule that ties two fields together may be reported
  // at the other one.
  std::string path;
  std::string error;
};

void expect_refusals(const Value& sound, const std::vector<Refusal>& refusals) {
  // If the starting battle were refused itself, the rows could pass or fail for a reason that has
  // nothing to do with their change.
  ASSERT_TRUE(BattleSimulator::accept(sound).flag("ok"))
      << BattleSimulator::accept(sound).text("error");
  for (const Refusal& refusal : refusals) {
    const Value input = with(sound, refusal.place, refusal.value);
    const Value accepted = BattleSimulator::accept(input);
    EXPECT_EQ(accepted.text("path"), refusal.path) << refusal.place;
    EXPECT_EQ(accepted.text("error"), refusal.error) << refusal.place;
    // simulate() has to refuse the same input at the same path, under error_path, and answer with
    // a result instead of fighting.
    const Value answer = BattleSimulator::simulate(input);
    EXPECT_EQ(answer.text("error_path"), refusal.path);
    EXPECT_EQ(answer["result"].text("code"), "invalid_input");
  }
}

Value modifier(const char* type, std::initializer_list<Member> fields) {
  Value modifier = Object{{"instance_id", "m"}, {"source_id", "item/ring"}, {"type", type}};
  // Applied after the common fields, so a caller can add the type's own fields or replace a common
  // one. The id m is also the key the tests store it under, as the two must match.
  modifier.set_all(fields);
  return modifier;
}

}  // namespace

TEST(BattleAcceptance, NamesTheFirstFaultOfAnInput) {
  const std::string hero = "teams.player[0]";
  // Complete but for remaining_actions, which is a text where a number is due.
  const Value layer =
      Object{{"layer_id", "a"},     {"source_unit", "x"},   {"owner_unit", "x"},
             {"source_skill", "s"}, {"snapshot_damage", 1}, {"remaining_actions", "2"},
             {"applied_order", 1}};
  // 121 is more than the hero's max_hp, as the row that sets stats.hp to 121 shows as well.
  const Value shield = Object{{"source_id", "ward"}, {"remaining", 121}};
  const auto statuses = [](const Value& bleed, const Value& shields) {
    return Object{
        {"weak_remaining_actions", 0}, {"stun", false}, {"bleed", bleed}, {"shields", shields}};
  };
  // A row can replace a value but not remove one, so the skill is copied, loses its rule, and is
  // put back whole. The missing rule then reads as an operator without a name, which is why that
  // message ends after the colon.
  Value blind_skill = small_battle()["teams"]["player"][0]["skills"]["cut"];
  blind_skill.erase("trigger_rule");
  // The order of the checks shows in some rows. The version 3.0 is reported under input_hash,
  // because hashing refuses floating-point numbers before the version is looked at, while the text
  // 3 can be hashed and fails at the version itself. The attack of 2^53 is 9007199254740992, one
  // above the largest integer that counts as safe. The rows that name rules5 need the small battle
  // to stay at a lower rules version.
  expect_refusals(
      small_battle(),
      {{"battle_rules_version", 3.0, "input_hash",
        "floating-point values are forbidden in persistent state"},
       {"input_hash", "beef", "input_hash", "input hash mismatch"},
       {"battle_rules_version", "3", "battle_rules_version", "version must be an integer"},
       {"battle_rules_version", 6, "battle_rules_version", "unsupported battle rules version"},
       {"build_effect_scope_version", 3, "build_effect_scope_version",
        "unsupported build effect scope version"},
       {"content_hash", "", "content_hash", "field must be a non-empty string"},
       {"summon_blueprints", nullptr, "summon_blueprints", "summon_blueprints must be an object"},
       {"teams.enemy", Value::array(), "teams.enemy", "team must be a non-empty array"},
       {"teams.enemy.0.team", "player", "teams.enemy[0].team",
        "unit team does not match containing team"},
       {"teams.enemy.0.instance_id", "hero", "teams.enemy[0].instance_id", "duplicate instance_id"},
       {"teams.enemy.1.position", "Front-Left", "teams.enemy[1].position",
        "duplicate occupied position"},
       {"teams.player.0.position", "front", hero + ".position",
        "position must be a legal 3x3 slot"},
       {"teams.player.0.stats.attack", int64_t{1} << 53, hero + ".stats.attack",
        "stat exceeds safe integer range"},
       {"teams.player.0.stats.hp", 121, hero + ".stats.hp", "hp must be within [0, max_hp]"},
       {"teams.player.0.initial.hp", 119, hero + ".initial.hp", "initial hp must match stats.hp"},
       {"teams.player.0.initial.alive", false, hero + ".initial.alive",
        "initial alive must match hp"},
       {"teams.player.0.initial.cooldowns", Object{{"jump", 1}}, hero + ".initial.cooldowns",
        "initial cooldown must reference a skill and be non-negative"},
       {"teams.player.0.initial.statuses", statuses(Value::array({layer}), Value::array()),
        hero + ".initial.statuses.bleed[0]", "invalid or duplicate bleed layer"},
       {"teams.player.0.initial.statuses", statuses(Value::array(), Value::array({shield})),
        hero + ".initial.statuses.shields", "initial shield total cannot exceed max_hp"},
       {"teams.player.0.speed_penalty_floor_bp", -1, hero + ".speed_penalty_floor_bp",
        "unsupported speed penalty policy"},
       {"teams.player.0.skill_priority", Value::array({"jump"}), hero + ".skill_priority",
        "priority contains an unknown skill id"},
       {"teams.player.0.skills.cut", blind_skill, hero + ".skills.cut.trigger_rule.op",
        "unknown condition op: "},
       {"teams.player.0.skills.cut.max_uses_per_battle", 1,
        hero + ".skills.cut.max_uses_per_battle",
        "bounded skills require rules5 and a positive integer"},
       {"teams.player.0.skills.cut.status_effects.0.type", "sleep",
        hero + ".skills.cut.status_effects[0]", "unknown status effect"},
       {"teams.player.0.skills.cut.battle_effects",
        Value::array({Object{{"type", "grant_shield"}}}), hero + ".skills.cut.battle_effects",
        "new support effects require rules5"},
       {"summon_blueprints.hound", Object{}, "summon_blueprints.hound.definition_id",
        "field must be a non-empty string"},
       {"battle_rng_start.state.0", "0000000G", "battle_rng_start", "invalid xoshiro128** state"}});
}

TEST(BattleAcceptance, LooksAtModifiersInFull) {
  const std::string place = "teams.player.0.passives.m";
  const std::string path = "teams.player[0].passives.m";
  // Holds what each conditional bonus here needs; the fields passed in are set on top.
  const auto conditional = [](std::initializer_list<Member> fields) {
    Value value = modifier("conditional_damage_bonus",
                           {{"damage_scope", "direct"}, {"skill_scope", "all"}, {"bonus_bp", 100}});
    value.set_all(fields);
    return value;
  };
  // The scope is direct, so snapshot_for_bleed may be false. The row that changes only the scope
  // to all is therefore reported at snapshot_for_bleed, the field that no longer fits.
  const Value sound =
      with(small_battle(), place,
           conditional({{"target_rows", Value::array({"front"})}, {"snapshot_for_bleed", false}}));
  // Some rows swap the whole modifier and others one field of the sound one. The inclusive row is
  // reported at the modifier itself, since neither half of the pair is wrong alone. A missing
  // source_id is reported at the passives as a whole.
  expect_refusals(
      sound, {{place, Object{{"type", "charm"}}, path + ".type", "unknown passive type"},
              {place + ".instance_id", "n", path + ".instance_id",
               "modifier instance_id must match its dictionary key"},
              {place + ".bonus_bp", -1, path + ".bonus_bp",
               "modifier field must be a non-negative safe integer"},
              {place + ".colour", "red", path + ".colour", "unknown modifier field"},
              {place + ".damage_scope", "all", path + ".snapshot_for_bleed",
               "all-scope damage bonuses must explicitly snapshot for bleed"},
              {place + ".target_rows", Value::array({"front", "front"}), path + ".target_rows",
               "conditional enum values must be unique frozen strings"},
              {place + ".inclusive", true, path,
               "target_hp_max_bp and inclusive must be declared together"},
              {place, modifier("on_prince_kill_action_bar", {{"amount_bp", 1}, {"max_uses", 1}}),
               path + ".trigger", "modifier trigger must match its canonical derived value"},
              {place, modifier("summon_limit_bonus", {{"amount", 1}, {"skill_scope", "some"}}),
               path + ".skill_scope", "unknown summon scope"},
              {place,
               modifier("cooldown_first_active", {{"cooldown_delta", -1},
                                                  {"minimum_cooldown", 0},
                                                  {"normal_action_only", true},
                                                  {"max_uses", 1}}),
               path + ".minimum_cooldown",
               "active and defense cooldown modifiers require a minimum cooldown of at least 1"},
              {place, Object{{"type", "lifesteal"}, {"instance_id", "m"}},
               "teams.player[0].passives", "Missing build effect field: source_id"},
              // Of two faulty passives the one with the smaller id is told.
              {"teams.player.0.passives",
               Object{{"z", Object{{"type", "x"}}}, {"a", Object{{"type", "x"}}}},
               "teams.player[0].passives.a.type", "unknown passive type"}});
  // Units have this one by their kind too, and then need no origin.
  EXPECT_TRUE(BattleSimulator::accept(with(sound, place,
                                           Object{{"type", "first_direct_flat_reduction"},
                                                  {"amount", 1},
                                                  {"charges", 1},
                                                  {"note", "thick fur"}}))
                  .flag("ok"));
}

TEST(BattleAcceptance, TakesAnInputWithItsHash) {
  std::string hash = CanonicalJson::hash(small_battle());
  // Pins the canonical text as well as the battle: a change to small_battle() or to how a document
  // is written changes this value.
  EXPECT_EQ(hash, "ee4ad65a2162f200a7cb830d738f6b6cab99f10fb4467b3ba73f02e6859654d7");
  // The hash is accepted in capitals too. It was taken before input_hash was added, so the check
  // has to leave that member out when it hashes the input.
  for (char& c : hash) c = static_cast<char>(std::toupper(c));
  EXPECT_TRUE(BattleSimulator::accept(with(small_battle(), "input_hash", hash)).flag("ok"));
}

TEST(BattleAcceptance, RefusedBattlesHaveNoEventsButHashes) {
  const Value answer = BattleSimulator::simulate(with(small_battle(), "event_format_version", 2));
  // With no events the hash is that of an empty list, not an empty text, so a reader can check it
  // as for any other battle.
  EXPECT_EQ(answer.text("event_hash"), CanonicalJson::hash(Value::array()));
  EXPECT_EQ(answer.text("final_state_hash"), CanonicalJson::hash(answer["final_state"]));
  EXPECT_EQ(answer["battle_rng_end"], Object{});
  // The default of -1 tells a missing count from a count of zero.
  EXPECT_EQ(answer["summary"].integer("event_count", -1), 0);
  // A refused battle was not fought, so the state before it comes back and the player pays nothing
  // for it.
  EXPECT_TRUE(answer["result"].flag("restore_prebattle_snapshot"));
  EXPECT_FALSE(answer["result"].has("apply_hp_penalty"));
}
