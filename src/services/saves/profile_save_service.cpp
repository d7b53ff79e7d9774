#include "services/saves/profile_save_service.h"

#include <algorithm>

#include "core/is.h"
#include "services/battles/battle_records.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/saves/save_failure.h"
#include "services/text/player_text.h"

namespace {

constexpr char kNoJourney[] = "text_code_service_profile_save_service_c5f09e548086";
constexpr char kChapterLost[] = "text_code_service_profile_save_service_chapter_lost";
constexpr char kForeignRunStored[] = "text_code_service_profile_save_service_7fe31c94906b";
constexpr char kProfileChanged[] = "text_code_service_profile_save_service_6b6ac7cb6870";
constexpr char kForeignRun[] = "text_code_service_profile_save_service_8ca51b0114a0";
constexpr char kNoRetry[] = "text_code_service_profile_save_service_7a20b7090537";
constexpr char kJourneyOver[] = "text_code_service_profile_save_service_15580f052e25";

// A refusal that the player can read.
Value refuse(const char* step, const char* text_key) {
  return save_failure(step, PlayerText::text(text_key));
}

// A run that stands in a journal of the profile.
Value journal_answer(const Value& run) {
  return Object{{"ok", true}, {"document", run}, {"durable", true}};
}

// The outcome of the run's battle, once it is resolved.
std::string outcome(const Value& run) {
  const Value battle = run["battle_in_progress"];
  return battle.text("status") == "resolved" ? battle["result"].text("code") : "";
}

// Whether the run's battle has decided something.
bool is_won_or_lost(const Value& run) {
  return Is::one_of(outcome(run), {"victory", "defeat"});
}

// Whether the journal of a chapter's end is still being worked on.
bool is_open(const Value& transition) {
  return transition.is_object() && transition.text("stage") != "committed";
}

// Whether two runs are the same but for what each save writes anew.
bool has_same_content(const Value& run, const Value& other) {
  return CampaignTransition::payload_hash(run) == CampaignTransition::payload_hash(other);
}

// Whether the run has come to its last day.
bool is_day_21_of_chapter_3(const Value& run) {
  return ChapterContext::active_chapter(run) == 3 && run["chapter1"].integer("day") == 21;
}

// Whether the run stands before the last gate and cannot do anything else any more.
bool waits_at_the_gate(const Value& run) {
  return is_day_21_of_chapter_3(run) && run["chapter1"]["flags"].flag("chapter3_action_lock") &&
         run["battle_in_progress"].is_null() &&
         Is::one_of(run["chapter3"]["pursuer"]["state"], {"waiting", "noticed", "prepared"});
}

// Whether the run has just lost its last battle before the gate.
bool is_lost_at_the_gate(const Value& run) {
  const Value pursuer = run["chapter3"]["pursuer"];
  const Value battle = run["battle_in_progress"];
  return is_day_21_of_chapter_3(run) && pursuer.text("state") == "battle" &&
         battle["result"].text("code") == "defeat" && battle["battle_id"] == pursuer["battle_id"] &&
         battle["input_snapshot"].text("encounter_id") == BattleReviveRules::encounter_of(21);
}

// Whether the run has just won the battle that ends a chapter of the campaign.
bool has_won_a_chapter(const Value& run) {
  const std::string encounter = BattleReviveRules::encounter_of(run["chapter1"].integer("day"));
  return ChapterContext::is_campaign(run) && outcome(run) == "victory" && !encounter.empty() &&
         run["battle_in_progress"]["input_snapshot"].text("encounter_id") == encounter;
}

// Whether the run stands before, in or right after the battle that follows the campaign.
bool is_in_final_challenge(const Value& run) {
  return CycleProgressionRules::is_final(run) && !run["phase7_terminal"].is_object() &&
         Is::one_of(run["campaign"]["final_challenge"]["state"],
                    {"preparation", "battle", "resolved"});
}

// The run out of the journal that is open, why that is not possible, or null when none is.
Value run_in_journal(const Value& cycle) {
  const Value active_run = cycle["active_run_id"];
  const bool playing = cycle.text("lifecycle") == "active_run";

  const Value revive = cycle["battle_revive"];
  if (revive.text("stage") == "retry" && revive["run_id"] == active_run) {
    return journal_answer(revive["working_run"]);
  }
  const Value final_battle = cycle["final_challenge"];
  if (final_battle.text("stage") == "active") {
    const bool fits = playing && final_battle["run_id"] == active_run;
    return fits && final_battle["working_run"].is_object()
               ? journal_answer(final_battle["working_run"])
               : save_failure("final_identity", "final battle journal identity mismatch");
  }
  const Value milestone = cycle["campaign_transition"];
  if (is_open(milestone)) {
    if (!playing || milestone["run_id"] != active_run) {
      return save_failure("milestone_identity", "campaign journal identity mismatch");
    }
    if (!milestone["working_run"].is_object()) {
      return save_failure("milestone_snapshot", "campaign journal snapshot missing");
    }
    Value answer = journal_answer(milestone["working_run"]);
    answer.set("campaign_stage", milestone["stage"]);
    return answer;
  }
  if (cycle.text("lifecycle") == "terminal_choices") return journal_answer(cycle["terminal_run"]);
  return {};
}

// Why a run is none with which the profile goes on; null when it is.
Value why_foreign(const Value& run, const Value& cycle) {
  if (run["run_id"] != cycle["active_run_id"]) return refuse("run_identity", kForeignRunStored);
  const Value milestone = cycle["campaign_transition"];
  const bool has_come_along =
      !milestone.is_object() || ProfileSaveService::_committed_checkpoint_matches(run, milestone);
  return has_come_along ? Value() : refuse("checkpoint_receipt_mismatch", kChapterLost);
}

}  // namespace

