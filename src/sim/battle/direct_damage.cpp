/*
 * Resolves a direct hit from its rolls to the loss of health. snapshot_direct_damage fixes the
 * base amount, the critical and the variance; snapshot_status_rolls previews that snapshot on a
 * target not yet struck to roll status effects; apply_direct_damage then takes the amount through
 * bonuses, defenses, shields and damage sharing and changes the units. The stances it met come
 * back in the HitOutcome, and execute_defense_counters sends them through the same snapshot and
 * apply steps with the roles swapped.
 */
#include "sim/battle/direct_damage.h"

#include <algorithm>

#include "sim/battle/battle_facts.h"
#include "sim/battle/bleeding.h"
#include "sim/battle/build_effects.h"
#include "sim/battle/deaths.h"
#include "sim/battle/defenses.h"
#include "sim/battle/first_hits.h"
#include "sim/battle/passive_bonuses.h"
#include "sim/battle/prince_stats.h"

namespace battles {
namespace {

// In basis points: a critical rate of 7500 counts as 6000, or 60%, and the variance runs from 90%
// to 110%.
constexpr int64_t kMaxCriticalRate = 6000;
constexpr int64_t kLowestVariance = 9000;
constexpr int64_t kHighestVariance = 11000;

// What a skill deals before anything else counts.
Failure damage_formula_value(Battle& battle, const Unit& actor, const Unit& target,
                             const Skill& skill, int64_t& amount) {
  // A formula goes before everything else, even for a normal attack of a prince. Only without one
  // does the role matter: a prince's normal attack uses scaled might plus weapon_attack, and all
  // else uses the attack stat.
  if (skill.damage_formula.is_object()) {
    const RuleResult result =
        evaluate_formula(skill.damage_formula, BattleFacts(battle, actor, &target));
    if (!result.ok) return {"damage_formula", result.error};
    amount = result.value.as_int();
  } else if (skill.is_normal_attack && actor.role.as_text() == "prince") {
    amount = actor.stats.find("might").as_int();
    if (Failure failure = scale(amount, PrinceStats::kDamageOfMight, "normal attack might"))
      return failure;
    const Exact armed = add(amount, actor.stats.find("weapon_attack").as_int());
    if (armed.error) return {"normal attack", armed.error};
    amount = armed.value;
  } else {
    amount = actor.stats.attack;
  }
  if (!skill.is_normal_attack) return {};
  const Exact total = add(amount, actor.stats.find("normal_attack_bonus").as_int());
  amount = total.value;
  return total.error ? Failure{"normal attack", total.error} : Failure{};
}

// The sum of all that makes the attacker's hits stronger or weaker, in basis points.
int64_t attacker_bonus(Battle& battle, const Unit& actor, const Unit& target, const Skill& skill) {
  // Bonuses add up and are applied once by the caller: 2000 and 1000 give a factor of 13000, or
  // 130%, not 120% of 110%.
  int64_t total = actor.stats.damage_bonus_bp;
  const auto include = [&](int64_t bonus, const char* label) {
    total = battle.sum(total, bonus, label);
  };
  include(skill.modifier_damage_bonus_bp, "skill damage modifier");
  include(dynamic_damage_bonus_bp(battle, actor), "damage bonus");
  include(owned_summon_build_bonus(battle, actor), "owned summon build bonus");
  include(conditional_damage_bonus_bp(battle, actor, target, skill, DamageKind::kDirect),
          "conditional direct damage bonus");
  const std::string& type = skill.damage_type.as_text();
  if (type == "physical") {
    include(actor.stats.physical_damage_bonus_bp, "physical damage bonus");
  } else if (type == "magical") {
    include(actor.stats.magic_damage_bonus_bp, "magic damage bonus");
  }
  for (const Value& buff : actor.timed_damage_buffs) {
    const std::string buffed = buff.text_or("damage_type", "all");
    if (buffed == "all" || buffed == type) include(buff.integer("bonus_bp"), "timed damage bonus");
  }
  return total;
}

// What a frozen hit will take from its target at least, without spending anything.
Failure guaranteed_hp_damage(Battle& battle, const Unit& actor, const Unit& target,
                             const Skill& skill, const DamageSnapshot& snapshot, int64_t& damage) {
  // The attacker's bonuses, first-hit amounts and ignored defense have no part in this figure. An
  // amount of 1000 with a variance of 9000, a reduction of 2000, a defense of 100, a fixed
  // reduction of 20 and shields of 100 goes through 900, 720, 620, 600 and 500, less what others
  // share.
  int64_t amount = snapshot.amount;
  Failure failure;
  if (actor.weak()) failure = scale(amount, kWeakDamage, "status preview weak damage");
  // A critical counts here only where it weakens the hit; at a factor of 15000 it is left out,
  // which keeps the preview lower.
  if (!failure && snapshot.critical && actor.stats.critical_damage_bp < kWhole) {
    failure = scale(amount, actor.stats.critical_damage_bp, "status preview critical damage");
  }
  if (!failure) failure = scale(amount, snapshot.variance_bp, "status preview variance");
  if (failure) return failure;

  int64_t reduction =
      battle.sum(target.stats.defender_damage_reduction_bp,
                 campaign_bypass_reduction(battle, actor, target, skill.out_of_turn(), amount),
                 "status preview campaign reduction");
  int64_t fixed = target.stats.fixed_direct_damage_reduction;
  // Reads the same charges and stances as consume_defenses, but on a const target, so the real hit
  // still finds them unspent.
  for (const Passive& passive : target.passives()) {
    if (!has_flat_reduction(target, passive)) continue;
    fixed = battle.sum(fixed, passive.integer("amount"), "status preview fixed reduction");
  }
  for (const Value& stance : target.defense_stances) {
    if (!stance_covers(stance, skill.damage_type)) continue;
    reduction = battle.sum(reduction, stance.integer("reduction_bp"), "status preview reduction");
    fixed = battle.sum(fixed, stance.integer("fixed_reduction"), "status preview fixed reduction");
  }
  reduction = std::clamp<int64_t>(reduction, 0, kMaxDamageReduction);
  failure = scale(amount, kWhole - reduction, "status preview reduction");
  if (failure) return failure;
  const int64_t defense = battle.sum(target.stats.defense, dynamic_defense_bonus(battle, target),
                                     "status preview defense");
  amount = std::max<int64_t>(1, amount - std::max<int64_t>(0, defense));
  amount = std::max<int64_t>(1, amount - std::max<int64_t>(0, fixed));
  amount = std::max<int64_t>(0, amount - shield_total(battle, target));
  damage = amount - plan_damage_share(battle, target, amount, "direct").total;
  return battle.failure ? Failure{"status_preview", battle.failure.error} : Failure{};
}

}  // namespace

Failure snapshot_direct_damage(Battle& battle, Unit& actor, Unit& target, const Skill& skill,
                               DamageSnapshot& snapshot) {
  Failure failure = damage_formula_value(battle, actor, target, skill, snapshot.amount);
  if (failure) return failure;
  snapshot.amount = std::max<int64_t>(0, snapshot.amount);
  // The critical is rolled before the variance, and a skill that cannot crit skips its roll.
  // Changing either would alter the results drawn from the battle's shared generator.
  snapshot.critical = skill.can_crit && battle.rng.chance_fixed(std::min(
                                            actor.stats.critical_rate_bp, kMaxCriticalRate));
  snapshot.variance_bp =
      kLowestVariance + battle.rng.next_bounded(kHighestVariance - kLowestVariance + 1);
  return {};
}

Failure snapshot_status_rolls(Battle& battle, const Unit& actor, const Unit& target,
                              const Skill& skill, const DamageSnapshot& snapshot,
                              const Value& effects, std::vector<StatusRoll>& rolls) {
  int64_t damage = 0;
  Failure failure = guaranteed_hp_damage(battle, actor, target, skill, snapshot, damage);
  if (failure) return failure;
  // Compared with the target's present health, so the hit must not have been applied yet. Damage
  // equal to the health is lethal, and every effect gets the same verdict.
  const bool lethal = damage >= target.stats.hp;
  for (const Value& effect : effects) {
    failure = roll_status(battle, target, effect, lethal, rolls.emplace_back());
    if (failure) return failure;
  }
  return {};
}

Failure apply_direct_damage(Battle& battle, Unit& actor, Unit& target, const Skill& skill,
                            const DamageSnapshot& snapshot, HitOutcome& outcome) {
  int64_t amount = snapshot.amount;
  // The flat bonus joins before the percentages and grows with them: 100 plus 20 at a bonus of
  // 5000 gives 180, not 170. The call also marks the first hit as made on the actor.
  Failure failure = first_direct_flat_bonus(actor, target, skill.damage_type, amount);
  if (failure) return failure;
  const int64_t bonus = attacker_bonus(battle, actor, target, skill);
  failure = scale(amount, kWhole + bonus, "attacker damage bonuses");
  if (!failure && actor.weak()) failure = scale(amount, kWeakDamage, "weak damage modifier");
  if (!failure && snapshot.critical) {
    failure =
        scale(amount, std::max<int64_t>(0, actor.stats.critical_damage_bp), "critical damage");
  }
  if (!failure) failure = scale(amount, snapshot.variance_bp, "damage variance");
  if (failure) return failure;

  // From here on the target's charges and stances are spent, so this must run once per hit, and
  // after the attacker's steps above, which can still fail.
  Defense defense = consume_defenses(battle, target, skill.damage_type);
  const int64_t spared =
      campaign_bypass_reduction(battle, actor, target, skill.out_of_turn(), amount);
  // The reduction is worked out on a const target, so its use has to be noted here.
  if (spared > 0) target.passive_state.set("campaign_breakout_used", true);
  const int64_t reduction = std::clamp<int64_t>(
      battle.sum(battle.sum(defense.reduction_bp, spared, "campaign bypass reduction"),
                 target.stats.defender_damage_reduction_bp, "defender damage reduction"),
      0, kMaxDamageReduction);
  failure = scale(amount, kWhole - reduction, "damage reduction");
  if (failure) return failure;
  const int64_t ignored =
      battle.sum(actor.stats.defense_ignore, skill.defense_ignore, "defense ignore");
  // Ignoring defense stops at 0 and adds no damage: a defense of 80 with 100 ignored counts as 0,
  // not -20.
  const int64_t effective_defense = std::max<int64_t>(
      0,
      battle.sum(target.stats.defense, dynamic_defense_bonus(battle, target), "effective defense") -
          ignored);
  const int64_t fixed = battle.sum(target.stats.fixed_direct_damage_reduction,
                                   defense.fixed_reduction, "fixed direct reduction");
  amount = std::max<int64_t>(0, amount - effective_defense);
  // The floor of 1 comes after both subtractions, so a hit wholly stopped by defense still does 1,
  // which shields may yet absorb.
  amount = std::max<int64_t>(1, amount - std::max<int64_t>(0, fixed));

  const int64_t absorbed = absorb_with_shields(battle, target, amount);
  const SharePlan share = plan_damage_share(battle, target, amount - absorbed, "direct");
  // Of 100, shields taking 30 and others sharing 20 leave 50. A target with 40 health loses only
  // 40: that goes to lifesteal and the death check, while the event's hp_damage and the outcome
  // say 50.
  const int64_t damage = amount - absorbed - share.total;
  const int64_t before = target.stats.hp;
  target.stats.hp = std::max<int64_t>(0, before - damage);
  const int64_t lost = before - target.stats.hp;
  battle.emit("direct_damage", {{"amount_before_shield", amount},
                                {"critical", snapshot.critical},
                                {"damage_reduction_bp", reduction},
                                {"damage_type", skill.damage_type},
                                {"effective_defense", effective_defense},
                                {"hp_after", target.stats.hp},
                                {"hp_before", before},
                                {"hp_damage", damage},
                                {"owner_unit", actor.owner()},
                                {"shield_absorbed", absorbed},
                                {"skill_id", skill.id},
                                {"source_unit", actor.id},
                                {"target_unit", target.id},
                                {"variance_bp", snapshot.variance_bp}});
  apply_lifesteal(battle, actor, target, skill, lost);
  // Death or its prevention is settled before the sharers take their part, which was planned while
  // the target still had its old health.
  resolve_hp_after_damage(battle, target, {actor.id, skill.id, "direct"}, lost);
  commit_damage_share(battle, target, actor.id, skill.id, share);
  outcome = {damage, std::move(defense.counters)};
  return {};
}

Failure execute_defense_counters(Battle& battle, Unit& defender, Unit& attacker,
                                 const std::vector<Value>& counters) {
  for (const Value& stance : counters) {
    // Checked before each counter, since the hit may have felled the defender, and an earlier
    // counter the attacker.
    if (!defender.living() || !attacker.living()) break;
    const Skill counter = Skill::counter(stance);
    battle.emit("reaction_selected", {{"skill_id", counter.id},
                                      {"target_ids", Value::array({attacker.id})},
                                      {"trigger", "defense_counter"},
                                      {"unit_id", defender.id}});
    DamageSnapshot snapshot;
    HitOutcome unanswered;  // a counter provokes no other
    Failure failure = snapshot_direct_damage(battle, defender, attacker, counter, snapshot);
    if (!failure) {
      failure = apply_direct_damage(battle, defender, attacker, counter, snapshot, unanswered);
    }
    if (failure) return failure;
  }
  return {};
}

}  // namespace battles
