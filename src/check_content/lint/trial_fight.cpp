#include "check_content/lint/trial_fight.h"

#include "services/builds/battle_input_builder.h"
#include "services/builds/unit_snapshots.h"
#include "services/campaign/battle_trial.h"
#include "services/documents/fighters.h"

int64_t TrialFight::rules_of(const std::string& chapter) {
  if (chapter == "chapter_3") return BattleInputBuilder::CHAPTER3_BATTLE_RULES_VERSION;
  return chapter == "chapter_2" ? BattleInputBuilder::CAMPAIGN_BATTLE_RULES_VERSION
                                : BattleInputBuilder::BATTLE_RULES_VERSION;
}

Value TrialFight::fighter(const Value& unit_id, const char* row) {
  return Object{{"stable_instance_id", row},
                {"unit_id", unit_id},
                {"position", Fighters::cell(row, "center")}};
}

Value TrialFight::prince(const Value& skill_ids) {
  Value prince = fighter(UnitSnapshots::PRINCE_ID, "middle");
  prince.set("skill_ids", skill_ids);
  return Value::array({prince});
}

std::string TrialFight::why_refused(const ContentDB& content, const std::string& encounter_id,
                                    int64_t rules, const Value& player_units, bool is_prepared) {
  const RngService rng("00000000-00000000-00000000-00000001");
  const Value request = Object{{"battle_id", "battle/lint"},
                               {"encounter_id", encounter_id},
                               {"player_units", player_units},
                               {"flags", Object{{"first_pursuer_prepared", is_prepared},
                                                {"second_pursuer_prepared", is_prepared},
                                                {"third_pursuer_prepared", is_prepared}}},
                               {"battle_rules_version", rules}};
  const Value answer = BattleTrial::can_begin(content, Object{}, request, rng);
  return answer.flag("ok") ? "" : answer.text("error") + " (" + answer.text("path") + ")";
}