bool ProfileSaveService::is_gone(const std::string& failure) {
  return Is::one_of(Value(failure),
                    {"missing", "abandon_run", "run_identity", "checkpoint_receipt_mismatch"});
}

bool ProfileSaveService::_committed_checkpoint_matches(const Value& run, const Value& journal) {
  if (run["run_id"] != journal["run_id"] ||
      run.integer("save_generation") < journal.integer("target_generation")) {
    return false;
  }
  const int64_t day = journal.integer("milestone_day");
  const Value campaign = run["campaign"];
  const Value receipt = campaign["milestones"]["day" + std::to_string(day)];
  for (const char* const name :
       {"run_id", "battle_id", "input_hash", "event_hash", "result_hash"}) {
    if (receipt.text(name).empty() || receipt[name] != journal[name]) return false;
  }
  const int64_t chapter = ChapterContext::active_chapter(run);
  if (journal.text("kind") == "chapter14_to15" && chapter < 3) return false;
  return (day == 7 && chapter >= 2) || (day == 14 && campaign.flag("chapter2_complete")) ||
         (day == 21 && campaign.flag("chapter3_complete"));
}

// Looks for runs where the profile has them.
Task<Value> ProfileSaveService::_load_serialized(std::string kind) {
  if (kind == "run") co_return co_await load_run();
  co_return co_await DailyCheckpointSaveService::_load_serialized(kind);
}

Task<Value> ProfileSaveService::_save_serialized(std::string kind, Value state,
                                                 std::string injected_failure) {
  if (kind == "run") co_return co_await save_run(state, injected_failure);
  if (kind == "meta") co_return co_await save_profile(state, injected_failure);
  co_return co_await DailyCheckpointSaveService::_save_serialized(kind, state, injected_failure);
}

// Finds where the run is and gives it with the rights that the profile has won for it.
Task<Value> ProfileSaveService::load_run() {
  const Value loaded = co_await DailyCheckpointSaveService::_load_serialized("meta");
  if (!loaded.flag("ok")) co_return loaded;
  const Value meta = loaded["document"];
  Value answer = run_in_journal(meta["cycle"]);
  if (answer.is_null()) answer = co_await load_played_run(meta["cycle"]);
  if (!answer.flag("ok")) co_return answer;
  Value run = answer.take("document");
  MetaCycleRules::apply_entitlement_owned(run, meta);
  answer.set("document", run);
  co_return answer;
}

