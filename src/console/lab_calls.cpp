/*
 * Makes the battle laboratory and its damage ledger callable by name from a line of JSON. One
 * laboratory is kept for the whole run of the program, built on the kept content when it is first
 * asked for.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "lab/battle_lab_service.h"
#include "lab/lab_damage_ledger.h"

// The laboratory works with the content of all other calls.
template <>
struct KeptObject<BattleLabService> {
  // The content is fetched while the laboratory is being built, so its static is complete first
  // and, as statics end in reverse order, is destroyed after the laboratory.
  static BattleLabService& get() {
    static BattleLabService lab(KeptObject<ContentDB>::get());
    return lab;
  }
};

void add_lab_calls(Console& console) {
  console.add("BattleLabService.default_preset", &BattleLabService::default_preset);
  console.add("BattleLabService.resolve", &BattleLabService::resolve);
  console.add("BattleLabService.metadata_mismatches", &BattleLabService::metadata_mismatches);
  console.add("BattleLabService.migrate_preset", &BattleLabService::migrate_preset);
  console.add("BattleLabService.encounters", &BattleLabService::encounters);
  // build_input and fight have the same three defaults, so a call shortened by three arguments
  // gets 0, 0 and an empty object in both.
  console.add("BattleLabService.build_input", &BattleLabService::build_input, {0, 0, Object{}});
  console.add("BattleLabService.fight", &BattleLabService::fight, {0, 0, Object{}});
  console.add("BattleLabService.summarize", &BattleLabService::summarize);
  console.add("BattleLabService.aggregate", &BattleLabService::aggregate);
  console.add("BattleLabService._failure", &BattleLabService::_failure);

  console.add("LabDamageLedger.read", &LabDamageLedger::read);
  console.add("LabDamageLedger.proportional", &LabDamageLedger::proportional);
  console.add("LabDamageLedger._add", &LabDamageLedger::_add);
}
