#include <set>
#include <string>

#include "check_content/lint/content_lint.h"
#include "services/builds/battle_input_builder.h"
#include "services/builds/unit_snapshots.h"
#include "services/documents/fighters.h"

namespace {

// The rules by which battles are fought in a definition's chapter.
int64_t rules_of(const Value& definition) {
  const std::string& chapter = definition.text("chapter");
  if (chapter == "chapter_3") return BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION;
  return chapter == "chapter_2" ? BattleInputBuilder::CAMPAIGN_BATTLE_RULES_VERSION
                                : BattleInputBuilder::BATTLE_RULES_VERSION;
}

// Somebody on the player's side.
Value fighter(const Value& unit_id, const char* row) {
  return Object{{"stable_instance_id", row},
                {"unit_id", unit_id},
                {"position", Fighters::cell(row, "center")}};
}

// The prince alone, with no skills but these.
Value prince(const Value& skill_ids = Value::array()) {
  Value prince = fighter(UnitSnapshots::PRINCE_ID, "middle");
  prince.set("skill_ids", skill_ids);
  return Value::array({prince});
}

// Why the game would refuse a battle, or "". Who joins it later may depend on whether the prince
// has prepared it.
std::string refusal(const ContentDB& content, const std::string& encounter_id, int64_t rules,
                    const Value& player_units, bool is_prepared = false) {
  RngService rng("00000000-00000000-00000000-00000001");
  const Value request = Object{{"battle_id", "battle/lint"},
                               {"encounter_id", encounter_id},
                               {"player_units", player_units},
                               {"flags", Object{{"first_pursuer_prepared", is_prepared},
                                                {"second_pursuer_prepared", is_prepared},
                                                {"third_pursuer_prepared", is_prepared}}},
                               {"battle_rules_version", rules}};
  Value answer = BattleInputBuilder::build(content, request, rng);
  if (answer.flag("ok")) answer = BattleSimulator::accept(answer["battle_input"]);
  return answer.flag("ok") ? "" : answer.text("error") + " (" + answer.text("path") + ")";
}

}  // namespace

// Begins a battle against every encounter, beside every companion and with every skill.
void ContentLint::find_broken_battles(const ContentDB& content, Value& errors) {
  const auto report = [](const ContentPlace& place, const std::string& reason) {
    if (!reason.empty()) place.fault("broken_battle", "No battle begins with this: %s", {reason});
  };
  std::string opponent;  // a sound encounter for all rules, against which the others are tried
  for_each(content, "encounters", errors, [&](const ContentPlace& encounter) {
    const std::string& id = encounter->text("id");
    const int64_t rules = rules_of(*encounter);
    const std::set<std::string> reasons = {refusal(content, id, rules, prince()),
                                           refusal(content, id, rules, prince(), true)};
    for (const std::string& reason : reasons) report(encounter, reason);
    if (rules == BattleInputBuilder::BATTLE_RULES_VERSION && reasons.rbegin()->empty()) {
      opponent = id;
    }
  });
  if (opponent.empty()) return;
  for_each(content, "units", errors, [&](const ContentPlace& unit) {
    if (unit->text("faction") == "enemy" || unit->text("id") == UnitSnapshots::PRINCE_ID) return;
    Value party = prince();
    party.push(fighter((*unit)["id"], "front"));
    report(unit, refusal(content, opponent, rules_of(*unit), party));
  });
  for_each(content, "skills", errors, [&](const ContentPlace& skill) {
    if (skill->text("source_kind") == "expedition_skill") return;  // nobody uses these in a battle
    const Value party = prince(Value::array({(*skill)["id"]}));
    report(skill, refusal(content, opponent, rules_of(*skill), party));
  });
}