// Loads the run that no journal has, and makes sure that it is the profile's. Where somebody has
// put an older file in its place, the backup beside that may still be the right one, or the right
// one may come back while the game runs.
Task<Value> ProfileSaveService::load_played_run(Value cycle) {
  if (cycle.text("lifecycle") != "active_run") {
    co_return refuse("lifecycle_route", kNoJourney);
  }
  const Value loaded = co_await DailyCheckpointSaveService::_load_serialized("run");
  const Value refusal = loaded.flag("ok") ? why_foreign(loaded["document"], cycle) : Value();
  if (refusal.is_null()) co_return loaded;
  if (root().session.flag("dirty")) co_return refusal;
  read_run_anew();
  const auto is_own = [cycle](const Value& run) { return why_foreign(run, cycle).is_null(); };
  if (!_prefer_newer_backup("run", is_own)) co_return refusal;
  co_return co_await DailyCheckpointSaveService::_load_serialized("run");
}

// Saves the profile, unless somebody else has changed it since it was loaded.
Task<Value> ProfileSaveService::save_profile(Value meta, std::string injected_failure) {
  if (meta.has("cycle")) {
    const Value loaded = co_await DailyCheckpointSaveService::_load_serialized("meta");
    const Value stored = loaded["document"]["cycle"];
    const Value cycle = meta["cycle"];
    if (stored.is_object() && (cycle["profile_id"] != stored["profile_id"] ||
                               cycle["revision"] != stored.integer("revision") + 1)) {
      co_return refuse("meta_conflict", kProfileChanged);
    }
  }
  co_return co_await DailyCheckpointSaveService::_save_serialized("meta", meta, injected_failure);
}

// Saves the run where it belongs now: a run that begins, one whose lost battle is fought again, or
// one at the end of a chapter.
Task<Value> ProfileSaveService::save_run(Value run, std::string injected_failure) {
  const Value loaded = co_await DailyCheckpointSaveService::_load_serialized("meta");
  if (!loaded.flag("ok")) co_return loaded;
  Value meta = loaded["document"];
  const Value cycle = meta["cycle"];
  const std::string lifecycle = cycle.text("lifecycle");
  const Value run_id = run["run_id"];
  if (lifecycle == "activating" && cycle["start_draft"]["run_id"] == run_id) {
    const auto has_begun = [run_id](const Value& stored) {
      return stored["run_id"] == run_id && stored["chapter1"].integer("day") > 1;
    };
    co_return co_await write_run_unless(has_begun, run, injected_failure);
  }
  if (!Is::one_of(lifecycle, {"active_run", "terminal_choices"}) ||
      cycle["active_run_id"] != run_id) {
    co_return refuse("run_identity", kForeignRun);
  }

  const Value revive = cycle["battle_revive"];
  if (revive.text("stage") == "retry" && revive["run_id"] == run_id) {
    if (!run["battle_in_progress"].is_object()) {
      co_return refuse("revive_locked", kNoRetry);
    }
    // A battle whose simulation failed is neither won nor lost and stays to be fought.
    if (!is_won_or_lost(run)) {
      meta.set("cycle", "battle_revive", "working_run", run);
      co_return co_await store(meta, run, injected_failure);
    }
    meta.set("cycle", "battle_revive", "stage", "committed");
    meta.erase("cycle", "battle_revive", "working_run");
  }

  const Value milestone = cycle["campaign_transition"];
  if (is_open(milestone)) {
    const bool is_target = milestone["target_run"].is_object() &&
                           CampaignTransition::payload_hash(run) == milestone.text("target_hash");
    if (!is_target) {
      co_return save_failure("milestone_locked",
                             "campaign milestone choices must use their coordinator");
    }
    const auto has_come_there = [run, milestone](const Value& stored) {
      return (has_same_content(stored, run) &&
              stored["save_generation"] == milestone["target_generation"]) ||
             _committed_checkpoint_matches(stored, milestone);
    };
    co_return co_await write_run_unless(has_come_there, run, injected_failure);
  }
  co_return co_await save_played_run(meta, run, injected_failure);
}

