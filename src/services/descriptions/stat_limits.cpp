#include "services/descriptions/stat_limits.h"

#include <algorithm>

#include "services/builds/prince_skill.h"
#include "services/builds/runtime_build_resolver.h"
#include "services/descriptions/effect_sentence.h"
#include "services/text/text_tools.h"
#include "sim/rules/rule_interpreter.h"

using effect_sentence::fill;

namespace {

constexpr char kMost[] = "text_code_limit";
constexpr char kParried[] = "defender_damage_reduction_bp";

constexpr struct {
  std::string_view stat;
  const char* text;
} kPassed[] = {
    {"extra_speed_bp", "text_code_limit_speed"},
    {"critical_rate_bp", "text_code_limit_critical_rate"},
    {"status_resistance_bp", "text_code_limit_resistance"},
    {kParried, "text_code_limit_parried"},
};

// 0 for a stat without a limit.
int64_t limit_of(std::string_view stat) {
  constexpr int64_t kNone = INT64_MAX;
  const int64_t most = RuleInterpreter::apply_known_cap(std::string(stat), kNone);
  return most == kNone ? 0 : most;
}

// A share without a needless ".0".
std::string percent(int64_t share_bp) {
  return TextTools::replace_all(effect_sentence::percent(share_bp), ".0%", "%");
}

// What a thing adds to his stats, and to what his defensive skills take off a blow.
Value gains(const Value& definition, int64_t level) {
  Value gains = RuntimeBuildResolver::stat_modifiers(definition, level);
  int64_t parried = 0;
  for (const Value& modifier : definition["combat_modifiers"]) {
    parried +=
        RuntimeBuildResolver::_runtime_modifier(modifier, level).integer("reduction_bonus_bp");
  }
  gains.set(kParried, parried);
  return gains;
}

// What the best of his defensive skills takes off a blow.
int64_t parried_now(const ContentDB& content, const Value& profile, const Value& skill_ids) {
  int64_t most = 0;
  for (const Value& id : skill_ids) {
    const Value skill = PrinceSkill::of(content.get_definition("skills", id.as_text()), profile);
    for (const Value& effect : skill["battle_effects"]) {
      if (effect["type"] == "defense_stance") most = std::max(most, effect.integer("reduction_bp"));
    }
  }
  return most;
}

}  // namespace

std::string StatLimits::describe(std::string_view stat) {
  const int64_t most = limit_of(stat);
  return most == 0 ? "" : fill(kMost, {percent(most)});
}

Value StatLimits::lines(const ContentDB& content, const Value& chapter, const Value& definition,
                        int64_t level) {
  const Value profile = RuntimeBuildResolver::resolve_prince(content, chapter)["profile"];
  const Value skill_ids = chapter["prince"]["equipped_skill_ids"];
  const Value after = gains(definition, level);
  const Value before = level > 1 ? gains(definition, level - 1) : Value(Object{});
  Value lines = Value::array();
  for (const auto& [stat, text] : kPassed) {
    const int64_t gain = after.integer(stat) - before.integer(stat);
    const int64_t now = stat == kParried ? parried_now(content, profile, skill_ids)
                                         : profile["final_stats"].integer(stat);
    if (gain > 0 && now > 0 && now + gain > limit_of(stat)) {
      lines.push(fill(text, {percent(limit_of(stat)), percent(now)}));
    }
  }
  return lines;
}
