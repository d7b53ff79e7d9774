/*
 * Opens and advances the journal that carries a won chapter-ending battle through its four stages.
 * lock_result checks the victory against the run, brings the health left after the battle into the
 * chapter and puts the outcome into the journal. advance then checks one step against the
 * revision, the run's identity, the XP and the checkpoint receipt, and returns the changed journal
 * in its answer. Neither stores anything, so the caller has to keep the returned journal and pass
 * its revision with the next step.
 */
#include "services/campaign/campaign_transition.h"

#include <algorithm>

#include "core/canonical_json.h"
#include "core/failure.h"
#include "core/memo.h"
#include "services/battles/battle_records.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/fighters.h"
#include "sim/rules/bounded_integer.h"

namespace {

using BoundedInteger::kWhole;

// The place of a stage in the order, or -1.
int64_t rank_of(const std::string& stage) {
  const auto* const found = std::ranges::find(CampaignTransition::STAGES, stage);
  return found == CampaignTransition::STAGES.end() ? -1
                                                   : found - CampaignTransition::STAGES.begin();
}

// Health below zero is stored as 0, and 0 already counts as down: -5 gives current_hp 0 and
// down_today true, 1 gives false.
Value after_battle(Value companion, int64_t health) {
  companion.set("current_hp", std::max<int64_t>(0, health));
  companion.set("down_today", health <= 0);
  return companion;
}

// Why a run does not hold the victory of a day; empty when it does.
Value find_obstacle(const Value& run, int64_t day) {
  const std::string encounter = BattleReviveRules::encounter_of(day);
  if (!ChapterContext::is_campaign(run) || encounter.empty() ||
      run["chapter1"].integer("day") != day) {
    return failure("milestone requires its current campaign day");
  }
  // The chapter-ending days 7, 14 and 21 divide into chapters 1, 2 and 3.
  if (ChapterContext::active_chapter(run) != day / 7) return failure("milestone chapter mismatch");
  const Value record = run["battle_in_progress"];
  if (record.text("status") != "resolved" || record["result"].text("code") != "victory") {
    return failure("only a resolved victory can open a campaign milestone");
  }
  const Value verified = BattleRecords::_verify_resolved_record(record);
  if (!verified.flag("ok")) return verified;
  if (record["input_snapshot"].text("encounter_id") != encounter) {
    return failure("victory is not the campaign milestone encounter");
  }
  const Value pursuer = run["chapter3"]["pursuer"];
  // Only day 21 is tied to a pursuer record; the other days skip this condition. The test for an
  // empty battle_id is needed because two empty ids would otherwise pass as the same battle.
  if (day == 21 && (pursuer.text("state") != "battle" || pursuer.text("battle_id").empty() ||
                    pursuer["battle_id"] != record["battle_id"] ||
                    !run["chapter1"]["flags"].flag("chapter3_action_lock"))) {
    return failure("Day21 battle does not match the locked pursuer transaction");
  }
  return {};
}

}  // namespace

// Freezes the run twice: as it was won, and as the player goes on with it.
Value CampaignTransition::lock_result(const Value& run, int64_t day) {
  const Value obstacle = find_obstacle(run, day);
  if (!obstacle.is_null()) return obstacle;
  const Value record = run["battle_in_progress"];
  Value chapter = run["chapter1"];
  // The health goes into a copy of the chapter before either run is frozen, so locked_run and
  // working_run start out equal and the caller's run stays as it was.
  _sync_milestone_health(chapter, record["final_state"]);
  Value locked = run;
  locked.set("chapter1", chapter);
  // Only a revive on this very day halves the scale. A run revived on day 7 that wins on day 14
  // without another revive is paid in full.
  const bool was_revived = chapter["flags"]["revived_milestone_day"] == day;
  // The target starts with generation -1 and an empty hash, which advance refuses as a checkpoint
  // receipt. Real values must come in through progress before the third stage.
  return Object{{"ok", true},
                {"journal", Object{{"schema_version", 1},
                                   {"run_id", run["run_id"]},
                                   {"milestone_day", day},
                                   {"transaction_id",
                                    run.text("run_id") + "/milestone/" + std::to_string(day)},
                                   {"stage", STAGES[0]},
                                   {"revision", 0},
                                   {"battle_id", record["battle_id"]},
                                   {"input_hash", record["input_hash"]},
                                   {"event_hash", record["event_hash"]},
                                   {"result_hash", record["result_hash"]},
                                   {"locked_run", locked},
                                   {"working_run", locked},
                                   {"xp_granted", 0},
                                   {"reward_scale_bp", was_revived ? kWhole / 2 : kWhole},
                                   {"candidates", Value::array()},
                                   {"selected_rewards", Value::array()},
                                   {"operations", Object{}},
                                   {"target_generation", -1},
                                   {"target_hash", ""}}}};
}

