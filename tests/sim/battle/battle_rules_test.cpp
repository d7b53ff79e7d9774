/*
 * Holds the battle rules to fixed outcomes in two ways. Some tests build a Battle directly, set a
 * unit's fields by hand and call a single rule such as healing, shields or bleeding; others run
 * BattleSimulator::simulate to the end and read the result, events and metrics. Nearly all start
 * from small_battle() and use with() to put another value at a dotted path, so an expected number
 * rests on that shared input as well as on the rule. The tests share no state and may run in any
 * order.
 */
#include <gtest/gtest.h>

#include <string>
#include <vector>

#include "sim/battle/action_bar.h"
#include "sim/battle/battle_simulator.h"
#include "sim/battle/bleeding.h"
#include "sim/battle/build_effects.h"
#include "sim/battle/deaths.h"
#include "sim/battle/defenses.h"
#include "sim/battle/small_battle.h"
#include "sim/battle/targets.h"

using battles::Battle;
using battles::Unit;

namespace {

// This is 2^53 - 1, up to which a double holds every integer exactly. One more is the first value
// out of the safe range.
constexpr int64_t kLargest = 9007199254740991;

// Sets up a battle without going through BattleSimulator::simulate, so that a test can change
// units before it calls one rule. The generator is restored from the state inside the input, which
// makes the draws the same on every run.
Battle begin(const Value& input) {
  Xoshiro128SS rng;
  rng.restore_state_hex(input["battle_rng_start"]["state"], 0);
  return Battle(input, rng);
}

// Gives the first event of that type in list order, or an empty Value when there is none; later
// ones of the same type are not looked at.
Value find_event(const Value& events, const std::string& type) {
  for (const Value& event : events) {
    if (event.text("type") == type) return event;
  }
  return Value();
}

// Owner and summoner are both the unit with id "hero", so the input must hold a unit of that id
// for the link to mean anything.
Value summon_of_hero(const std::string& id, const std::string& position) {
  Value summon = small_unit(id, "summon", position, {{"max_hp", 30}});
  summon.set("owner_unit_id", "hero");
  summon.set("summoner_unit_id", "hero");
  return summon;
}

}  // namespace

TEST(BattleRules, SmallBattleIsFoughtAsEver) {
  const Value answer = BattleSimulator::simulate(small_battle());
  EXPECT_EQ(answer["result"].text("code"), "victory");
  EXPECT_EQ(answer.text("event_hash"),
            "0a8b9679e924a453c2eba304fbb1fee6632c5f270cd402026ecb048543046b72");
  EXPECT_EQ(answer.text("final_state_hash"),
            "13748430a0d869e3dfd238e7a1a2e0d2b37c31ba7baa8de664ff58964274b44a");
  // One random draw more or fewer leaves the generator in another state, so this also notices a
  // changed number of draws.
  EXPECT_EQ(answer["battle_rng_end"]["state"],
            Value::array({"55c16b36", "31a284d7", "ab933149", "6ed0db59"}));
}

// The quotient is cut towards zero and the remainder is given as a positive size: 15 * -5000 /
// 10000 is -7.5, which yields -7 and 5000. An operand beyond the safe range is no error by itself:
// kLargest + 1 halved fits and passes, while divided by 1 it stays too large and is refused. On an
// error both numbers are 0.
TEST(BattleRules, ProductsMayBeLargerThanAnyQuantity) {
  struct Case {
    int64_t value, multiplier, divisor, quotient, remainder;
    std::string error;
  };
  const std::string unsafe = "integer operand exceeds safe range";
  for (const Case& c : std::vector<Case>{{15, -5000, 10000, -7, 5000, ""},
                                         {1, 10000, 3, 3333, 1, ""},
                                         {kLargest, 2, 1, 0, 0, "integer overflow"},
                                         {kLargest + 1, 1, 1, 0, 0, unsafe},
                                         {kLargest + 1, 1, 2, 4503599627370496, 0, ""},
                                         {INT64_MIN, INT64_MIN, 1, 0, 0, unsafe},
                                         {INT64_MIN, 0, 1, 0, 0, ""},
                                         {1, 1, 0, 0, 0, "division requires a positive divisor"}}) {
    const battles::Exact exact = battles::multiply_divide(c.value, c.multiplier, c.divisor);
    EXPECT_EQ(exact.value, c.quotient) << c.value;
    EXPECT_EQ(exact.remainder, c.remainder) << c.value;
    // The error is a null pointer on success and has to become an empty text before it is
    // compared.
    EXPECT_EQ(exact.error ? exact.error : "", c.error) << c.value;
  }
}

