/*
 * Finds the units that a target rule points at and checks later whether planned targets still fit
 * the rule. choose_targets narrows a side by row or condition, then by lowest value, and leaves
 * remaining ties to battle.pick. targets_still_legal goes through is_target_legal, which repeats
 * the conditions of place and side but not the ranking, so a change to where a rule looks has to
 * be made in both switches. Row 0 is the front, and higher rows lie behind it.
 */
#include "sim/battle/targets.h"

#include <cstdlib>

namespace battles {
namespace {

constexpr int kBackRow = 2;

UnitList in_row(const UnitList& units, int row) {
  return units.where([row](const Unit& unit) { return unit.slot.row == row; });
}

UnitList last_row(const UnitList& units) {
  // This is the rearmost row that holds a unit, not always kBackRow: with units in rows 0 and 1 it
  // is row 1. An empty list gives an empty result.
  int last = 0;
  for (const Unit* unit : units) last = std::max(last, unit->slot.row);
  return in_row(units, last);
}

// Those for whom the given number is lowest.
template <class Number>
UnitList lowest(const UnitList& units, Number number) {
  // Ties are kept, so health of 30, 20 and 20 returns both units with 20. Everything in best has
  // the same number, which is why comparing with best[0] is enough.
  UnitList best;
  for (Unit* unit : units) {
    if (!best.empty() && number(*unit) > number(best[0])) continue;
    if (!best.empty() && number(*unit) < number(best[0])) best = {};
    best.push(*unit);
  }
  return best;
}

Unit* weakest(Battle& battle, const UnitList& units) {
  return battle.pick(lowest(units, [](const Unit& unit) { return unit.stats.hp; }));
}

Unit* readiest(Battle& battle, const UnitList& units) {
  // The bar is negated so that the fullest one is lowest: 300 and 700 become -300 and -700, and
  // 700 wins.
  return battle.pick(lowest(units, [](const Unit& unit) { return -unit.action_bar; }));
}

// The one with the smallest share of its health left. On a tie the preferred one is taken.
Unit* most_wounded(Battle& battle, const UnitList& units, const Unit* preferred = nullptr) {
  UnitList best;
  for (Unit* unit : units) {
    if (!best.empty()) {
      // Compares the shares by multiplying crosswise, so no division rounds them. For 40 of 200
      // against 30 of 100 it sets 40 * 100 = 4000 against 30 * 200 = 6000, and the first is the
      // more wounded.
      const auto order =
          battle.compare_products(unit->stats.hp, best[0].stats.max_hp, best[0].stats.hp,
                                  unit->stats.max_hp, "lowest hp ratio");
      // Without a usable comparison no target is chosen at all.
      if (!order) return nullptr;
      if (*order > 0) continue;
      if (*order < 0) best = {};
    }
    best.push(*unit);
  }
  // The preferred unit matters only among equals, and taking it skips battle.pick.
  for (Unit* unit : best) {
    if (unit == preferred) return unit;
  }
  return battle.pick(best);
}

// Turns a null choice into an empty list, so callers of choose_targets see "nobody" as no targets
// and never as a null entry.
UnitList just(Unit* unit) {
  return unit ? UnitList(*unit) : UnitList();
}

Unit* choose_current_target(Battle& battle, const Unit& actor, const UnitList& exposed) {
  // An actor stays with its earlier target as long as that one is in the exposed row, even if
  // another enemy is now nearer by column.
  if (actor.current_target_id && !actor.current_target_id->as_text().empty()) {
    for (Unit* unit : exposed) {
      if (unit->id == *actor.current_target_id) return unit;
    }
  }
  return choose_normal_target(battle, actor);
}

// Whether a planned target still stands where the rule looks for one.
bool is_target_legal(const Battle& battle, const Unit& actor, const Unit& target, TargetRule rule) {
  if (!actor.living() || !target.living()) return false;
  const bool foe = target.team != actor.team;
  // The target's own side, because rows count as exposed, protected or last among its teammates.
  const UnitList side = battle.allies(target);
  switch (rule) {
    case TargetRule::kSelf:
      return &target == &actor;
    case TargetRule::kAllAllies:
      return !foe;
    case TargetRule::kMostWoundedAlly:
    case TargetRule::kBleedingAlly:
      // Leaves out summons as choose_targets does. Health and bleeding are not looked at again, so
      // a planned ally stays legal after being healed.
      return !foe && !target.summon;
    case TargetRule::kAllEnemies:
    case TargetRule::kAnyEnemy:
    case TargetRule::kWeakestEnemy:
    case TargetRule::kReadiestEnemy:
    case TargetRule::kEnemyPrince:
      return foe;
    case TargetRule::kReadiestBehindFront:
      return foe && target.slot.row > 0;
    case TargetRule::kWeakestProtected:
      return foe && protected_units(side).has(target);
    case TargetRule::kWeakestProtectedElseExposed:
      // While all foes stand in one row nobody is protected, and any of them will do; as soon as
      // somebody stands behind, only those behind count.
      return foe && (protected_units(side).empty() || protected_units(side).has(target));
    case TargetRule::kMostWoundedInBack:
      return foe && target.slot.row == kBackRow;
    case TargetRule::kReadiestWithSkillPlanned:
      return foe && target.planned_skill();
    case TargetRule::kLastRow:
      return foe && last_row(side).has(target);
    // Covers kCurrentTarget, kMostWoundedExposed and kExposedRow, which all strike the front row
    // that is held.
    default:
      return foe && exposed_row(side).has(target);
  }
}

}  // namespace

UnitList exposed_row(const UnitList& units) {
  // Starts one past the last row, so an empty list matches no row and yields an empty result.
  int first = Slot::kRows;
  for (const Unit* unit : units) first = std::min(first, unit->slot.row);
  return in_row(units, first);
}

UnitList protected_units(const UnitList& units) {
  const UnitList exposed = exposed_row(units);
  // exposed[0] is read only while a unit is being tested, and then the exposed row holds at least
  // one; an empty list never gets here.
  return units.where([&](const Unit& unit) { return unit.slot.row > exposed[0].slot.row; });
}

UnitList non_summons(const UnitList& units) {
  return units.where([](const Unit& unit) { return !unit.summon; });
}

Unit* choose_normal_target(Battle& battle, const Unit& actor) {
  // Only the distance between columns counts. From column 0 an enemy in column 1 comes before one
  // in column 2; from column 1 those in 0 and 2 tie.
  return battle.pick(lowest(exposed_row(battle.opponents(actor)), [&](const Unit& enemy) {
    return std::abs(enemy.slot.column - actor.slot.column);
  }));
}

UnitList choose_targets(Battle& battle, Unit& actor, const Targeting& targeting) {
  const UnitList enemies = battle.opponents(actor);
  switch (targeting.rule) {
    case TargetRule::kSelf:
      return UnitList(actor);
    case TargetRule::kAllAllies:
      return battle.allies(actor);
    case TargetRule::kAllEnemies:
      return enemies;
    case TargetRule::kMostWoundedAlly:
      return just(
          most_wounded(battle, non_summons(battle.allies(actor)), battle.prince(actor.team)));
    case TargetRule::kBleedingAlly:
      return just(
          most_wounded(battle, non_summons(battle.allies(actor)).where([&](const Unit& ally) {
            // Reaching the threshold is enough: with 4, an ally that has exactly 4 bleed entries
            // qualifies.
            return static_cast<int64_t>(ally.bleed.size()) >= targeting.bleed_threshold;
          }),
                       battle.prince(actor.team)));
    case TargetRule::kWeakestEnemy:
      return just(weakest(battle, enemies));
    case TargetRule::kReadiestEnemy:
      return just(readiest(battle, enemies));
    case TargetRule::kReadiestBehindFront:
      return just(
          readiest(battle, enemies.where([](const Unit& enemy) { return enemy.slot.row > 0; })));
    case TargetRule::kAnyEnemy:
      return just(battle.pick(enemies));
    case TargetRule::kWeakestProtected:
      return just(weakest(battle, protected_units(enemies)));
    case TargetRule::kWeakestProtectedElseExposed: {
      const UnitList behind = protected_units(enemies);
      return just(behind.empty() ? choose_normal_target(battle, actor) : weakest(battle, behind));
    }
    case TargetRule::kMostWoundedExposed:
      return just(most_wounded(battle, exposed_row(enemies)));
    case TargetRule::kMostWoundedInBack: {
      const UnitList back = in_row(enemies, kBackRow);
      if (!back.empty() || !targeting.fallback) return just(most_wounded(battle, back));
      // The new Targeting carries no fallback of its own, so this recursion goes one step deep
      // even if the fallback names the back row again. The threshold is passed on for a fallback
      // to kBleedingAlly.
      return choose_targets(
          battle, actor,
          {.rule = *targeting.fallback, .bleed_threshold = targeting.bleed_threshold});
    }
    case TargetRule::kReadiestWithSkillPlanned:
      return just(readiest(battle, enemies.where([](const Unit& enemy) {
        return !enemy.stun && enemy.planned_skill();
      })));
    case TargetRule::kExposedRow:
      return exposed_row(enemies);
    case TargetRule::kEnemyPrince:
      return just(battle.prince(opposing(actor.team)));
    case TargetRule::kLastRow:
      return just(battle.pick(last_row(enemies)));
    case TargetRule::kNobody:
      return {};
    // kTriggerTarget and kTriggerSource end up here too, since neither the actor nor the Targeting
    // tells who triggered anything.
    default:
      return just(choose_current_target(battle, actor, exposed_row(enemies)));
  }
}

bool targets_still_legal(const Battle& battle, const Unit& actor, const Skill& skill,
                         const Value& target_ids) {
  if (target_ids.empty()) return skill.allows_no_target();
  // One target that is gone or out of place makes the whole plan illegal, even if the others could
  // still be struck.
  return std::all_of(target_ids.begin(), target_ids.end(), [&](const Value& id) {
    const Unit* target = battle.find(id.as_text());
    return target && is_target_legal(battle, actor, *target, skill.targeting.rule);
  });
}

}  // namespace battles
