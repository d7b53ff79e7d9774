/*
 * Builds skills from documents, or from the few values that a counter or a passive offers, and
 * answers what the battle asks about them. The constructor reads a whole document, and
 * normal_attack then overrides part of the result; counter starts from named, whose skill has an
 * id and defaults but no document.
 */
#include "sim/battle/skill.h"

#include <algorithm>
#include <string>

#include "sim/battle/kinds.h"

namespace battles {

// The document is declared first in the class and so is filled before the members that read it.
// The type and the reaction trigger are views, so their text must live as long as the skill. A
// skill that names no reaction_trigger answers to its own type.
Skill::Skill(const Value& id, const Value& from)
    : document(from),
      id(id),
      is_normal_attack(id.as_text() == kNormalAttack),
      type(from.text("type")),
      targeting(Targeting::of_skill(document)),
      trigger_rule(document["trigger_rule"]),
      cooldown_actions(document.integer("cooldown_actions")),
      phase_minimum(document.integer("phase_minimum")),
      summon_limit(document.integer("summon_limit")),
      reaction(document.flag("reaction")),
      reaction_priority(document.integer("reaction_priority")),
      reaction_trigger(from.text(from.has("reaction_trigger") ? "reaction_trigger" : "type")),
      damage_formula(document["damage_formula"]),
      damage_type(normalize_damage_type(document.text_or("damage_type", "physical"))),
      can_crit(document.flag("can_crit")),
      defense_ignore(document.integer("defense_ignore")),
      status_effects(document["status_effects"]),
      battle_effects(document["battle_effects"]) {
  // Left empty, the limit is absent, which differs from a limit of 0.
  if (const Value* uses = document.find("max_uses_per_battle"))
    max_uses_per_battle = uses->as_int();
}

Skill Skill::normal_attack(const Value& document) {
  static const Value kId = kNormalAttack;
  Skill skill(kId, document);
  // These values hold whatever the document says, so a normal attack can't become a reaction or
  // get a phase minimum.
  skill.type = "attack";
  skill.cooldown_actions = 0;
  skill.phase_minimum = 0;
  skill.reaction = false;
  skill.reaction_priority = 0;
  return skill;
}

Skill Skill::counter(const Value& stance) {
  // A stance without a source gives "defense_counter:counter". out_of_turn looks for this ending.
  Skill skill = named(stance.text_or("source_id", "defense_counter") + ":counter");
  skill.type = "attack";
  skill.reaction = true;
  skill.damage_formula = stance["counter_damage_formula"];
  skill.damage_type = normalize_damage_type(stance.text_or("counter_damage_type", "physical"));
  skill.can_crit = stance.flag("counter_can_crit");
  skill.defense_ignore = stance.integer("counter_defense_ignore");
  skill.modifier_damage_bonus_bp = stance.integer("counter_damage_bonus_bp");
  return skill;
}

Skill Skill::named(const Value& id) {
  Skill skill;
  skill.id = id;
  skill.damage_type = normalize_damage_type("physical");
  return skill;
}

bool Skill::deals_direct_damage() const {
  return !damage_formula.is_null() || type == "attack" || type == "damage" || type == "aoe" ||
         is_normal_attack;
}

bool Skill::has_effect(std::string_view effect_type) const {
  return std::any_of(battle_effects.begin(), battle_effects.end(),
                     [&](const Value& effect) { return effect.text("type") == effect_type; });
}

bool Skill::allows_no_target() const {
  return targeting.rule == TargetRule::kNobody || type == "summon" || type == "self" ||
         type == "buff";
}

// The ending also catches a skill made by named under a counter's id, whose reaction flag is still
// false.
bool Skill::out_of_turn() const {
  return reaction || id.as_text().ends_with(":counter");
}

}  // namespace battles
