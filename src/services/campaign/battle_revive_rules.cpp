/*
 * Decides whether a lost battle at the end of a chapter can be fought again, and prepares the run
 * for it. is_defeat recognises such a battle, available adds the conditions of the cycle, and
 * prepare rebuilds the battle from its saved input with a strengthened prince and the same random
 * stream. It also leaves a flag in chapter1, which reward_amount reads later to halve the rewards
 * of a milestone day.
 */
#include "services/campaign/battle_revive_rules.h"

#include "services/battles/battle_records.h"
#include "services/builds/initial_statuses.h"
#include "services/builds/unit_snapshots.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/text/refusal.h"

namespace {

constexpr char kNoDefeat[] = "text_code_service_battle_revive_rules_f24822029dd5";
constexpr char kNoPrince[] = "text_code_service_battle_revive_rules_a39fb1fe2069";

// The battle that ends a chapter on that day.
std::string battle_id_of(const Value& run, int64_t day) {
  // Every day other than 7 and 14 is taken for chapter 3, so callers must first make sure that the
  // day ends a chapter, as is_defeat does.
  if (day == 7) return run["chapter1"].text("day7_pursuer_battle_id");
  return run[day == 14 ? "chapter2" : "chapter3"]["pursuer"].text("battle_id");
}

bool is_resolved_defeat(const Value& record) {
  return record.text("status") == "resolved" && record["result"].text("code") == "defeat";
}

// The prince as he starts the battle again: at full health, behind a shield of the same size.
// Whoever has a shield needs all the other statuses too.
Value revived(Value unit) {
  const Value health = unit["stats"]["max_hp"];
  unit.set("stats", "hp", health);
  unit.set("initial", "hp", health);
  // Must come before the shield is pushed. With a max_hp of 120 he starts with 120 health and 120
  // shield.
  unit.set("initial", "statuses",
           InitialStatuses::_normalized_initial_statuses(unit["initial"]["statuses"]));
  unit.push("initial", "statuses", "shields",
            Object{{"source_id", "battle_revive"}, {"remaining", health}});
  return unit;
}

// Revives every prince in a list of units. True when there was one.
bool revive_prince(Value& units) {
  bool found = false;
  for (size_t i = 0; i < units.size(); ++i) {
    if (units[i].text("definition_id") != UnitSnapshots::PRINCE_ID) continue;
    units.set(i, revived(units[i]));
    found = true;
  }
  return found;
}

// Lets the battle's stream begin again where it began.
void rewind_stream(Value& run, const Value& battle_input) {
  // A copy, so that the run can be written to inside the loop; only fields of a stream change, so
  // the indexes still fit.
  const Value streams = run["rng_streams"]["streams"];
  for (size_t i = 0; i < streams.size(); ++i) {
    const Value& stream = streams.begin()[i];
    // Both the name and the battle must match; other streams keep their state.
    if (stream.text("stream_name") != RngService::STREAM_BATTLE ||
        stream["stable_context_id"] != battle_input["battle_id"]) {
      continue;
    }
    for (const auto& [name, value] : battle_input["battle_rng_start"].members()) {
      run.set("rng_streams", "streams", i, name, value);
    }
  }
}

}  // namespace

int64_t BattleReviveRules::reward_amount(const Value& run, int64_t day, int64_t base) {
  // Whole division rounds down: 75 becomes 37. Reviving in the final battle sets another flag and
  // halves nothing here.
  return run["chapter1"]["flags"].integer("revived_milestone_day") == day ? base / 2 : base;
}

int64_t BattleReviveRules::milestone_xp(const Value& run, int64_t day) {
  return reward_amount(run, day, MILESTONE_XP[day == 7 ? 0 : day == 14 ? 1 : 2]);
}

std::string BattleReviveRules::encounter_of(int64_t day) {
  for (const auto& [last_day, encounter] : ENCOUNTERS) {
    if (day == last_day) return encounter;
  }
  return "";
}

bool BattleReviveRules::is_defeat(const Value& run) {
  const Value record = run["battle_in_progress"];
  const int64_t day = run["chapter1"].integer("day");
  const std::string encounter = encounter_of(day);
  if (!is_resolved_defeat(record) || encounter.empty()) return false;
  if (CycleProgressionRules::final_record_matches(run, record)) return true;
  const std::string battle_id = battle_id_of(run, day);
  // An empty id is refused first, or a record without an id would match a pursuer that has none.
  return !battle_id.empty() && record.text("battle_id") == battle_id &&
         record["input_snapshot"].text("encounter_id") == encounter;
}

// Names one particular defeat, so declining a revival does not count for a later defeat with other
// hashes.
std::string BattleReviveRules::fingerprint(const Value& run) {
  const Value record = run["battle_in_progress"];
  return run.text("run_id") + "/" + record.text("input_hash") + "/" + record.text("result_hash");
}

bool BattleReviveRules::available(const Value& cycle, const Value& run) {
  const std::string& lifecycle = cycle.text("lifecycle");
  const std::string& run_id = run.text("run_id");
  return (lifecycle == "active_run" || lifecycle == "terminal_choices") &&
         cycle.text("active_run_id") == run_id && is_defeat(run) &&
         !cycle["ad_rights"][run_id].has("battle_revive") &&
         cycle.text("revive_declined") != fingerprint(run);
}

Value BattleReviveRules::prepare(const Value& run) {
  // The conditions of the cycle are not checked here; available does that.
  if (!is_defeat(run)) {
    return refusal(kNoDefeat);
  }
  const Value lost = run["battle_in_progress"];
  const Value verified = BattleRecords::_verify_resolved_record(lost);
  if (!verified.flag("ok")) return verified;

  Value battle_input = lost["input_snapshot"];
  Value team = battle_input["teams"]["player"];
  Value units = battle_input["units"];
  const bool found = revive_prince(team);
  // The prince stands in both lists. The call comes first in the condition because a true found
  // would otherwise skip it and leave him unrevived in the units.
  if (!revive_prince(units) && !found) {
    return refusal(kNoPrince);
  }
  battle_input.set("teams", "player", team);
  battle_input.set("units", units);
  // Computed after the last change to the input, since it has to cover the revived units.
  battle_input.set("input_hash", BattleRecords::_input_hash(battle_input));

  Value retry = run;
  retry.set("battle_in_progress", BattleRecords::_make_prepared_record(battle_input, run));
  retry.erase("phase7_terminal_pending");
  // The lost record is asked about, because retry already holds the new one.
  if (CycleProgressionRules::final_record_matches(run, lost)) {
    retry.set("chapter1", "flags", "revived_final_battle", true);
  } else {
    retry.set("chapter1", "flags", "revived_milestone_day", run["chapter1"]["day"]);
  }
  rewind_stream(retry, battle_input);
  return Object{
      {"ok", true}, {"run", retry}, {"failed_receipt", BattleRecords::archive_receipt(lost)}};
}
