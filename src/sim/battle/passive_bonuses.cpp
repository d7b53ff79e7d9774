/*
 * Works out what a unit's passives add to damage, speed, defense, skills and status resistance.
 * Each function walks the passives of the unit, picks those whose type it knows, tests their
 * conditions against the present battle and adds their values with battle.sum, whose label names
 * the sum being made. Nothing is kept between calls, so a change in health, allies or opponents
 * counts at the next call. The functions that add take the battle as mutable because they can make
 * it fail.
 */
#include "sim/battle/passive_bonuses.h"

#include <algorithm>
#include <limits>

namespace battles {
namespace {

// Added to a total in basis points, so it is worth a tenth more damage.
constexpr int64_t kBossHunterBonus = 1000;

// How many others on its side bear the tag that a pack passive names.
int64_t pack_size(const Battle& battle, const Unit& unit, const Passive& passive) {
  // The unit itself is left out by its address, not its name, so another unit of the same kind
  // still counts.
  const std::string& tag = passive.document.text("other_tag");
  return battle.allies(unit).count(
      [&](const Unit& other) { return &other != &unit && other.tagged_or_named(tag); });
}

// Without min_enemy_count the bound is 0 and the condition holds.
bool faces_enough(const Battle& battle, const Unit& unit, const Passive& passive) {
  return static_cast<int64_t>(battle.opponents(unit).size()) >= passive.integer("min_enemy_count");
}

// Strictly below the threshold: at 5000, a unit with 50 of 100 health is not yet wounded, with 49
// it is. Compare is_low, where the passive decides about the exact threshold.
bool is_wounded(Battle& battle, const Unit& unit, const Passive& passive, const char* label) {
  return battle.ratio(unit.stats.hp, unit.stats.max_hp, label) < passive.integer("threshold_bp");
}

// The inclusive flag of the passive says whether health exactly at the threshold counts.
bool is_low(Battle& battle, const Unit& unit, const Passive& passive, const char* label) {
  return battle.hp_within(unit, passive.integer("threshold_bp"), passive.document.flag("inclusive"),
                          label);
}

// Only bleed, weak and stun can be found here; for another status the answer is false.
bool holds_status(const Unit& unit, Status status) {
  return (status == Status::kBleed && !unit.bleed.empty()) ||
         (status == Status::kWeak && unit.weak()) || (status == Status::kStun && unit.stun);
}

// Whether a list of allowed words is missing, empty, or holds one for which the test is true.
template <class Test>
bool allows(const Value& document, std::string_view filter, Test test) {
  const Value words = document[filter];
  return words.empty() || std::any_of(words.begin(), words.end(),
                                      [&](const Value& word) { return test(word.as_text()); });
}

// Normal attacks, out-of-turn skills and active skills are kept apart, and a normal attack never
// counts as a counter. physical_direct asks for the kind of damage and so takes in physical normal
// attacks and counters, while physical_skill takes active skills only, but their bleed as well. An
// unknown scope fits nothing.
bool fits_scope(const Skill& skill, std::string_view scope, DamageKind kind) {
  const bool active = !skill.is_normal_attack && !skill.out_of_turn();
  const std::string& type = skill.damage_type.as_text();
  if (scope == "active") return active;
  if (scope == "normal") return skill.is_normal_attack;
  if (scope == "counter") return !skill.is_normal_attack && skill.out_of_turn();
  if (scope == "physical_direct") return kind == DamageKind::kDirect && type == "physical";
  if (scope == "physical_skill") return active && type == "physical";
  if (scope == "magic_skill") return active && type == "magical";
  return scope == "all";
}

// All conditions must hold, and one that the filter leaves out holds by itself. A target_hp_max_bp
// of 0 means no limit on health, not a target without health.
bool fits_target(Battle& battle, const Value& filter, const Unit& target) {
  // A boss may be marked by the tag or by boss_tag alone, and either satisfies a filter that asks
  // for the tag boss.
  const auto has_tag = [&](const std::string& tag) {
    return target.has_tag(tag) || (tag == "boss" && target.boss_tag);
  };
  return allows(filter, "target_rows",
                [&](const std::string& row) { return row == target.slot.row_name().as_text(); }) &&
         allows(
             filter, "target_statuses_any",
             [&](const std::string& name) { return holds_status(target, parse_status(name)); }) &&
         allows(filter, "target_tags_any", has_tag) &&
         !(filter.flag("exclude_boss") && target.boss_tag) &&
         !(filter.flag("requires_target_full_hp") && target.stats.hp != target.stats.max_hp) &&
         (filter.integer("target_hp_max_bp") <= 0 ||
          battle.hp_within(target, filter.integer("target_hp_max_bp"), filter.flag("inclusive"),
                           "conditional target hp")) &&
         !(filter.flag("requires_defense_intent_or_stance") && target.defense_stances.empty() &&
           !target.plans_defense());
}

}  // namespace

// The dead get nothing. A passive whose condition fails is skipped, and the rest add up.
int64_t dynamic_damage_bonus_bp(Battle& battle, const Unit& unit) {
  if (!unit.living()) return 0;
  int64_t total = 0;
  for (const Passive& passive : unit.passives()) {
    int64_t bonus = 0;
    if (passive.type == "low_health_damage" || passive.type == "low_health_damage_speed") {
      if (!is_wounded(battle, unit, passive, "damage passive hp ratio")) continue;
      bonus = passive.integer("damage_bonus_bp");
    } else if (passive.type == "group_damage") {
      // Grows with the pack up to a limit: three others at 500 each make 1500, which a maximum of
      // 1000 cuts to 1000. Without a maximum, the largest safe integer stands in and cuts nothing
      // in practice.
      const Exact pack =
          multiply(pack_size(battle, unit, passive), passive.integer("bonus_per_other_bp"));
      if (pack.error) battle.fail({"group damage", pack.error});
      bonus = std::min(pack.value, passive.integer("maximum_bonus_bp", Json::kSafeIntegerMax));
    } else if (passive.type == "low_hp_stats") {
      if (!is_low(battle, unit, passive, "low hp stats")) continue;
      bonus = passive.integer("direct_damage_bonus_bp");
    } else if (passive.type == "conditional_stats") {
      if (!faces_enough(battle, unit, passive)) continue;
      bonus = passive.integer("damage_bonus_bp");
    } else {
      continue;
    }
    total = battle.sum(total, bonus, "low hp damage");
  }
  return total;
}

int64_t dynamic_speed_bonus_bp(Battle& battle, const Unit& unit) {
  if (!unit.living()) return 0;
  int64_t total = 0;
  for (const Passive& passive : unit.passives()) {
    // pack_speed gives its bonus once, however many others share the tag. low_health_damage_speed
    // also counts in dynamic_damage_bonus_bp, under the same threshold.
    const bool faster = (passive.type == "pack_speed" && pack_size(battle, unit, passive) > 0) ||
                        (passive.type == "low_health_damage_speed" &&
                         is_wounded(battle, unit, passive, "speed passive hp ratio"));
    if (faster) total = battle.sum(total, passive.integer("speed_bonus_bp"), "speed bonus");
  }
  return total;
}

int64_t dynamic_defense_bonus(Battle& battle, const Unit& unit) {
  if (!unit.living()) return 0;
  int64_t total = 0;
  for (const Passive& passive : unit.passives()) {
    // Doubles as the answer: it stays null unless a passive applies, and then names the sum.
    const char* label = nullptr;
    if (passive.type == "low_health_defense") {
      if (is_wounded(battle, unit, passive, "defense passive hp ratio"))
        label = "low health defense";
    } else if (passive.type == "low_hp_stats") {
      if (is_low(battle, unit, passive, "low hp defense")) label = "low hp defense";
    } else if (passive.type == "conditional_stats") {
      if (faces_enough(battle, unit, passive)) label = "conditional defense";
    }
    if (label) total = battle.sum(total, passive.integer("defense_bonus"), label);
  }
  return total;
}

int64_t skill_effect_bonus(Battle& battle, const Unit& unit, const Value& skill_id,
                           std::string_view scope) {
  constexpr std::string_view kCounter = ":counter";
  std::string_view skill = skill_id.as_text();
  // A counter bears the id of its skill with this suffix, and dropping it lets a specialty in the
  // skill strengthen its counter too.
  if (skill.ends_with(kCounter)) skill.remove_suffix(kCounter.size());
  int64_t total = 0;
  for (const Passive& passive : unit.passives()) {
    if (passive.type == "skill_effect_bonus" && passive.document.text("skill_id") == skill &&
        passive.document.text("effect_scope") == scope) {
      total = battle.sum(total, passive.integer("bonus_bp"), "skill specialty additive bonus");
    }
  }
  return total;
}

// Starts from the specialty in the skill, adds the campaign trait against bosses, then each
// conditional passive that fits skill, target and number of enemies. The limit of a passive holds
// for its own bonus, not for the total.
int64_t conditional_damage_bonus_bp(Battle& battle, const Unit& actor, const Unit& target,
                                    const Skill& skill, DamageKind kind) {
  if (!actor.living()) return 0;
  int64_t total =
      skill_effect_bonus(battle, actor, skill.id, kind == DamageKind::kBleed ? "bleed" : "direct");
  if (target.boss_tag && battle.has_campaign_trait(actor, "pursuer_boss_hunter")) {
    total = battle.sum(total, kBossHunterBonus, "campaign boss damage");
  }
  for (const Passive& passive : actor.passives()) {
    if (passive.type != "conditional_damage_bonus") continue;
    const Value& filter = passive.document;
    // For bleed damage a passive must both cover all damage and ask for the snapshot; one of the
    // two is not enough.
    const bool bleeds = filter.text("damage_scope") == "all" && filter.flag("snapshot_for_bleed");
    const auto enemies = static_cast<int64_t>(battle.opponents(actor).size());
    if ((kind == DamageKind::kBleed && !bleeds) ||
        !fits_scope(skill, filter.text_or("skill_scope", "all"), kind) ||
        !fits_target(battle, filter, target) || enemies < filter.integer("min_enemy_count")) {
      continue;
    }
    // With bonus_bp 500, per_enemy_bonus_bp 200 and three enemies, the bonus is 500 + 600 = 1100;
    // a max_bonus_bp of 1000 lowers it to 1000, while 0 sets no limit.
    const Exact for_enemies = multiply(enemies, filter.integer("per_enemy_bonus_bp"));
    // An overflowing product fails the battle, and the total gathered so far is dropped.
    if (for_enemies.error) return battle.fail({"conditional_damage_bonus", for_enemies.error}), 0;
    int64_t bonus =
        battle.sum(filter.integer("bonus_bp"), for_enemies.value, "conditional damage bonus");
    const int64_t highest = filter.integer("max_bonus_bp");
    if (highest > 0) bonus = std::min(bonus, highest);
    total = battle.sum(total, bonus, "conditional damage bonus total");
  }
  return total;
}

// Takes only the conditional_stats share of dynamic_damage_bonus_bp, without asking whether the
// unit lives. Adding both results would count that share twice.
int64_t conditional_stats_damage_bonus_bp(Battle& battle, const Unit& unit) {
  int64_t total = 0;
  for (const Passive& passive : unit.passives()) {
    if (passive.type == "conditional_stats" && faces_enough(battle, unit, passive)) {
      total = battle.sum(total, passive.integer("damage_bonus_bp"), "conditional stats damage");
    }
  }
  return total;
}

// Several such modifiers add up, the reduction and the counter damage each in a sum of its own.
DefenseSkillBonus defense_skill_modifier(Battle& battle, const Unit& unit) {
  DefenseSkillBonus bonus;
  for (const Passive& passive : unit.passives()) {
    if (passive.type != "defense_skill_modifier") continue;
    bonus.reduction_bp = battle.sum(bonus.reduction_bp, passive.integer("reduction_bonus_bp"),
                                    "defense skill modifier");
    bonus.counter_damage_bp =
        battle.sum(bonus.counter_damage_bp, passive.integer("counter_damage_bonus_bp"),
                   "counter damage modifier");
  }
  return bonus;
}

int64_t passive_status_resistance_bonus(Battle& battle, const Unit& unit) {
  int64_t total = 0;
  for (const Passive& passive : unit.passives()) {
    if (passive.type == "boss_status_resistance") {
      total = battle.sum(total, passive.integer("status_resistance_bonus_bp"), "status resistance");
    }
  }
  return total;
}

// A tag made of the status name and _immune protects against that status. Bleed alone has two more
// ways out, the skeleton tag and the bleed_immunity trait.
bool status_immune(const Unit& unit, Status status) {
  if (unit.has_tag(name_of(status).as_text() + "_immune")) return true;
  return status == Status::kBleed &&
         (unit.has_tag("skeleton") ||
          std::ranges::any_of(unit.passives(), [](const Passive& passive) {
            return passive.type == "bleed_immunity";
          }));
}

}  // namespace battles