// Refuses whatever would skip, repeat or undo a step.
Value CampaignTransition::advance(const Value& journal, const std::string& operation_id,
                                  int64_t expected_revision, const std::string& next_stage,
                                  const Value& working_run, const Value& progress) {
  if (operation_id.empty()) return failure("operation ID required");
  // This has to come before the revision check: a repeated call still carries the revision from
  // before its first success and would otherwise be refused as stale.
  if (journal["operations"].has(operation_id)) {
    return Object{{"ok", true}, {"duplicate", true}, {"journal", journal}};
  }
  if (journal.integer("revision", -1) != expected_revision) {
    return failure("stale milestone revision");
  }
  const int64_t from = rank_of(journal.text("stage"));
  const int64_t to = rank_of(next_stage);
  // A step may stay in its stage, to store progress in between, or go to the next one. From
  // choices_pending, rank 1, only ranks 1 and 2 are open. An unknown name ranks -1 and is refused,
  // and nothing leaves committed, rank 3.
  if (from < 0 || from == 3 || (to != from && to != from + 1)) {
    return failure("milestone stage cannot rewind or skip");
  }
  if (working_run["run_id"] != journal["run_id"]) return failure("milestone run identity mismatch");
  if (working_run["run_seed"] != journal["locked_run"]["run_seed"]) {
    return failure("milestone seed cannot change");
  }
  const int64_t known_xp = journal.integer("xp_granted");
  // When progress names no XP, the journal's value stands. Otherwise it is all or nothing: an
  // unrevived day 14 allows 0 or 200, and once 200 is recorded, 0 is refused.
  const int64_t xp = progress.integer("xp_granted", known_xp);
  const int64_t expected_xp = milestone_xp(journal);
  if ((xp != 0 && xp != expected_xp) || xp < known_xp) {
    return failure("milestone XP receipt cannot regress or multiply");
  }
  // The step into choices_pending must therefore bring the XP with it, unless the journal already
  // holds it.
  if (to >= 1 && xp != expected_xp) return failure("milestone choices require its single XP grant");

  Value next = journal;
  // Only these names are taken over from progress. One that is absent keeps its value from an
  // earlier step.
  for (const char* name : {"candidates", "selected_rewards", "target_generation", "target_hash",
                           "choice", "remaining_groups", "trait_snapshots"}) {
    if (progress.has(name)) next.set(name, progress[name]);
  }
  // Looks at the merged journal, not at progress, so a receipt given in an earlier step still
  // counts when committing.
  if (to >= 2 && (next.integer("target_generation") < 1 || next.text("target_hash").empty())) {
    return failure("checkpoint receipt required before commit");
  }
  const int64_t revision = expected_revision + 1;
  next.set("stage", next_stage);
  next.set("revision", revision);
  next.set("xp_granted", xp);
  next.set("working_run", working_run);
  // Leaves the id for the duplicate check above; the returned journal must be kept for a repeat to
  // be recognised.
  next.set("operations", operation_id, Object{{"revision", revision}, {"stage", next_stage}});
  return Object{{"ok", true}, {"duplicate", false}, {"journal", next}};
}

// Reckons with the scale that the journal was opened with.
int64_t CampaignTransition::milestone_xp(const Value& journal) {
  const int64_t day = journal.integer("milestone_day");
  const int64_t xp = BattleReviveRules::MILESTONE_XP[day == 7 ? 0 : day == 21 ? 2 : 1];
  // Multiplies before dividing, since half of kWhole divided by kWhole would be 0 in whole
  // numbers. Day 21 gives 320, or 160 at half scale. A missing scale counts as whole, and one out
  // of range is clamped.
  return xp * std::clamp<int64_t>(journal.integer("reward_scale_bp", kWhole), 0, kWhole) / kWhole;
}

// Leaves out what each save writes anew.
std::string CampaignTransition::payload_hash(const Value& run) {
  static Memo<std::string> known;
  return known.of(run, [&] {
    Value payload = run;
    for (const char* name : {"checksum", "timestamp", "save_generation"}) payload.erase(name);
    return CanonicalJson::hash(payload);
  });
}

// Looks for the prince, his partner and the hireling among those who fought.
void CampaignTransition::_sync_milestone_health(Value& chapter, const Value& final_state) {
  for (const Value& unit : final_state["teams"]["player"]) {
    const std::string& id = unit.text("instance_id");
    const int64_t health = unit["stats"].integer("hp");
    const Value party = chapter["party"];
    if (id == Fighters::kPrince) {
      // The prince goes on with at least 1 health even if he fell in the won battle, while
      // companions may stay at 0 and be marked as down.
      chapter.set("prince", "current_hp", std::max<int64_t>(1, health));
    } else if (id == Fighters::kPartner) {
      const std::string& partner_id = party.text("active_partner_id");
      const Value partner = party["recruited_partners"][partner_id];
      // A unit whose partner has no record in the party is passed over.
      if (partner.is_object()) {
        chapter.set("party", "recruited_partners", partner_id, after_battle(partner, health));
      }
    } else if (party["hireling"].is_object() && party["hireling"].text("instance_id") == id) {
      chapter.set("party", "hireling", after_battle(party["hireling"], health));
    }
  }
}
