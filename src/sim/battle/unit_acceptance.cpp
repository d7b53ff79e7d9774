#include "sim/battle/unit_acceptance.h"

#include <algorithm>
#include <iterator>
#include <string>

#include "sim/battle/battle_effects.h"
#include "sim/battle/initial_acceptance.h"
#include "sim/battle/passive_acceptance.h"
#include "sim/battle/slot.h"
#include "sim/battle/stats.h"
#include "sim/rules/rule_interpreter.h"

namespace battles {
namespace {

Failure accept_identity(const Value& unit, const RulePath& path, Team team) {
  if (!is_filled_text(unit["instance_id"])) {
    return refuse({path, "instance_id"}, "field must be a non-empty string");
  }
  if (unit["team"].to_text() != name_of(team).as_text()) {
    return refuse({path, "team"}, "unit team does not match containing team");
  }
  if (!Slot::parse(unit["position"])) {
    return refuse({path, "position"}, "position must be a legal 3x3 slot");
  }
  return {};
}

Failure accept_stats(const Value& stats, const RulePath& path) {
  for (const std::string_view name : Stats::kCanonical) {
    const Value* stat = stats.find(name);
    if (!stat || !stat->is_int()) return refuse({path, name}, "stat must be an integer");
    if (!is_safe(stat->as_int())) return refuse({path, name}, "stat exceeds safe integer range");
  }
  const int64_t hp = stats.integer("hp");
  const int64_t max_hp = stats.integer("max_hp");
  if (max_hp <= 0 || hp < 0 || hp > max_hp) {
    return refuse({path, "hp"}, "hp must be within [0, max_hp]");
  }
  if (stats.integer("agility") < 0) return refuse({path, "agility"}, "agility cannot be negative");
  return {};
}

// Passes on what the rule language finds. The path is only written out for a fault.
template <class Validate>
Failure accept_rule(const Value& rule, const RulePath& path, Validate validate) {
  if (validate(rule, "").ok) return {};
  const RuleResult fault = validate(rule, path.text());
  return {fault.path, fault.error};
}

Failure accept_effects(const Value& skill, const RulePath& path, int64_t rules_version) {
  const RulePath statuses_path(path, "status_effects");
  const Value statuses = skill["status_effects"];
  if (!statuses.is_array()) return refuse(statuses_path, "status_effects must be an array");
  for (size_t i = 0; i < statuses.size(); ++i) {
    const Value status = statuses[i];
    if (!status.is_object() || parse_status(status_name(status)) == Status::kNone) {
      return refuse({statuses_path, i}, "unknown status effect");
    }
  }
  const RulePath effects_path(path, "battle_effects");
  const Value effects = skill["battle_effects"];
  if (!effects.is_array()) return refuse(effects_path, "battle_effects must be an array");
  for (size_t i = 0; i < effects.size(); ++i) {
    const Value effect = effects[i];
    const std::string& type = effect.text("type");
    if (!is_battle_effect(type)) {
      return refuse({effects_path, i}, "unknown battle effect");
    }
    if (rules_version < 5 && (type == "remove_status" || type == "grant_shield")) {
      return refuse(effects_path, "new support effects require rules5");
    }
  }
  return {};
}

Failure accept_skill(const std::string& id, const Value& skill, const RulePath& path,
                     int64_t rules_version) {
  if (skill["id"].to_text() != id) {
    return refuse({path, "id"}, "skill id must match its dictionary key");
  }
  for (const char* field : {"type", "target_rule", "damage_type"}) {
    if (!skill[field].is_text()) return refuse({path, field}, "field must be a string");
  }
  if (!skill["reaction"].is_bool()) return refuse({path, "reaction"}, "reaction must be Boolean");
  for (const char* field :
       {"reaction_priority", "cooldown_actions", "defense_ignore", "phase_minimum"}) {
    if (!skill[field].is_int()) return refuse({path, field}, "field must be an integer");
  }
  if (skill.integer("cooldown_actions") < 0) {
    return refuse({path, "cooldown_actions"}, "cooldown cannot be negative");
  }
  if (skill.has("max_uses_per_battle") &&
      (rules_version < 5 || skill.integer("max_uses_per_battle") <= 0)) {
    return refuse({path, "max_uses_per_battle"},
                  "bounded skills require rules5 and a positive integer");
  }
  if (!skill["can_crit"].is_bool()) return refuse({path, "can_crit"}, "can_crit must be Boolean");
  const Value trigger = skill.has("trigger_rule") ? skill["trigger_rule"] : Object{};
  Failure failure =
      accept_rule(trigger, {path, "trigger_rule"}, &RuleInterpreter::validate_condition);
  const Value formula = skill["damage_formula"];
  if (!failure && !formula.is_null()) {
    failure = accept_rule(formula, {path, "damage_formula"}, &RuleInterpreter::validate_formula);
  }
  return failure ? failure : accept_effects(skill, path, rules_version);
}

Failure accept_skills(const Value& unit, const RulePath& path, int64_t rules_version) {
  const Value skills = unit["skills"];
  for (const Value& id : unit["skill_priority"]) {
    if (!id.is_text() || !skills.has(id.as_text())) {
      return refuse({path, "skill_priority"}, "priority contains an unknown skill id");
    }
  }
  const RulePath skills_path(path, "skills");
  for (const auto& [id, skill] : skills.members()) {
    if (!skill.is_object()) return refuse(skills_path, "skills must map string ids to objects");
    Failure failure = accept_skill(id, skill, {skills_path, id}, rules_version);
    if (failure) return failure;
  }
  return {};
}

// The parts of a unit, in the order in which they are looked at.
struct Part {
  const char* name;
  Value::Kind kind;
  const char* error;
};
constexpr Part kPartsBeforeStats[] = {
    {"tags", Value::Kind::kArray, "tags must be an array"},
    {"boss_tag", Value::Kind::kBool, "boss_tag must be Boolean"},
    {"stats", Value::Kind::kObject, "stats must be an object"},
};
constexpr Part kPartsAfterStats[] = {
    {"skill_priority", Value::Kind::kArray, "skill_priority must be an array"},
    {"skills", Value::Kind::kObject, "skills must be an object"},
    {"passives", Value::Kind::kObject, "passives must be an object"},
    {"initial", Value::Kind::kObject, "initial must be an object"},
};

template <size_t N>
Failure accept_parts(const Value& unit, const RulePath& path, const Part (&parts)[N]) {
  for (const Part& part : parts) {
    if (unit[part.name].kind() != part.kind) return refuse({path, part.name}, part.error);
  }
  return {};
}

Failure accept_policies(const Value& unit, const RulePath& path) {
  const RulePath attack_path(path, "normal_attack");
  const Value attack = unit["normal_attack"];
  if (!attack.is_object()) return refuse(attack_path, "normal_attack must be an object");
  if (attack.has("enabled") && !attack["enabled"].is_bool()) {
    return refuse({attack_path, "enabled"}, "normal attack policy must be Boolean");
  }
  if (unit.has("speed_penalty_floor_bp")) {
    const int64_t slowest = unit.integer("speed_penalty_floor_bp", -1);
    if (slowest != -6000 && slowest != 0) {
      return refuse({path, "speed_penalty_floor_bp"}, "unsupported speed penalty policy");
    }
  }
  return {};
}

}  // namespace

Failure refuse(const RulePath& path, const char* error) {
  return {path.text(), error};
}

bool is_filled_text(const Value& value) {
  return value.is_text() && !value.as_text().empty();
}

bool is_count(const Value& value, int64_t lowest) {
  return value.is_int() && value.as_int() >= lowest && is_safe(value.as_int());
}

Failure accept_unit(const Value& unit, const RulePath& path, UnitForm form, Team team,
                    int64_t rules_version) {
  if (!unit.is_object()) return refuse(path, "unit must be an object");
  for (const char* field : {"definition_id", "role"}) {
    if (!is_filled_text(unit[field])) {
      return refuse({path, field}, "field must be a non-empty string");
    }
  }
  Failure failure;
  if (form == UnitForm::kMember) failure = accept_identity(unit, path, team);
  if (!failure) failure = accept_parts(unit, path, kPartsBeforeStats);
  if (!failure) failure = accept_stats(unit["stats"], {path, "stats"});
  if (!failure) failure = accept_parts(unit, path, kPartsAfterStats);
  if (!failure) failure = accept_passives(unit["passives"], {path, "passives"}, rules_version);
  if (!failure) {
    failure = accept_initial(unit, {path, "initial"}, form == UnitForm::kReinforcement);
  }
  if (!failure) failure = accept_policies(unit, path);
  return failure ? failure : accept_skills(unit, path, rules_version);
}

}  // namespace battles
