/*
 * Moves the journal in the profile from stage to stage and writes the run of the next morning from
 * it. `prepare` and `choose` change only the journal; `commit` fixes the target run there with its
 * hash and generation, and `finish` then writes that run, marks `checkpoint_written`, seals the
 * backup and marks `committed`. The calls reload the profile and decide by the stage they find, so
 * one that follows an interruption skips what is done. `continue_day15` reopens the journal of day
 * 14 and takes the same way through `finish`. The journal is saved through `_store` alone.
 */
#include "services/commands/campaign_milestone_service.h"

#include <algorithm>

#include "core/failure.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/legacy_progress.h"
#include "services/milestones/chapter_checkpoints.h"
#include "services/milestones/milestone_rewards.h"
#include "services/saves/profile_commit.h"
#include "services/saves/profile_save_service.h"

namespace {

constexpr char kJournal[] = "campaign_transition";
// The `kind` of a journal that `open_day15` has reopened; `continue_day15` knows by it not to open
// it twice.
constexpr char kContinuation[] = "chapter14_to15";

constexpr char kChoiceOpen[] = "milestone reward selection pending";
constexpr char kNotVerified[] = "milestone checkpoint verification failed; journal retained";

// How the end of a chapter names its steps, and refuses what comes too early.
struct ChapterEnd {
  // The milestone's day, by which `commit` finds its row.
  int64_t day;
  // Begins the operation ids of `finish`: "day8" gives "day8/checkpoint" and "day8/commit". It is
  // the day the run wakes on, so 7 goes with day8, while 14 and 21 keep their own.
  const char* morning;
  const char* not_ready;
  const char* choice_open;
  const char* not_verified;
};
constexpr ChapterEnd kEnds[] = {
    {7, "day8", "Day7 rewards not ready for checkpoint", kChoiceOpen, kNotVerified},
    {14, "day14", "Day14 rewards not ready for checkpoint", kChoiceOpen, kNotVerified},
    {21, "day21", "Day21 rewards unfinished", "Day21 rewards unfinished",
     "Day21 checkpoint verification failed; journal retained"}};

// Has the journal hold the run that goes on, and what identifies it once it is written.
void set_target(Value& journal, Value target, int64_t generation) {
  // Must come before the hash is taken: the hash has to fit the run as the save answers it, or
  // `write_target` does not know it as the target.
  LegacyProgress::observe(target);  // as writing it will
  journal.set("target_run", target);
  journal.set("target_hash", CampaignTransition::payload_hash(target));
  // Expects the next save to count one up: from a run at generation 4 the target is 5.
  journal.set("target_generation", generation + 1);
  journal.set("revision", journal.integer("revision") + 1);
}

Value build_target(const Value& journal) {
  const Value run = journal["working_run"];
  const int64_t day = journal.integer("milestone_day");
  // Day 21 is built from the whole journal, the other two from the receipt in it. Whatever is
  // neither 21 nor 7 is taken for day 14.
  if (day == 21) return ChapterCheckpoints::build_day21_checkpoint(run, journal);
  const Value receipt = ChapterCheckpoints::receipt(journal);
  return day == 7 ? ChapterCheckpoints::build_day8_checkpoint(run, receipt)
                  : ChapterCheckpoints::_build_day14_checkpoint(run, receipt);
}

Value waiting_action(const char* id, bool settles_run) {
  return Object{{"id", id}, {"enabled", true}, {"settles_run", settles_run}};
}

}  // namespace

Task<Value> CampaignMilestoneService::prepare(int64_t day) {
  const Value loaded = co_await saves_->load("meta");
  if (!loaded.flag("ok")) co_return loaded;
  const Value meta = loaded["document"];
  const Value prepared = MilestoneRewards::prepare(*content_, meta["cycle"][kJournal], day);
  // A duplicate has changed nothing, so it is answered without saving the profile again.
  if (!prepared.flag("ok") || prepared.flag("duplicate")) co_return prepared;
  co_return co_await _store(meta, prepared["journal"]);
}

Task<Value> CampaignMilestoneService::choose(int64_t day, std::string operation_id,
                                             int64_t expected_revision, std::string choice_id,
                                             std::string selected_id) {
  const Value loaded = co_await saves_->load("meta");
  if (!loaded.flag("ok")) co_return loaded;
  const Value meta = loaded["document"];
  const Value chosen =
      MilestoneRewards::choose(*content_, meta["cycle"][kJournal], day, operation_id,
                               expected_revision, choice_id, selected_id);
  // As in `prepare`, a repeated choice is answered without a save. The revision and operation id
  // were judged against the journal just loaded, not against one kept in memory.
  if (!chosen.flag("ok") || chosen.flag("duplicate")) co_return chosen;
  co_return co_await _store(meta, chosen["journal"]);
}

