/*
 * Translates the target rules that content writes as text into the values that the battle code
 * switches on. Targeting::of_skill gathers a skill's rule, bleed threshold and optional fallback,
 * sending both rule names through parse_target_rule. No name is rejected here, so a misspelled one
 * shows up only as different targeting.
 */
#include "sim/battle/target_rule.h"

#include <algorithm>
#include <iterator>
#include <string_view>

namespace battles {
namespace {

struct Name {
  std::string_view name;
  TargetRule rule;
};

// The first match wins, so a name should stand here once. lowest_hp_ally goes by the share of
// health left, while lowest_hp_enemy goes by plain health points.
constexpr Name kNames[] = {
    {"self", TargetRule::kSelf},
    {"all_allies", TargetRule::kAllAllies},
    {"all_enemies", TargetRule::kAllEnemies},
    {"lowest_hp_ally", TargetRule::kMostWoundedAlly},
    {"lowest_hp_percent_ally", TargetRule::kMostWoundedAlly},
    {"ally_lowest_health", TargetRule::kMostWoundedAlly},
    {"ally_bleed_threshold", TargetRule::kBleedingAlly},
    {"lowest_hp_enemy", TargetRule::kWeakestEnemy},
    {"lowest_hp", TargetRule::kWeakestEnemy},
    {"enemy_any_lowest_hp", TargetRule::kWeakestEnemy},
    {"highest_action_bar_enemy", TargetRule::kReadiestEnemy},
    {"enemy_highest_action_bar", TargetRule::kReadiestEnemy},
    {"enemy_middle_or_back_highest_action_bar", TargetRule::kReadiestBehindFront},
    {"random_enemy", TargetRule::kAnyEnemy},
    {"enemy_any", TargetRule::kAnyEnemy},
    {"enemy_protected_lowest_hp", TargetRule::kWeakestProtected},
    {"enemy_protected_lowest_hp_else_exposed", TargetRule::kWeakestProtectedElseExposed},
    {"enemy_exposed_lowest_hp_ratio", TargetRule::kMostWoundedExposed},
    {"back_row_lowest_hp_percent", TargetRule::kMostWoundedInBack},
    {"enemy_back_lowest_hp_ratio", TargetRule::kMostWoundedInBack},
    {"special_intent_highest_action_bar", TargetRule::kReadiestWithSkillPlanned},
    {"enemy_special_intent_highest_action_bar", TargetRule::kReadiestWithSkillPlanned},
    {"exposed_row_all", TargetRule::kExposedRow},
    {"enemy_exposed_row", TargetRule::kExposedRow},
    {"enemy_prince", TargetRule::kEnemyPrince},
    {"enemy_last_row", TargetRule::kLastRow},
    {"none", TargetRule::kNobody},
    {"no_target", TargetRule::kNobody},
    {"trigger_target", TargetRule::kTriggerTarget},
    {"ally_trigger_target", TargetRule::kTriggerTarget},
    {"trigger_source", TargetRule::kTriggerSource},
    {"attacker", TargetRule::kTriggerSource},
};

}  // namespace

TargetRule parse_target_rule(std::string_view name) {
  const auto found = std::find_if(std::begin(kNames), std::end(kNames),
                                  [&](const Name& n) { return n.name == name; });
  return found == std::end(kNames) ? TargetRule::kCurrentTarget : found->rule;
}

Targeting Targeting::of_skill(const Value& skill) {
  Targeting targeting = {.rule = parse_target_rule(skill.text("target_rule"))};
  // bleed_threshold comes first, then target_bleed_stacks, then 4: a skill with only
  // target_bleed_stacks 6 gets 6.
  targeting.bleed_threshold =
      skill.integer("bleed_threshold", skill.integer("target_bleed_stacks", 4));
  // A missing key leaves the fallback unset, while an unknown name sets it to kCurrentTarget.
  // choose_targets consults it for kMostWoundedInBack only.
  if (const Value* fallback = skill.find("fallback_target_rule")) {
    targeting.fallback = parse_target_rule(fallback->as_text());
  }
  return targeting;
}

}  // namespace battles
