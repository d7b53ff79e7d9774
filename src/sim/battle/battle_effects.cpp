#include "sim/battle/battle_effects.h"

#include <algorithm>
#include <iterator>
#include <string_view>

#include "sim/battle/bleeding.h"
#include "sim/battle/defenses.h"
#include "sim/battle/passive_bonuses.h"
#include "sim/battle/statuses.h"
#include "sim/battle/summons.h"
#include "sim/battle/targets.h"

namespace battles {
namespace {

struct Cast {
  Battle& battle;
  Unit& actor;
  const Value& effect;
  const Skill& skill;

  // The source that a stance, buff or shield names.
  Value source_id() const { return effect.text_or("source_id", skill.id.as_text()); }
};

Failure add_defense_stance(const Cast& cast, Unit& unit) {
  const Value& effect = cast.effect;
  const DefenseSkillBonus bonus = defense_skill_modifier(cast.battle, cast.actor);
  const bool physical_only = effect.flag("physical_only");
  const std::string type = physical_only ? "physical" : effect.text_or("damage_type", "all");
  const Value stance = Object{
      {"source_id", cast.source_id()},
      {"reduction_bp",
       clamped_sum(effect.integer("reduction_bp"), bonus.reduction_bp, 0, kMaxDamageReduction)},
      {"fixed_reduction", std::max<int64_t>(0, effect.integer("fixed_reduction"))},
      {"remaining_hits",
       std::max<int64_t>(1, effect.integer("charges", effect.integer("remaining_hits", 1)))},
      {"damage_type", normalize_damage_type(type)},
      {"expires_on_action_start",
       effect.flag("expires_on_next_action", effect.flag("expires_on_action_start", true))},
      {"counter_damage_formula", effect["counter_damage_formula"]},
      {"counter_damage_type",
       normalize_damage_type(effect.text_or("counter_damage_type", "physical"))},
      {"counter_can_crit", effect.flag("counter_can_crit")},
      {"counter_damage_bonus_bp", bonus.counter_damage_bp}};
  unit.defense_stances.push(stance);
  cast.battle.emit("defense_stance_added", {{"stance", stance}, {"unit_id", unit.id}});
  return {};
}

Failure heal_unit(const Cast& cast, Unit& unit) {
  int64_t amount = 0;
  Failure failure = effect_amount(cast.battle, cast.actor, unit, cast.effect, amount);
  if (!failure) heal(cast.battle, cast.actor, unit, amount, cast.skill.id);
  return failure;
}

Failure remove_layers(const Cast& cast, Unit& unit) {
  remove_bleed(cast.battle, cast.actor, unit,
               cast.effect.integer("count", cast.effect.integer("layers")), cast.skill.id);
  return {};
}

Failure remove_status(const Cast& cast, Unit& unit) {
  const Value status = cast.effect["status"];
  if (status == name_of(Status::kWeak)) {
    unit.weak_remaining_actions = 0;
  } else if (status == name_of(Status::kStun)) {
    unit.stun = false;
  } else {
    return {"remove_status", "unsupported cleanse status"};
  }
  cast.battle.emit("status_removed", {{"reason", "skill_cleanse"},
                                      {"skill_id", cast.skill.id},
                                      {"source_unit", cast.actor.id},
                                      {"status", status},
                                      {"target_unit", unit.id}});
  return {};
}

Failure grant_shield(const Cast& cast, Unit& unit) {
  int64_t amount = 0;
  Failure failure = effect_amount(cast.battle, cast.actor, unit, cast.effect, amount);
  if (!failure) add_shield(cast.battle, unit, cast.source_id(), amount);
  return failure;
}

Failure gain_action_bar(const Cast& cast, Unit& unit) {
  const int64_t amount = cast.effect.integer("amount_bp", cast.effect.integer("amount"));
  unit.action_bar =
      std::max<int64_t>(0, cast.battle.sum(unit.action_bar, amount, "action bar gain"));
  cast.battle.emit("action_bar_gained", {{"action_bar_bp", unit.action_bar},
                                         {"amount_bp", amount},
                                         {"source_unit", cast.actor.id},
                                         {"target_unit", unit.id}});
  return {};
}

Failure summon(const Cast& cast, Unit& actor) {
  return summon_units(cast.battle, actor, cast.effect, cast.skill.id);
}

Failure add_timed_damage_buff(const Cast& cast, Unit& unit) {
  const Value& effect = cast.effect;
  const Value buff =
      Object{{"source_id", cast.source_id()},
             {"bonus_bp", effect.integer("damage_bonus_bp", effect.integer("bonus_bp"))},
             {"damage_type", normalize_damage_type(effect.text_or("damage_type", "all"))},
             {"remaining_actions", std::max<int64_t>(1, effect.integer("duration_actions", 1))},
             {"new_this_action", &unit == &cast.actor},
             {"once_per_battle", effect.flag("once_per_battle")}};
  unit.timed_damage_buffs.push(buff);
  cast.battle.emit("timed_damage_buff_added", {{"buff", buff}, {"unit_id", unit.id}});
  return {};
}

Failure damage_self(const Cast& cast, Unit& actor) {
  int64_t amount = 0;
  Failure failure = effect_amount(cast.battle, actor, actor, cast.effect, amount);
  if (!failure) {
    apply_status_damage(cast.battle, actor.id, actor, amount, cast.skill.id, "self_damage");
  }
  return failure;
}

Failure break_defense_intent(const Cast& cast, Unit& unit) {
  if (unit.intent.empty()) return {};
  unit.intent.set("defense_broken", true);
  cast.battle.emit("defense_intent_broken", {{"skill_id", unit.intent.text("skill_id")},
                                             {"source_unit", cast.actor.id},
                                             {"target_unit", unit.id}});
  return {};
}

Failure refresh_layers(const Cast& cast, Unit& unit) {
  refresh_bleed(cast.battle, cast.actor, unit,
                std::max<int64_t>(1, cast.effect.integer("duration_actions", 1)));
  return {};
}

enum class Recipients { kTargets, kTargetsOrActor, kActor };

struct Effect {
  std::string_view type;
  Recipients recipients;
  bool living_only;
  Failure (*apply)(const Cast& cast, Unit& unit);
};

constexpr Effect kEffects[] = {
    {"defense_stance", Recipients::kTargetsOrActor, true, add_defense_stance},
    {"heal", Recipients::kTargetsOrActor, true, heal_unit},
    {"remove_bleed", Recipients::kTargetsOrActor, false, remove_layers},
    {"remove_status", Recipients::kTargets, true, remove_status},
    {"grant_shield", Recipients::kTargets, true, grant_shield},
    {"gain_action_bar", Recipients::kTargetsOrActor, true, gain_action_bar},
    {"summon", Recipients::kActor, false, summon},
    {"timed_damage_buff", Recipients::kTargetsOrActor, true, add_timed_damage_buff},
    {"self_damage", Recipients::kActor, false, damage_self},
    {"break_defense_intent", Recipients::kTargets, true, break_defense_intent},
    {"refresh_bleed", Recipients::kTargets, false, refresh_layers},
};

}  // namespace

bool is_battle_effect(std::string_view type) {
  return std::ranges::find(kEffects, type, &Effect::type) != std::end(kEffects);
}

Failure apply_battle_effect(Battle& battle, Unit& actor, const UnitList& targets,
                            const Value& effect, const Skill& skill) {
  if (!effect.is_object()) return {"battle_effect", "battle effect must be an object"};
  const std::string type = effect["type"].to_text();
  const auto kind = std::ranges::find(kEffects, type, &Effect::type);
  if (kind == std::end(kEffects)) {
    return {"battle_effect.type", "unknown battle effect: " + type};
  }
  UnitList recipients = targets;
  if (const Value* rule = effect.find("target_rule")) {
    recipients = choose_targets(battle, actor, {.rule = parse_target_rule(rule->as_text())});
  }
  if (kind->recipients == Recipients::kActor ||
      (recipients.empty() && kind->recipients == Recipients::kTargetsOrActor)) {
    recipients = UnitList(actor);
  }
  for (Unit* unit : recipients) {
    if (kind->living_only && !unit->living()) continue;
    if (Failure failure = kind->apply({battle, actor, effect, skill}, *unit)) return failure;
  }
  return {};
}

}  // namespace battles
