#include <set>
#include <string>

#include "check_content/lint/content_lint.h"
#include "check_content/lint/trial_fight.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/skill_snapshots.h"
#include "services/builds/unit_snapshots.h"

// Begins a battle against every encounter, beside every companion and with every skill.
void ContentLint::find_broken_battles(const ContentDB& content, Value& errors) {
  const auto report = [](const ContentPlace& place, const std::string& reason) {
    if (!reason.empty()) place.fault("broken_battle", "No battle begins with this: %s", {reason});
  };
  std::string opponent;  // a sound encounter for all rules, against which the others are tried
  for_each(content, "encounters", errors, [&](const ContentPlace& encounter) {
    const std::string& id = encounter->text("id");
    const int64_t rules = TrialFight::rules_of(encounter->text("chapter"));
    const std::set<std::string> reasons = {
        TrialFight::why_refused(content, id, rules),
        TrialFight::why_refused(content, id, rules, TrialFight::prince(), true)};
    for (const std::string& reason : reasons) report(encounter, reason);
    if (rules == BattleInputBuilder::BATTLE_RULES_VERSION && reasons.rbegin()->empty()) {
      opponent = id;
    }
  });
  if (opponent.empty()) return;
  const auto try_out = [&](const ContentPlace& definition, const Value& party) {
    const int64_t rules = TrialFight::rules_of(definition->text("chapter"));
    report(definition, TrialFight::why_refused(content, opponent, rules, party));
  };
  for_each(content, "units", errors, [&](const ContentPlace& unit) {
    if (unit->text("faction") == "enemy" || unit->text("id") == UnitSnapshots::PRINCE_ID) return;
    Value party = TrialFight::prince();
    party.push(TrialFight::fighter((*unit)["id"], "front"));
    try_out(unit, party);
  });
  for_each(content, "skills", errors, [&](const ContentPlace& skill) {
    if (skill->text("source_kind") == "expedition_skill") return;  // nobody uses these in a battle
    for (const ContentPlace& effect : skill["battle_effects"]) {
      if (!SkillSnapshots::_runtime_battle_effects(Value::array({*effect})).empty()) continue;
      effect.fault("broken_battle", "No battle hears of '%s': skill_snapshots.cpp leaves it out.",
                   {(*effect)["type"]});
    }
    try_out(skill, TrialFight::prince(Value::array({(*skill)["id"]})));
  });
}
