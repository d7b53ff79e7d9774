#include "sim/battle/battle_facts.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "sim/battle/action_bar.h"
#include "sim/battle/summons.h"
#include "sim/battle/targets.h"

namespace battles {
namespace {

// Who asks, about whom, and for which skill; the last two may be missing.
struct Situation {
  Battle& battle;
  const Unit& actor;
  const Unit* target;
  const Skill* skill;

  UnitList enemies() const { return battle.opponents(actor); }
  UnitList allies() const { return battle.allies(actor); }
  int64_t hp_ratio(const Unit& unit, const char* label) const {
    return battle.ratio(unit.stats.hp, unit.stats.max_hp, label);
  }
  // How many others on the actor's side bear a tag or name; none once the skill was used.
  int64_t others_before_use(std::string_view token) const {
    if (is_skill_used()) return 0;
    return allies().count(
        [&](const Unit& ally) { return &ally != &actor && ally.tagged_or_named(token); });
  }
  bool is_skill_used() const {
    return actor.passive_state.flag("skill_used:" + skill->id.as_text());
  }
  bool has_empty_slot() const { return !legal_empty_slots(battle, actor.team).empty(); }
};

Value has_enemy_behind(const Situation& now, int row) {
  return int{now.enemies().any([row](const Unit& enemy) { return enemy.slot.row >= row; })};
}

Value has_wounded_enemy(const Situation& now) {
  return int{now.enemies().any([&](const Unit& enemy) {
    const int64_t max_hp = std::max<int64_t>(1, enemy.stats.max_hp);
    const auto order =
        now.battle.compare_products(enemy.stats.hp, kWhole, max_hp, kWhole / 4, "enemy hp ratio");
    return order && *order < 0;
  })};
}

Value lowest_ally_ratio(const Situation& now) {
  int64_t lowest = kWhole;
  for (const Unit* ally : non_summons(now.allies())) {
    lowest = std::min(lowest, now.hp_ratio(*ally, "lowest hp ratio"));
  }
  return lowest;
}

Value most_ally_bleed(const Situation& now) {
  size_t most = 0;
  for (const Unit* ally : non_summons(now.allies())) most = std::max(most, ally->bleed.size());
  return most;
}

Value owns_no_summon(const Situation& now) {
  return int{now.has_empty_slot() && owned_living_summon_count(now.battle, now.actor) == 0};
}

Value may_summon(const Situation& now) {
  return int{now.skill ? has_summon_room(now.battle, now.actor, *now.skill) : now.has_empty_slot()};
}

Value captain_leads_wounded(const Situation& now) {
  const bool led = now.allies().any([](const Unit& ally) {
    return ally.tagged_or_named("captain") ||
           ally.role.as_text().find("captain") != std::string::npos;
  });
  return int{led && now.hp_ratio(now.actor, "self hp ratio") < kWhole / 2};
}

bool will_strike(const Unit& enemy, const Unit& actor, bool physical_only) {
  if (enemy.stun || !enemy.intent["target_ids"].contains(actor.id)) return false;
  if (enemy.intent.text("skill_id") == Skill::kNormalAttack) return true;
  const Skill* planned = enemy.planned_skill();
  return planned && planned->deals_direct_damage() &&
         (!physical_only || planned->damage_type.as_text() == "physical");
}

// Whether an enemy's plan will hit the actor before his next turn comes.
Value is_in_danger(const Situation& now, bool physical_only) {
  int64_t wait = -1;
  for (const Unit* enemy : now.enemies()) {
    if (!will_strike(*enemy, now.actor, physical_only)) continue;
    const int64_t speed = speed_value(now.battle, *enemy);
    if (wait < 0) wait = ticks_until_ready(now.actor, speed_value(now.battle, now.actor));
    if (ticks_until_ready(*enemy, speed) <= wait) return 1;
  }
  return 0;
}

// What rules ask for, and whether conditions may ask for it as a flag.
struct Fact {
  std::string_view name;
  bool is_flag;
  Value (*find)(const Situation& now);
};

constexpr Fact kFacts[] = {
    {"action_bar_bp", false, [](const Situation& now) { return Value(now.actor.action_bar); }},
    {"phase", false, [](const Situation& now) { return Value(now.actor.phase); }},
    {"bleed_layers", false, [](const Situation& now) { return Value(now.actor.bleed.size()); }},
    {"self_bleed_stacks", false,
     [](const Situation& now) { return Value(now.actor.bleed.size()); }},
    {"weak_remaining_actions", false,
     [](const Situation& now) { return Value(now.actor.weak_remaining_actions); }},
    {"self_hp_ratio_bp", false,
     [](const Situation& now) { return Value(now.hp_ratio(now.actor, "self hp ratio")); }},
    {"self_first_action", true,
     [](const Situation& now) { return Value(int{now.actor.normal_actions_completed == 0}); }},
    {"enemy_count", false, [](const Situation& now) { return Value(now.enemies().size()); }},
    {"ally_count", false, [](const Situation& now) { return Value(now.allies().size()); }},
    {"exposed_enemy_count", false,
     [](const Situation& now) { return Value(exposed_row(now.enemies()).size()); }},
    {"enemy_back_exists", true, [](const Situation& now) { return has_enemy_behind(now, 2); }},
    {"enemy_middle_or_back_exists", true,
     [](const Situation& now) { return has_enemy_behind(now, 1); }},
    // A truth, which no formula can use.
    {"protected_enemy_exists", true,
     [](const Situation& now) { return Value(!protected_units(now.enemies()).empty()); }},
    {"enemy_hp_below_25_exists", true, has_wounded_enemy},
    {"enemy_special_intent_exists", true,
     [](const Situation& now) {
       return Value(
           int{now.enemies().any([](const Unit& enemy) { return enemy.planned_skill(); })});
     }},
    {"ally_non_summon_lowest_hp_ratio_bp", false, lowest_ally_ratio},
    {"ally_non_summon_max_bleed_stacks", false, most_ally_bleed},
    {"legal_empty_slot_and_below_summon_limit", true, may_summon},
    {"legal_empty_slot_and_no_owned_summon", true, owns_no_summon},
    {"incoming_direct_before_next_action", true,
     [](const Situation& now) { return is_in_danger(now, false); }},
    {"incoming_physical_direct_before_next_action", true,
     [](const Situation& now) { return is_in_danger(now, true); }},
    {"captain_alive_and_self_hp_below_50", true, captain_leads_wounded},
    {"prince_hp_ratio_bp", false,
     [](const Situation& now) {
       const Unit* prince = now.battle.prince(opposing(now.actor.team));
       return Value(prince ? now.hp_ratio(*prince, "prince hp ratio") : 0);
     }},
    {"prince_weakness", true,
     [](const Situation& now) {
       const Unit* prince = now.battle.prince(opposing(now.actor.team));
       return Value(int{prince && prince->weak()});
     }},
    {"current_target_bleed_stacks", false,
     [](const Situation& now) { return Value(now.target ? now.target->bleed.size() : 0); }},
    {"current_target_weakness", true,
     [](const Situation& now) { return Value(int{now.target && now.target->weak()}); }},
    {"current_target_defense_intent", true,
     [](const Situation& now) { return Value(int{now.target && now.target->plans_defense()}); }},
};

constexpr Fact kTargetFacts[] = {
    {"target_action_bar_bp", false,
     [](const Situation& now) { return Value(now.target->action_bar); }},
    {"target_bleed_layers", false,
     [](const Situation& now) { return Value(now.target->bleed.size()); }},
};

constexpr Fact kSkillFacts[] = {
    {"self_first_action_and_skill_unused", true,
     [](const Situation& now) {
       return Value(int{now.actor.normal_actions_completed == 0 && !now.is_skill_used()});
     }},
    {"other_living_beast_and_skill_unused", true,
     [](const Situation& now) { return Value(int{now.others_before_use("beast") >= 1}); }},
    {"two_imperial_followers_and_skill_unused", true,
     [](const Situation& now) { return Value(int{now.others_before_use("imperial") >= 2}); }},
    {"two_other_living_goblins_and_skill_unused", true,
     [](const Situation& now) { return Value(int{now.others_before_use("goblin") >= 2}); }},
};

template <size_t N>
const Fact* find_among(const Fact (&facts)[N], std::string_view name) {
  const auto found = std::ranges::find(facts, name, &Fact::name);
  return found == std::end(facts) ? nullptr : found;
}

// The fact of that name in a situation; null when there is none.
const Fact* find_fact(const Situation& now, std::string_view name) {
  const Fact* fact = find_among(kFacts, name);
  if (!fact && now.target) fact = find_among(kTargetFacts, name);
  if (!fact && now.skill) fact = find_among(kSkillFacts, name);
  return fact;
}

}  // namespace

bool BattleFacts::is_flag(std::string_view name, bool for_trigger) {
  const Fact* fact = find_among(kFacts, name);
  if (!fact && for_trigger) fact = find_among(kSkillFacts, name);
  return fact && fact->is_flag;
}

Value BattleFacts::find_stat(const std::string& name) const {
  constexpr std::string_view kTarget = "target_";
  const Situation now{battle_, actor_, target_, skill_};
  if (const Fact* fact = find_fact(now, name)) return fact->find(now);
  if (!target_ && name == "target_max_hp") return 0;
  if (target_ && name.starts_with(kTarget)) {
    const Value stat = target_->stats.find(std::string_view(name).substr(kTarget.size()));
    if (!stat.is_null()) return stat;
  }
  return actor_.stats.find(name);
}

RuleResult BattleFacts::stat(const std::string& name) const {
  const Value found = find_stat(name);
  return as_stat(name, &found);
}

RuleResult BattleFacts::flag(const std::string& name) const {
  const Situation now{battle_, actor_, target_, skill_};
  const Fact* fact = find_fact(now, name);
  if (!fact || !fact->is_flag) return as_flag(name, battle_.flags.find(name));
  const Value found = fact->find(now);
  const Value holds = found.as_bool() || found.as_int() != 0;
  return as_flag(name, &holds);
}

RuleResult evaluate_formula(const Value& formula, const RuleFacts& facts) {
  RuleResult checked = RuleInterpreter::validate_formula(formula);
  return checked.ok ? RuleInterpreter::calculate(formula, facts) : checked;
}

}  // namespace battles
