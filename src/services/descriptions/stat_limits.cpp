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
constexpr char kMore[] = "text_code_limit_passed";
constexpr char kHeadStart[] = "text_code_limit_head_start";
constexpr char kCooldown[] = "text_code_limit_cooldown";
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
  return TextTools::short_shares(effect_sentence::percent(share_bp));
}

// Something that several things promise: what they come to together, and the best of them.
struct Promised {
  int64_t sum = 0;
  int64_t highest = 0;
};
Promised promised(const Value& build, std::string_view type, const char* field) {
  Promised all;
  for (const Value& modifier : build["profile"]["modifiers"]) {
    if (modifier["type"] != type) continue;
    all.sum += modifier.integer(field);
    all.highest = std::max(all.highest, modifier.integer(field));
  }
  return all;
}

// The first skill that he carries to parry with; null without one.
Value parry_of(const ContentDB& content, const Value& chapter) {
  for (const Value& id : chapter["prince"]["equipped_skill_ids"]) {
    const Value skill = content.get_definition("skills", id.as_text());
    if (skill["type"] == "defense") return skill;
  }
  return {};
}

// How far all his things together would take him, if there were no limits.
Value reached(const Value& build, const Value& parry) {
  Value reached = build["unlimited"];
  for (const Value& effect : parry["battle_effects"]) {
    if (effect["type"] != "defense_stance") continue;
    const int64_t gained = promised(build, "defense_skill_modifier", "reduction_bonus_bp").sum;
    reached.set(kParried, effect.integer("reduction_bp") + gained);
  }
  return reached;
}

// Of all that fills his action bar before a fight, only the best counts.
void add_head_start(Value& lines, const Value& before, const Value& after) {
  constexpr char kType[] = "battle_start_action_bar_minimum";
  const Promised old = promised(before, kType, "amount_bp");
  const Promised now = promised(after, kType, "amount_bp");
  if (now.sum > old.sum && now.highest - old.highest < now.sum - old.sum) {
    lines.push(fill(kHeadStart, {percent(old.highest)}));
  }
}

// Some things shorten a cooldown only down to two turns.
void add_cooldown(Value& lines, const Value& parry, const Value& before, const Value& after) {
  const auto shorter_by = [](const Value& build) {
    return -promised(build, "defense_skill_modifier", "cooldown_delta").sum;
  };
  const auto cooldown = [&](const Value& build) {
    return PrinceSkill::of(parry, build["profile"]).integer("cooldown_actions");
  };
  if (shorter_by(after) > shorter_by(before) && cooldown(after) >= cooldown(before)) {
    lines.push(fill(kCooldown, {cooldown(before), cooldown(after)}));
  }
}

}  // namespace

std::string StatLimits::describe(std::string_view stat, const Value& unlimited) {
  const int64_t most = limit_of(stat);
  if (most == 0) return "";
  const int64_t reached = unlimited.integer(stat);
  return reached > most ? fill(kMore, {percent(most), percent(reached)})
                        : fill(kMost, {percent(most)});
}

Value StatLimits::lines(const ContentDB& content, const Value& now, const Value& then) {
  Value lines = Value::array();
  const Value before = RuntimeBuildResolver::resolve_prince(content, now);
  const Value after = RuntimeBuildResolver::resolve_prince(content, then);
  if (!before.flag("ok") || !after.flag("ok")) return lines;
  const Value parry = parry_of(content, now);
  const Value old = reached(before, parry);
  const Value more = reached(after, parry);
  for (const auto& [stat, text] : kPassed) {
    const int64_t most = limit_of(stat);
    if (more.integer(stat) <= std::max(most, old.integer(stat))) continue;
    lines.push(fill(text, {percent(most), percent(old.integer(stat))}));
  }
  add_head_start(lines, before, after);
  if (!parry.is_null()) add_cooldown(lines, parry, before, after);
  return lines;
}