Task<Value> CampaignMilestoneService::commit(int64_t day) {
  const Value loaded = co_await saves_->load("meta");
  if (!loaded.flag("ok")) co_return loaded;
  Value meta = loaded["document"];
  Value journal = meta["cycle"][kJournal];
  // The result is used without a test, so `day` must be one of the rows in `kEnds`; the callers
  // pass 7, 14 and 21.
  const ChapterEnd& end = *std::ranges::find(kEnds, day, &ChapterEnd::day);
  const std::string stage = journal.text("stage");
  if (journal["milestone_day"] != day) {
    co_return failure(day == 21 ? "Day21 journal required" : end.not_ready);
  }
  // Everything was done by an earlier call, and the journal no longer holds its runs, so the saved
  // run is the answer.
  if (stage == "committed") co_return co_await saves_->load("run");
  if (stage != "choices_pending" && stage != "checkpoint_written") {
    co_return failure(end.not_ready);
  }
  // A choice that is still open blocks the way; an empty one means that nothing is left to take.
  if (!journal["choice"].empty()) co_return failure(end.choice_open);
  // The target is built once and stored before the run is written. A call that resumes finds it
  // here and writes the same run, which the stored hash and generation can still identify.
  if (!journal["target_run"].is_object()) {
    const Value built = build_target(journal);
    if (!built.flag("ok")) co_return built;
    set_target(journal, built["run"], journal["working_run"].integer("save_generation"));
    const Value stored = co_await _store(meta, journal);
    if (!stored.flag("ok")) co_return stored;
    // Goes on with the profile as it was saved, since `finish` will store it again.
    meta = stored["document"];
  }
  co_return co_await finish(meta, end.morning, end.not_verified);
}

Task<Value> CampaignMilestoneService::commit_day14() {
  Value answer = co_await commit(14);
  // The model is empty unless the run stands at day 14 with the second chapter complete, so a run
  // that has moved on gets an empty `waiting`.
  if (answer.flag("ok")) answer.set("waiting", day14_waiting_model(answer["document"]));
  co_return answer;
}

// The journal of day 14 opens once more, for it stands for the run that goes on.
Task<Value> CampaignMilestoneService::continue_day15() {
  const Value loaded = co_await saves_->load("meta");
  if (!loaded.flag("ok")) co_return loaded;
  Value meta = loaded["document"];
  // Once the journal has been reopened, a repeated call skips this and continues from its stage.
  if (meta["cycle"][kJournal].text("kind") != kContinuation) {
    const Value opened = co_await open_day15(meta);
    if (!opened.flag("ok")) co_return opened;
    meta = opened["document"];
  }
  const Value cycle = meta["cycle"];
  const Value journal = cycle[kJournal];
  // Asked before the stage is looked at, so that even a finished continuation does not answer with
  // the run of another journal.
  if (cycle.text("lifecycle") != "active_run" || cycle["active_run_id"] != journal["run_id"]) {
    co_return failure("continued run is no longer active");
  }
  if (journal.text("stage") == "committed") co_return co_await saves_->load("run");
  co_return co_await finish(meta, "day15",
                            "Day15 checkpoint verification failed; journal retained");
}

Task<Value> CampaignMilestoneService::open_day15(Value meta) {
  // Starts from the saved run, because closing the journal has erased the working run from it.
  const Value loaded = co_await saves_->load("run");
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  const Value built = ChapterCheckpoints::build_day15_checkpoint(run, meta["cycle"]);
  if (!built.flag("ok")) co_return built;
  Value journal = meta["cycle"][kJournal];
  // The receipt and `milestone_day` stay, while the operations are emptied so that this second
  // pass records its own. The stage returns to the one at which `finish` writes the target.
  journal.set_all({{"kind", kContinuation},
                   {"stage", "choices_pending"},
                   {"operations", Object{}},
                   {"choice", Object{}},
                   {"locked_run", run},
                   {"working_run", run}});
  set_target(journal, built["run"], run.integer("save_generation"));
  co_return co_await _store(meta, journal);
}

// Writes the run that goes on, makes sure of it, and only then closes the journal.
Task<Value> CampaignMilestoneService::finish(Value meta, std::string morning, std::string refusal) {
  Value journal = meta["cycle"][kJournal];
  // Skipped when an earlier call got as far as `checkpoint_written`; then only sealing and closing
  // are left.
  if (journal.text("stage") == "choices_pending") {
    const Value written = co_await write_target(journal);
    if (!written.flag("ok")) co_return written;
    // Without this proof the journal keeps its stage and its target, so the same call can try
    // again.
    if (!written.flag("verified")) co_return failure(refusal);
    const Value advanced =
        CampaignTransition::advance(journal, morning + "/checkpoint", journal.integer("revision"),
                                    "checkpoint_written", written["document"], Object{});
    if (!advanced.flag("ok")) co_return advanced;
    const Value stored = co_await _store(meta, advanced["journal"]);
    if (!stored.flag("ok")) co_return stored;
    meta = stored["document"];
    journal = stored["journal"];
  }
  if (journal.text("stage") != "checkpoint_written") {
    co_return failure("invalid Day15 journal stage");
  }
  // Done on every pass, also a resumed one, for `checkpoint_written` says only that the run was
  // written, not that its backup was sealed.
  const Value sealed = co_await _seal_checkpoint(journal);
  if (!sealed.flag("ok")) co_return sealed;
  const Value committed =
      CampaignTransition::advance(journal, morning + "/commit", journal.integer("revision"),
                                  "committed", journal["working_run"], Object{});
  if (!committed.flag("ok")) co_return committed;
  journal = committed["journal"];
  // Dropped only from a journal that is already `committed`, where later calls load the saved run
  // instead. Before that stage a resumed call still needs the target.
  for (const char* const bulky :
       {"locked_run", "working_run", "target_run", "trait_snapshots", "candidates"}) {
    journal.erase(bulky);
  }
  const Value closed = co_await _store(meta, journal);
  co_return closed.flag("ok") ? co_await saves_->load("run") : closed;
}

