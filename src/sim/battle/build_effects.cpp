/*
 * Applies the passives that a build brings at three moments: after a hit, while damage to the
 * prince is divided, and when a summoner's bonus is added up. Each path first asks
 * applying_effects for the strongest passive of each group. Lifesteal heals and hands what was too
 * much to the shield effects. Damage sharing takes two steps: a plan that changes no health, and a
 * commit that takes the health and then settles deaths.
 */
#include "sim/battle/build_effects.h"

#include <algorithm>
#include <map>
#include <string>

#include "sim/battle/deaths.h"
#include "sim/battle/defenses.h"
#include "sim/battle/summons.h"

namespace battles {
namespace {

// Effects with a list of scopes act in those only.
struct Scope {
  std::string_view field;
  std::string_view name;

  bool covers(const Passive& passive) const {
    return field.empty() || passive.document[field].contains(name);
  }
};

// The effects of a type that apply: of each group that does not stack the strongest, by group.
// Older inputs choose it before they look at the scope.
std::vector<const Passive*> applying_effects(const Battle& battle, const Unit& unit,
                                             std::string_view type, std::string_view amount_field,
                                             const Scope& scope = {}) {
  // Inputs under rules version 3 get none of these effects, and neither does a unit that is no
  // longer living.
  if (battle.rules_version < 3 || !unit.living()) return {};
  std::map<std::string, const Passive*> strongest;
  for (const Passive& passive : unit.passives()) {
    if (passive.type != type) continue;
    // Filtering before the choice lets a weaker effect act where the stronger has no say. With
    // 3000 for normal hits and 2000 for active ones in one group, an active hit gets 2000 here;
    // under an older scope version the 3000 wins the group and is then dropped below, which leaves
    // nothing.
    if (battle.build_effect_scope_version >= 2 && !scope.covers(passive)) continue;
    const Passive*& kept = strongest[passive.document.text("stack_group")];
    // Of equal amounts the first passive stays.
    if (!kept || passive.integer(amount_field) > kept->integer(amount_field)) kept = &passive;
  }
  std::vector<const Passive*> applying;
  // The map is ordered by group name, so effects act and emit their events in that order, whatever
  // the order of the passives.
  for (const auto& [group, passive] : strongest) {
    if (scope.covers(*passive)) applying.push_back(passive);
  }
  return applying;
}

Failure shield_from_overheal(Battle& battle, Unit& prince, int64_t overheal,
                             const Value& packet_id) {
  for (const Passive* passive :
       applying_effects(battle, prince, "overheal_to_shield", "ratio_bp")) {
    // Every group starts from the whole overheal; it is not divided among them.
    int64_t shield = overheal;
    if (Failure failure = scale(shield, passive->integer("ratio_bp"), "overheal shield")) {
      return {"overheal", failure.error};
    }
    // The event reports what the shields really gained, measured as a difference, beside what was
    // requested.
    const int64_t before = shield_total(battle, prince);
    add_shield(battle, prince, passive->id, shield);
    battle.emit("overheal_shield_resolved", {{"actual", shield_total(battle, prince) - before},
                                             {"modifier_instance_id", passive->id},
                                             {"packet_id", packet_id},
                                             {"requested", shield},
                                             {"source_id", passive->document["source_id"]},
                                             {"source_unit", prince.id}});
  }
  return {};
}

// Heals the prince by one lifesteal effect.
Failure steal_life(Battle& battle, Unit& prince, const Unit& target, const Passive& passive,
                   int64_t hp_lost, const Value& packet_id) {
  int64_t base = hp_lost;
  Failure failure = scale(base, passive.integer("rate_bp"), "lifesteal base");
  int64_t requested = base;
  if (!failure) {
    // The healing bonus goes into the requested amount only to measure the overheal; heal itself
    // is handed the base. With 1000 lost, a rate of 2000 and a bonus of 5000, the base is 200 and
    // the request 300. If the prince gains just 100, 200 are left for shields.
    failure = scale(requested, kWhole + prince.stats.healing_bonus_bp, "lifesteal healing");
  }
  if (failure) return {"lifesteal", failure.error};
  requested = std::max<int64_t>(0, requested);
  const int64_t before = prince.stats.hp;
  heal(battle, prince, prince, base, passive.id);
  const int64_t actual = prince.stats.hp - before;
  const int64_t overheal = std::max<int64_t>(0, requested - actual);
  battle.emit("lifesteal_resolved", {{"actual", actual},
                                     {"hp_damage", hp_lost},
                                     {"modifier_instance_id", passive.id},
                                     {"overheal", overheal},
                                     {"packet_id", packet_id},
                                     {"requested", requested},
                                     {"source_id", passive.document["source_id"]},
                                     {"source_unit", prince.id},
                                     {"target_unit", target.id}});
  return overheal > 0 ? shield_from_overheal(battle, prince, overheal, packet_id) : Failure{};
}

}  // namespace

void apply_lifesteal(Battle& battle, Unit& actor, const Unit& target, const Skill& skill,
                     int64_t hp_lost) {
  if (hp_lost <= 0 || !actor.living() || actor.role.as_text() != "prince" ||
      target.team != Team::kEnemy) {
    return;
  }
  const char* scope = skill.is_normal_attack ? "normal" : skill.reaction ? "counter" : "active";
  // The packet is named after the latest event, so this must run before anything else is emitted
  // after the damage: with 12 events it is damage/11. It is fixed before the loop, because the
  // effects emit events of their own and must all name the same packet.
  const Value packet_id = "damage/" + std::to_string(battle.events.size() - 1);
  for (const Passive* passive :
       applying_effects(battle, actor, "lifesteal", "rate_bp", {"damage_scopes", scope})) {
    Failure failure = steal_life(battle, actor, target, *passive, hp_lost, packet_id);
    if (failure) return battle.fail(failure);
  }
}

SharePlan plan_damage_share(Battle& battle, const Unit& target, int64_t amount,
                            std::string_view kind) {
  if (amount <= 0 || target.role.as_text() != "prince") return {};
  const auto effects =
      applying_effects(battle, target, "summon_damage_share", "ratio_bp", {"damage_kinds", kind});
  if (effects.empty()) return {};
  // A summon must be both called and owned by the prince himself; summons of his summons take no
  // share.
  const UnitList summons = battle.allies(target).where([&](const Unit& ally) {
    return ally.summoner_unit_id == target.id && ally.owner_unit_id == target.id &&
           ally.role.as_text() == "summon";
  });
  if (summons.empty()) return {};
  // Health does not change while planning, so this keeps what each summon can still take after the
  // rows already planned.
  std::array<int64_t, UnitList::kMost> capacities;
  for (size_t i = 0; i < summons.size(); ++i) capacities[i] = summons[i].stats.hp;
  SharePlan plan;
  for (const Passive* passive : effects) {
    // A later effect takes its part of what the earlier ones left. Of 1000 damage, two effects of
    // 3000 move 300 and then 210, if the summons have the health for it.
    int64_t budget = amount - plan.total;
    if (Failure failure = scale(budget, passive->integer("ratio_bp"), "summon share")) {
      return battle.fail({"share", failure.error}), SharePlan{};
    }
    const auto count = static_cast<int64_t>(summons.size());
    for (size_t i = 0; i < summons.size(); ++i) {
      // The remainder goes one point each to the first summons: 100 among three gives 34, 33 and
      // 33.
      const int64_t planned = budget / count + (static_cast<int64_t>(i) < budget % count);
      // What exceeds a summon's health is not offered to the others and stays out of the total.
      const int64_t moved = std::min(planned, capacities[i]);
      if (moved == 0) continue;
      capacities[i] -= moved;
      plan.total += moved;
      // Rows point at the units and passives themselves, so a plan must be committed while those
      // still exist.
      plan.rows.push_back({&summons[i], moved, planned, passive});
    }
  }
  return plan;
}

void commit_damage_share(Battle& battle, const Unit& prince, const Value& source_id,
                         const Value& skill_id, const SharePlan& plan) {
  if (plan.rows.empty() || !prince.living() || battle.outcome == Outcome::kDefeat) return;
  UnitList struck;
  for (const SharePlan::Row& row : plan.rows) {
    // A summon may have fallen since the plan was made; its part is then dropped, not given to
    // another.
    if (!row.summon->living()) continue;
    const int64_t before = row.summon->stats.hp;
    row.summon->stats.hp = std::max<int64_t>(0, before - row.amount);
    const int64_t lost = before - row.summon->stats.hp;
    battle.emit("shared_damage", {{"actual", lost},
                                  {"hp_after", row.summon->stats.hp},
                                  {"hp_before", before},
                                  {"hp_damage", lost},
                                  {"modifier_instance_id", row.passive->id},
                                  {"planned", row.planned},
                                  {"prince_unit", prince.id},
                                  {"skill_id", skill_id},
                                  {"source_id", row.passive->document["source_id"]},
                                  {"source_unit", source_id},
                                  {"target_unit", row.summon->id}});
    // Several effects can hit the same summon. It is listed once, and its death is settled after
    // all rows have landed, so that no death disturbs the remaining rows.
    if (!struck.has(*row.summon)) struck.push(*row.summon);
  }
  // Momentum does not follow from shared damage, so nothing counts as lost here.
  for (Unit* summon : struck) {
    resolve_hp_after_damage(battle, *summon, {source_id, skill_id, "damage_share"}, 0);
  }
}

int64_t owned_summon_build_bonus(Battle& battle, const Unit& actor) {
  const auto effects = applying_effects(battle, actor, "owned_summon_damage", "per_summon_bp");
  if (effects.empty()) return 0;
  const int64_t count = owned_living_summon_count(battle, actor);
  int64_t total = 0;
  for (const Passive* passive : effects) {
    const Exact bonus = multiply(count, passive->integer("per_summon_bp"));
    // An overflow gives up the whole bonus, including what earlier effects had added.
    if (bonus.error) return battle.fail({"summon_bonus", bonus.error}), 0;
    total = battle.sum(total, bonus.value, "owned summon bonus");
    // Without summons the effect adds 0 and stays out of the event log. With 3 summons at 500 each
    // it adds 1500.
    if (count == 0) continue;
    battle.emit("summon_build_bonus", {{"bonus_bp", bonus.value},
                                       {"modifier_instance_id", passive->id},
                                       {"source_id", passive->document["source_id"]},
                                       {"source_unit", actor.id},
                                       {"summon_count", count}});
  }
  return total;
}

}  // namespace battles