// Saves a run that no journal has yet. A battle that decides something opens one.
Task<Value> ProfileSaveService::save_played_run(Value meta, Value run,
                                                std::string injected_failure) {
  const bool playing = meta["cycle"].text("lifecycle") == "active_run";
  if (playing && waits_at_the_gate(run)) {
    const auto is_written = [run](const Value& stored) { return has_same_content(stored, run); };
    co_return co_await write_run_unless(is_written, run, injected_failure);
  }
  if (playing && has_won_a_chapter(run)) {
    const Value locked = CampaignTransition::lock_result(run, run["chapter1"].integer("day"));
    if (!locked.flag("ok")) co_return locked;
    meta.set("cycle", "campaign_transition", locked["journal"]);
    co_return co_await store(meta, locked["journal"]["working_run"], injected_failure);
  }
  const bool lost_at_the_gate = is_lost_at_the_gate(run);
  if (lost_at_the_gate) {
    const Value verified = BattleRecords::_verify_resolved_record(run["battle_in_progress"]);
    if (!verified.flag("ok")) co_return verified;
  }
  if (is_in_final_challenge(run)) {
    co_return co_await save_final_battle(meta, run, injected_failure);
  }
  if (playing && is_won_or_lost(run) &&
      (run["chapter1"].text("day7_pursuer_state") == "battle" || lost_at_the_gate ||
       BattleReviveRules::is_defeat(run))) {
    run.set("phase7_terminal_pending", true);
    meta.set("cycle", "lifecycle", "terminal_choices");
    meta.set("cycle", "terminal_run", run);
    co_return co_await store(meta, run, injected_failure);
  }
  if (run["phase7_terminal"].is_object()) {
    if (playing) meta.set("cycle", "lifecycle", "terminal_choices");
    meta.set("cycle", "terminal_run", run);
    if (CycleProgressionRules::is_final(run)) {
      const Value receipt = run["campaign"]["final_challenge"]["receipt"];
      meta.set("cycle", "final_challenge",
               Object{{"stage", "committed"},
                      {"run_id", run["run_id"]},
                      {"receipt", receipt.is_null() ? Object{} : receipt}});
    }
    co_return co_await store(meta, run, injected_failure);
  }
  if (!playing) {
    co_return refuse("terminal_locked", kJourneyOver);
  }
  co_return co_await DailyCheckpointSaveService::_save_serialized("run", run, injected_failure);
}

// Keeps the run in the journal of the final battle.
Task<Value> ProfileSaveService::save_final_battle(Value meta, Value run,
                                                  std::string injected_failure) {
  const Value battle = run["battle_in_progress"];
  if (battle.is_object()) {
    if (!CycleProgressionRules::final_record_matches(run, battle)) {
      co_return save_failure("final_identity", "final battle record mismatch");
    }
    const bool resolved = battle.text("status") == "resolved";
    if (resolved) {
      const Value verified = BattleRecords::_verify_resolved_record(battle);
      if (!verified.flag("ok")) co_return verified;
    }
    run.set("campaign", "final_challenge", "state", resolved ? "resolved" : "battle");
  }
  meta.set("cycle", "final_challenge",
           Object{{"stage", "active"}, {"run_id", run["run_id"]}, {"working_run", run}});
  co_return co_await store(meta, run, injected_failure);
}

// Looks at the file first. A profile that was damaged comes back as it was some days ago, with a
// journal open that was closed since; the run has gone on and must not be thrown back. A file that
// cannot be read just now may hold such a run too.
Task<Value> ProfileSaveService::write_run_unless(std::function<bool(const Value&)> stands,
                                                 Value run, std::string injected_failure) {
  const Value stored = co_await SaveService::_load_serialized("run");
  if (stored.flag("ok") && stands(stored["document"])) {
    _install_checkpoint(stored["document"]);
    co_return stored;
  }
  const bool may_write = stored.flag("ok") ||
                         Is::one_of(stored["status"], {"missing", "abandon_run"}) ||
                         stored.text("step") == "quarantine_sync_pending";
  co_return may_write ? co_await write_run(run, injected_failure) : stored;
}

// Saves the profile with a journal that was changed here, and answers the run in it.
Task<Value> ProfileSaveService::store(Value meta, Value run, std::string injected_failure) {
  meta.set("cycle", "revision", meta["cycle"].integer("revision") + 1);
  const Value saved =
      co_await DailyCheckpointSaveService::_save_serialized("meta", meta, injected_failure);
  co_return saved.flag("ok") ? journal_answer(run) : saved;
}