// Upper and lower case, a dash and a doubled underscore make no difference, and a cell may also be
// an object with row and column.
TEST(BattleRules, CellsAreKnownByManyNames) {
  for (const Value& name :
       Value::array({"FRONT-LEFT", "front__left", Object{{"row", "Front"}, {"column", "LEFT"}}})) {
    EXPECT_EQ(battles::Slot::parse(name)->key(), Value("front_left"));
  }
  // The same short word stands for "middle" as a row and for "center" as a column.
  EXPECT_EQ(battles::Slot::parse("mid_mid")->key(), Value("middle_center"));
  // Refused are a missing column, a third part, a number, a null and an unknown column.
  for (const Value& name : Value::array({"front", "front_left_front", 3, nullptr, "front_up"})) {
    EXPECT_FALSE(battles::Slot::parse(name));
  }
}

// The four pairs fit 100 + 100 * agility / (agility + 20): agility 5 gives 500 / 25 = 20 on top of
// 100, and 80 gives 8000 / 100 = 80.
TEST(BattleRules, AgilityRaisesSpeedLessAndLess) {
  for (const auto& [agility, speed] : {std::pair(0, 100), {5, 120}, {20, 150}, {80, 180}}) {
    Battle battle = begin(with(small_battle(), "teams.player.0.stats.agility", agility));
    EXPECT_EQ(battles::speed_value(battle, *battle.find("hero")), speed);
  }
  // Agility stays as small_battle() has it, so the 150 changes if that input does.
  Battle slowed = begin(with(small_battle(), "teams.player.0.stats.extra_speed_bp", -3000));
  EXPECT_EQ(battles::speed_value(slowed, *slowed.find("hero")), 150);
}

TEST(BattleRules, NewestShieldsAreCutAtFullHealth) {
  Battle battle = begin(with(small_battle(), "teams.player.0.stats.max_hp", 100));
  Unit& hero = *battle.find("hero");
  // With health at 50 and its maximum at 100, the shields still add up to 100: the limit is the
  // maximum, not the present health.
  hero.stats.hp = 50;
  for (const auto& [source, amount] : {std::pair("a", 60), {"b", 30}, {"c", 50}, {"a", 10}}) {
    battles::add_shield(battle, hero, source, amount);
  }
  // After 60 and 30 only 10 of the 50 from "c" fit below 100. The second, smaller shield from "a"
  // neither adds to the first nor makes a new entry.
  EXPECT_EQ(hero.shields, Value::array({Object{{"source_id", "a"}, {"remaining", 60}},
                                        Object{{"source_id", "b"}, {"remaining", 30}},
                                        Object{{"source_id", "c"}, {"remaining", 10}}}));
  // The oldest shields are spent first: 60 + 30 + 5 = 95. Used up entries leave the list, and "c"
  // keeps 5.
  EXPECT_EQ(battles::absorb_with_shields(battle, hero, 95), 95);
  EXPECT_EQ(hero.shields, Value::array({Object{{"source_id", "c"}, {"remaining", 5}}}));
}

TEST(BattleRules, NobodyBleedsFromMoreThanTenWounds) {
  Battle battle = begin(small_battle());
  Unit& wolf = *battle.find("wolf-a");
  const Unit& hero = *battle.find("hero");
  battles::add_bleed_layers(battle, hero, wolf, {.layers = 9, .snapshot_damage = 1}, "cut");
  // Drops the events of the first nine wounds, so that the indexes below count from the second
  // call.
  battle.events.clear();
  // Nine wounds leave room for one of the three. The call returns how many were added, and each
  // wanted layer logs an event: one added, then two discarded. The requested index counts from 0,
  // so the last is 2.
  EXPECT_EQ(
      battles::add_bleed_layers(battle, hero, wolf, {.layers = 3, .snapshot_damage = 1}, "bite"),
      1);
  ASSERT_EQ(battle.events.size(), 3u);
  EXPECT_EQ(battle.events[0].text("type"), "bleed_layer_added");
  EXPECT_EQ(battle.events[2].text("type"), "bleed_layer_discarded");
  EXPECT_EQ(battle.events[2].integer("requested_index"), 2);
}

