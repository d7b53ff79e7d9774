#include "console/calls.h"
#include "services/battles/battle_records.h"
#include "services/battles/battle_revive_rules.h"
#include "services/battles/expedition_skill_rules.h"
#include "sim/battle/battle_simulator.h"

void add_battle_calls(Console& console) {
  console.add("BattleSimulator.simulate", &BattleSimulator::simulate);
  console.add("BattleSimulator.accept", &BattleSimulator::accept);

  console.add("BattleSessionService._make_prepared_record", &BattleRecords::_make_prepared_record);
  console.add("BattleSessionService._make_resolved_record", &BattleRecords::_make_resolved_record);
  console.add("BattleSessionService._verify_resolved_record",
              &BattleRecords::_verify_resolved_record);
  console.add("BattleSessionService._normalize_battle_input",
              &BattleRecords::_normalize_battle_input);
  console.add("BattleSessionService._validate_input_snapshot",
              &BattleRecords::_validate_input_snapshot);
  console.add(
      "BattleSessionService._apply_rng_end_to_run", +[](Value& run, const Value& record) {
        return BattleRecords::_apply_rng_end_to_run(run, record);
      });
  console.add("BattleSessionService.apply_passive_charge_usage",
              &BattleRecords::apply_passive_charge_usage);
  console.add("BattleSessionService.archive_receipt", &BattleRecords::archive_receipt);
  console.add("BattleSessionService.compact_archive", &BattleRecords::compact_archive);

  console.add("BattleReviveRules.reward_amount", &BattleReviveRules::reward_amount);
  console.add("BattleReviveRules.milestone_xp", &BattleReviveRules::milestone_xp);
  console.add("BattleReviveRules.is_defeat", &BattleReviveRules::is_defeat);
  console.add("BattleReviveRules.fingerprint", &BattleReviveRules::fingerprint);
  console.add("BattleReviveRules.available", &BattleReviveRules::available);
  console.add("BattleReviveRules.prepare", &BattleReviveRules::prepare);

  console.add("ExpeditionSkillRules.empty", &ExpeditionSkillRules::empty);
  console.add("ExpeditionSkillRules.validate", &ExpeditionSkillRules::validate, {Value::array()});
}
