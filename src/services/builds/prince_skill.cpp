/*
 * Works out one skill as it stands with the prince's modifiers and growth, on a copy of its
 * definition. Defense modifiers and summon limits are applied in the order of the profile; growth
 * of willpower then changes the formula of magical skills.
 */
#include "services/builds/prince_skill.h"

#include <algorithm>
#include <cstdint>
#include <string>

#include "services/builds/skill_snapshots.h"
#include "sim/battle/defenses.h"
#include "sim/rules/bounded_integer.h"

using BoundedInteger::add;

namespace {

void change_defense(Value& skill, const Value& modifier) {
  const int64_t cooldown = skill.integer("cooldown_actions");
  // A cooldown of 3 with a delta of -4 and a minimum of 1 comes to -1 and is raised to 1. Skills
  // without a cooldown are left out, or this floor would give them one.
  if (skill["type"] == "defense" && cooldown > 0) {
    skill.set("cooldown_actions", std::max({int64_t{1}, modifier.integer("minimum_cooldown", 1),
                                            add(cooldown, modifier.integer("cooldown_delta"))}));
  }
  Value effects = Value::array();
  for (Value effect : skill["battle_effects"]) {
    if (effect["type"] == "defense_stance") {
      const int64_t reduction =
          add(effect.integer("reduction_bp"), modifier.integer("reduction_bonus_bp"));
      // Limited after each modifier, so several bonuses add up but never pass the maximum.
      effect.set("reduction_bp", std::clamp<int64_t>(reduction, 0, battles::kMaxDamageReduction));
    }
    effects.push(effect);
  }
  skill.set("battle_effects", effects);
}

}  // namespace

Value PrinceSkill::of(const Value& definition, const Value& profile) {
  Value skill = definition;
  for (const Value& modifier : profile["modifiers"]) {
    const std::string& type = modifier.text("type");
    if (type == "defense_skill_modifier") {
      change_defense(skill, modifier);
    } else if (type == "summon_limit_bonus" && skill.integer("summon_limit") > 0) {
      // Only a limit above 0 is raised, so the bonus gives no summons to a skill that has none.
      skill.set("summon_limit", add(skill.integer("summon_limit"), modifier.integer("amount")));
    }
  }
  const int64_t potential = profile["initial_passive_state"].integer("growth:willpower_potential");
  if (potential > 0 && skill["damage_type"] == "magical") {
    skill.set("damage_formula",
              SkillSnapshots::_potential_formula(skill["damage_formula"], "willpower", potential));
  }
  return skill;
}