TEST(BattleRules, SummonsShareThePrincesWoundsEvenly) {
  Value input = with(small_battle(), "teams.player.0.passives.share",
                     Object{{"type", "summon_damage_share"},
                            {"instance_id", "share"},
                            {"source_id", "item/chain"},
                            {"stack_group", "chain"},
                            {"ratio_bp", 5000},
                            {"damage_kinds", Value::array({"direct"})}});
  for (const char* cell : {"back_left", "back_center", "back_right"}) {
    input.push("teams", "player", summon_of_hero(cell, cell));
  }
  Battle battle = begin(input);
  // Half of 9 is 4.5, cut to 4. Split over three summons that is 1 each, and the one left over
  // goes to the first row: 2, 1, 1.
  const battles::SharePlan plan =
      battles::plan_damage_share(battle, *battle.find("hero"), 9, "direct");
  ASSERT_EQ(plan.rows.size(), 3u);
  EXPECT_EQ(plan.rows[0].amount, 2);
  EXPECT_EQ(plan.rows[2].amount, 1);
  EXPECT_EQ(plan.total, 4);
  // The passive lists only "direct" among its damage kinds, so self damage is not shared.
  EXPECT_EQ(battles::plan_damage_share(battle, *battle.find("hero"), 9, "self_damage").total, 0);
}

TEST(BattleRules, MomentumComesOnceBelowFourTenths) {
  Value input = with(small_battle(), "battle_rules_version", 4);
  input = with(input, "teams.player.0.initial.passive_state",
               Object{{"campaign_trait:pursuer_last_stand_momentum", true}});
  Battle battle = begin(input);
  Unit& hero = *battle.find("hero");
  hero.stats.max_hp = 100;
  // Exactly 40 of 100 is not yet below four tenths; 39 is. The bar is not reset between the
  // passes, so the unchanged 4000 at 38 shows that the gain came once.
  for (const auto& [hp, bar] : {std::pair(40, 0), {39, 4000}, {38, 4000}}) {
    hero.stats.hp = hp;
    battles::resolve_hp_after_damage(battle, hero, {"wolf-a", "bite", "direct"}, 1);
    EXPECT_EQ(hero.action_bar, bar) << hp;
  }
}

// When the back row rule finds nobody, the fallback is tried once. If that is the same rule again,
// the list stays empty instead of the search going on; with all enemies as fallback both are
// found.
TEST(BattleRules, BackRowRulesFollowOneFallbackOnly) {
  Battle battle = begin(small_battle());
  const battles::TargetRule back = battles::TargetRule::kMostWoundedInBack;
  EXPECT_TRUE(battles::choose_targets(battle, *battle.find("hero"), {back, 4, back}).empty());
  EXPECT_EQ(battles::choose_targets(battle, *battle.find("hero"),
                                    {back, 4, battles::TargetRule::kAllEnemies})
                .size(),
            2u);
}

TEST(BattleRules, HealingNeverWounds) {
  Battle battle = begin(with(small_battle(), "teams.player.0.stats.healing_bonus_bp", -20000));
  Unit& hero = *battle.find("hero");
  hero.stats.hp = 50;
  // A bonus of -20000 basis points is -200%, which would turn 10 into -10. The amount stops at 0,
  // and an event is still logged.
  battles::heal(battle, hero, hero, 10, "prayer");
  EXPECT_EQ(hero.stats.hp, 50);
  EXPECT_EQ(battle.events[battle.events.size() - 1].integer("requested", -1), 0);
}

TEST(BattleRules, CounterattacksDoNotAnswerEachOtherForEver) {
  // Built from the ordinary "cut", but fired by being attacked and aimed at the attacker. Given to
  // a unit on both sides, each blow calls forth the next.
  Value strike = small_battle()["teams"]["player"][0]["skills"]["cut"];
  strike.set_all({{"id", "strike_back"},
                  {"reaction", true},
                  {"reaction_trigger", "after_attacked"},
                  {"target_rule", "attacker"},
                  {"status_effects", Value::array()}});
  Value input = small_battle();
  for (const std::string unit : {"teams.player.0", "teams.enemy.0"}) {
    input = with(input, unit + ".skills.strike_back", strike);
    input = with(input, unit + ".skill_priority", Value::array({"strike_back"}));
    // Health is raised wherever the input states it, so that neither fighter dies before the depth
    // limit is reached.
    for (const char* hp : {".stats.hp", ".stats.max_hp", ".initial.hp"}) {
      input = with(input, unit + hp, 1000000);
    }
  }
  const Value result = BattleSimulator::simulate(input)["result"];
  EXPECT_EQ(result.text("code"), "simulation_failed");
  EXPECT_EQ(result.text("error_path"), "reaction");
  EXPECT_EQ(result.text("error"), "reaction depth exceeded");
}