// Saves the run that goes on: {ok, document, verified, has_gone_on}. Where damaged files were set
// aside, its generations begin anew, and it is written until it has the one that the journal names.
// A run that has been played on since is answered instead, and stays.
Task<Value> CampaignMilestoneService::write_target(Value journal) {
  const int64_t generation = journal.integer("target_generation");
  Value saved;
  int64_t reached = 0;
  // Where the journal names generation 5 and the count has begun anew at 1, the saves go on to 5.
  // A save that brings no higher generation ends the loop, which could otherwise run forever.
  do {
    const int64_t before = reached;
    saved = co_await saves_->save("run", journal["target_run"]);
    if (!saved.flag("ok")) co_return saved;
    reached = saved["document"].integer("save_generation");
    if (reached <= before) break;
  } while (reached < generation);
  const Value run = saved["document"];
  // Compares what the service answered, not what was sent, since it may answer a run that was
  // played on.
  const bool is_target = CampaignTransition::payload_hash(run) == journal.text("target_hash");
  const bool has_gone_on =
      !is_target && ProfileSaveService::_committed_checkpoint_matches(run, journal);
  // The target counts only at exactly the generation named, because sealing asks for that one. A
  // run that has gone on from this checkpoint counts at any generation.
  saved.set("verified", has_gone_on || (is_target && reached == generation));
  saved.set("has_gone_on", has_gone_on);
  co_return saved;
}

// Has also the run's backup be the one that goes on.
Task<Value> CampaignMilestoneService::_seal_checkpoint(Value journal) {
  const Value written = co_await write_target(journal);
  // A run that has been played on is no longer the target, so there is nothing to seal under the
  // journal's hash; its answer is `ok` and lets `finish` close the journal.
  if (!written.flag("ok") || written.flag("has_gone_on")) co_return written;
  co_return co_await saves_->seal_run_checkpoint(
      journal.text("run_id"), journal.integer("target_generation"), journal.text("target_hash"));
}

Task<Value> CampaignMilestoneService::_store(Value meta, Value journal) {
  const Value cycle = meta["cycle"];
  // Guards every write of the journal: the profile must have an active run, and the journal must
  // belong to it. Otherwise the rewards of one run could end up in the profile of another.
  if (cycle.text("lifecycle") != "active_run" || cycle["active_run_id"] != journal["run_id"]) {
    co_return failure("campaign profile identity mismatch");
  }
  meta.set("cycle", kJournal, journal);
  Value saved = co_await ProfileCommit::save(saves_, meta);
  // Hands back the journal as saved, so that callers go on with the stored one.
  if (saved.flag("ok")) saved.set("journal", saved["document"]["cycle"][kJournal]);
  co_return saved;
}

Value CampaignMilestoneService::day14_waiting_model(const Value& run) {
  // Both are needed: the chapter stays complete later on, but the day tells whether the run still
  // waits.
  if (!run["campaign"].flag("chapter2_complete") || run["chapter1"]["day"] != 14) return Object{};
  Value end = waiting_action("end_run", true);
  // Only ending the run settles it, so this action alone asks for confirmation.
  end.set("confirmation_text_id", "text_ch2_end_run_warning");
  return Object{{"state", "waiting_for_chapter3"},
                {"day", 14},
                {"title_text_id", "text_ch2_complete_wait"},
                {"actions", Value::array({waiting_action("wait", false),
                                          waiting_action("return_main_menu", false), end})}};
}

const std::vector<ServiceCommand<CampaignMilestoneService>>& CampaignMilestoneService::commands() {
  // Made on first use and never destroyed, so the reference stays good even while the program
  // shuts down.
  static const auto& kCommands = *new std::vector<ServiceCommand<CampaignMilestoneService>>{
      {"prepare_day7", &CampaignMilestoneService::prepare_day7},
      {"prepare_day14", &CampaignMilestoneService::prepare_day14},
      {"prepare_day21", &CampaignMilestoneService::prepare_day21},
      {"choose_day7", &CampaignMilestoneService::choose_day7},
      {"choose_day14", &CampaignMilestoneService::choose_day14},
      {"choose_day21", &CampaignMilestoneService::choose_day21},
      {"commit_day8", &CampaignMilestoneService::commit_day8},
      {"commit_day14", &CampaignMilestoneService::commit_day14},
      {"commit_day21", &CampaignMilestoneService::commit_day21},
      {"continue_day15", &CampaignMilestoneService::continue_day15},
  };
  return kCommands;
}