// Saved inputs can be damaged where nobody looked when they were accepted.
TEST(BattleRules, FaultsThatShowLateEndTheBattleAsFailed) {
  const Value effect = Object{{"type", "gain_action_bar"}, {"amount_bp", INT64_MAX}};
  // A layer refused beyond the tenth still logs an event, so a count this large is stopped by an
  // error at the events.
  const Value endless = Object{{"type", "bleed"}, {"stacks", kLargest}};
  const Value negative = Object{{"source_id", "ward"}, {"remaining", INT64_MIN}};
  // 10000 basis points are full health, so the rule does not have to wait for a wound.
  const Value rule = Object{{"source_instance_id", "wolf-a"}, {"trigger_hp_lte_bp", 10000}};
  // The bleed layer is a plain 1 where an object belongs. It sits in a reinforcement, and the
  // error path leads through the phase rule down to that very layer.
  const Value late =
      with(small_unit("late", "enemy", "back_left", {{"max_hp", 9}}), "initial.statuses",
           Value::array({Object{{"type", "bleed"}, {"layers", Value::array({1})}}}));
  struct Case {
    const char* place;
    Value value;
    const char* error_path;
  };
  for (const Case& c : std::vector<Case>{
           {"teams.player.0.skills.cut.battle_effects", Value::array({effect}), "action bar gain"},
           {"teams.player.0.skills.cut.status_effects", Value::array({endless}), "events"},
           {"teams.player.0.initial.shields", Value::array({negative}), "shield total"},
           {"phase_rules", Value::array({"damaged"}), "phase_rules"},
           {"phase_rules", Value::array({with(rule, "reinforcements", Value::array({late}))}),
            "phase_rules.reinforcements.initial.statuses[0].layers[0]"},
           {"phase_rules", Value::array({with(rule, "speed_bonus_bp", "fast")}),
            "phase_rules.speed_bonus_bp"},
           {"phase_rules", Value::array({with(rule, "source_instance_id", "nobody")}),
            "phase_rules.source_instance_id"},
           {"phase_rules",
            Value::array(
                {with(rule, "reinforcements",
                      Value::array({Object{{"instance_id", "late"}, {"position", "back_left"}}}))}),
            "phase_rules.reinforcements.definition_id"}}) {
    const Value answer = BattleSimulator::simulate(with(small_battle(), c.place, c.value));
    EXPECT_EQ(answer["result"].text("code"), "simulation_failed") << c.error_path;
    EXPECT_EQ(answer["result"].text("error_path"), c.error_path);
    // The result has the fixed code "simulation_failed" and the path apart, while the event of
    // that type carries the path as its code.
    EXPECT_EQ(find_event(answer["events"], "simulation_failed").text("code"), c.error_path);
  }
}

// A saved battle repeats exactly only as long as this stays so.
TEST(BattleRules, ReinforcementsComeInTheOrderOfTheirList) {
  // The ids are deliberately not in alphabetical order: sorting by id would put "wolf-c" first and
  // fail the check.
  const Value late = Value::array({small_unit("wolf-d", "enemy", "back_left", {{"max_hp", 9}}),
                                   small_unit("wolf-c", "enemy", "back_right", {{"max_hp", 9}})});
  const Value rule = Object{
      {"source_instance_id", "wolf-a"}, {"trigger_hp_lte_bp", 10000}, {"reinforcements", late}};
  const Value answer =
      BattleSimulator::simulate(with(small_battle(), "phase_rules", Value::array({rule})));
  EXPECT_EQ(find_event(answer["events"], "summon_resolved")["summoned_ids"],
            Value::array({"wolf-d", "wolf-c"}));
}

// With normal attacks off and no skills to choose, these units cannot hurt each other, and the
// battle ends through the limit on turns without a change in health.
TEST(BattleRules, BattlesWithoutEndAreStopped) {
  Value idle = small_battle();
  for (const char* unit : {"teams.player.0", "teams.enemy.0", "teams.enemy.1"}) {
    idle = with(idle, std::string(unit) + ".normal_attack.enabled", false);
    idle = with(idle, std::string(unit) + ".skill_priority", Value::array());
  }
  const Value answer = BattleSimulator::simulate(idle);
  EXPECT_EQ(answer["result"].text("error_path"), "no_hp_change_limit");
  EXPECT_GE(answer["metrics"].integer("no_hp_change_opportunities"), 200);
}
