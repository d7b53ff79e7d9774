/*
 * Opens a player's profile, changes it by one operation at a time and begins the run drafted in
 * it. `snapshot` is the ground for the rest: it loads the profile and brings its cycle up to date.
 * `initialize` ends in `recover`, which finishes an activation or a chapter's end that was cut
 * short. `command` finds the action's rule, saves the changed cycle together with the operation's
 * id, and goes on to `_activate` if the cycle is then "activating". Progress is kept in the saved
 * profile, so each of these can be called again after an interruption.
 */
#include "services/commands/meta_cycle_service.h"

#include <algorithm>
#include <map>
#include <utility>

#include "core/busy.h"
#include "services/campaign/campaign_transition.h"
#include "services/commands/campaign_milestone_service.h"
#include "services/profile/ad_rights.h"
#include "services/profile/new_cycle.h"
#include "services/profile/profile_action.h"
#include "services/profile/profile_texts.h"
#include "services/profile/run_activation.h"
#include "services/profile/starting_draft.h"
#include "services/saves/profile_commit.h"
#include "services/saves/state_factory.h"
#include "sim/rng/rng_service.h"

using namespace profile_texts;

namespace {

// The one injected failure that is meant for the save of the run; `_commit` leaves it for
// `_activate`.
constexpr char kFailRun[] = "activation_run";

// Whether the answer is that of a store without anything in it.
bool is_missing(const Value& loaded) {
  return loaded.text("status") == "missing";
}

Value with_cycle(Value answer) {
  answer.set("cycle", answer["document"]["cycle"]);
  return answer;
}

}  // namespace

// Slot 2 under "saves" or "saves/" gives "saves/profiles/slot-2"; slots 0 and 4 give "".
std::string MetaCycleService::profile_root(const std::string& base, int64_t slot) {
  if (slot < 1 || slot > 3) return "";
  return base + (base.ends_with('/') ? "" : "/") + "profiles/slot-" + std::to_string(slot);
}

Task<Value> MetaCycleService::initialize(std::string legacy_root, int64_t slot,
                                         bool session_only_risk_confirmed) {
  if (!saves_->_is_session_only_authorized()) {
    const Value gate = co_await saves_->prepare_new_run_persistence(session_only_risk_confirmed);
    if (!gate.flag("ok")) co_return gate;
  }
  const Value loaded = co_await saves_->load("meta");
  // A missing profile may be begun anew, but one that failed to load for another reason must not
  // be overwritten by a fresh one.
  if (!loaded.flag("ok") && !is_missing(loaded)) co_return loaded;
  if (loaded["document"].has("cycle")) co_return co_await recover();

  Value meta = loaded.flag("ok") ? loaded["document"] : StateFactory::create_meta_state();
  Value run;
  // An older place is looked at for the first slot alone, and not once this slot has a profile,
  // which would otherwise be replaced.
  if (!loaded.flag("ok") && !legacy_root.empty() && slot == 1) {
    const Value adopted = co_await load_legacy(legacy_root);
    if (!adopted.flag("ok")) co_return adopted;
    if (adopted["meta"].is_object()) meta = adopted["meta"];
    run = adopted["run"];
  }
  Value cycle = NewCycle::create(meta["permanent_state"]["values"], legacy_root);
  if (run.is_object()) {
    SaveService plain(saves_->storage_root);
    // The run is saved before the profile. Once a profile with a cycle is stored, the next
    // `initialize` turns to `recover` above and does not come here, so a run left for later could
    // be lost by an interruption between the two saves.
    const Value saved = co_await plain.save("run", run);
    if (!saved.flag("ok")) co_return saved;
    NewCycle::adopt(cycle, run);
  }
  meta.set("cycle", cycle);
  const Value saved = co_await saves_->save("meta", meta);
  co_return saved.flag("ok") ? co_await recover() : saved;
}

// {ok, meta, run}: what an older place holds, null for what it doesn't.
Task<Value> MetaCycleService::load_legacy(std::string root) {
  SaveService plain(root);
  Value found = Object{{"ok", true}};
  for (const char* const kind : {"meta", "run"}) {
    const Value loaded = co_await plain.load(kind);
    if (!loaded.flag("ok") && !is_missing(loaded)) co_return loaded;
    found.set(kind, loaded["document"]);
  }
  co_return found;
}

Task<Value> MetaCycleService::snapshot() {
  Value loaded = co_await saves_->load("meta");
  if (!loaded.flag("ok")) co_return loaded;
  Value meta = loaded["document"];
  // `change` hands back what the function returns, here whether a draft was carried over. Only
  // that leads to a save; a cycle that was merely normalized is answered as it now is and
  // normalized again at the next load.
  const bool is_carried_over = meta.change("cycle", [this](Value& cycle) {
    NewCycle::_normalize_growth(cycle);
    return StartingDraft::carry_over(*content_, cycle);
  });
  if (is_carried_over) {
    const Value saved = co_await _commit(meta);
    co_return saved.flag("ok") ? with_cycle(saved) : saved;
  }
  loaded.set("document", meta);
  co_return with_cycle(loaded);
}

Task<Value> MetaCycleService::recover() {
  Value found = co_await snapshot();
  if (!found.flag("ok")) co_return found;
  Value meta = found["document"];
  const bool was_cancelled = meta.change("cycle", AdRights::cancel_pending);
  if (was_cancelled) {
    const Value saved = co_await _commit(meta);
    if (!saved.flag("ok")) co_return saved;
    found = with_cycle(saved);
  }
  // Comes before the journal, as an unfinished activation has to put its run in place first.
  if (found["cycle"].text("lifecycle") == "activating") {
    co_return co_await _activate(found["document"]);
  }
  const Value journal = found["cycle"]["campaign_transition"];
  // Without this, the call that cancelled something could also commit day 21 below.
  if (was_cancelled && journal["milestone_day"] == 21) co_return found;
  const Value finished = co_await finish_milestone(journal);
  if (finished.is_null()) co_return found;
  // The milestone may have changed the stored profile, so it is read again.
  co_return finished.flag("ok") ? co_await snapshot() : finished;
}

// Takes a run over the end of its chapter that was on the way there; null when none was. The end of
// the second chapter waits for the player.
Task<Value> MetaCycleService::finish_milestone(Value journal) {
  CampaignMilestoneService milestones(saves_, content_);
  const int64_t day = journal.integer("milestone_day");
  if (journal.text("stage") == "committed") co_return Value();
  // Tested before `target_run`, since this kind goes on even without one, while days 7 and 21 need
  // it.
  if (journal.text("kind") == "chapter14_to15") co_return co_await milestones.continue_day15();
  if (!journal["target_run"].is_object()) co_return Value();
  if (day == 7) co_return co_await milestones.commit_day8();
  if (day == 21) co_return co_await milestones.commit_day21();
  co_return Value();
}

bool MetaCycleService::speed_available(int64_t speed, const Value& cycle) const {
  return AdRights::speed_available(content_->get_balance()["meta_cycle"], speed, cycle);
}

Task<Value> MetaCycleService::command(std::string action, Value arguments) {
  // Several services may work on one profile.
  static std::map<std::string, bool> busy_roots;
  bool& is_busy = busy_roots[saves_->storage_root];
  if (is_busy) co_return ProfileChange::refuse("busy", kBusy);
  const Busy busy(&is_busy);
  co_return co_await _command(std::move(action), arguments.as_object());
}

// Looks for the operation before the revision: whoever repeats one knows only the old revision.
Task<Value> MetaCycleService::_command(std::string action, Value arguments) {
  Value found = co_await snapshot();
  if (!found.flag("ok")) co_return found;
  Value meta = found["document"];
  const Value cycle = meta["cycle"];
  const std::string operation = arguments.text("operation_id");
  if (!RngService::is_valid_context_id(operation)) {
    co_return ProfileChange::refuse("operation_missing", kNoOperation);
  }
  const Value known = cycle["operations"][operation];
  if (known.is_object()) {
    if (known.text("action") != action) {
      co_return ProfileChange::refuse("operation_conflict", kOtherOperation);
    }
    // A repeated operation whose run was not fully begun finishes that instead of just answering
    // `duplicate`.
    if (cycle.text("lifecycle") == "activating") co_return co_await _activate(meta);
    found.set("duplicate", true);
    co_return found;
  }
  // With the profile at revision 5, a new operation that expects 4 is refused. One that names no
  // revision is compared as -1.
  if (arguments.integer("expected_revision", -1) != cycle.integer("revision")) {
    co_return ProfileChange::refuse("stale_revision", kStale);
  }

  ProfileChange change{*content_, cycle, arguments};
  const Value changed = co_await change_profile(action, &change);
  if (!changed.flag("ok")) co_return changed;
  // The id goes into the same save as the change, so a repeat finds either both or neither.
  // `cycle` is still the state before the rule, which gives `revision_before`.
  change.cycle.set("operations", operation,
                   Object{{"action", action},
                          {"arguments", change.arguments},
                          {"revision_before", cycle["revision"]}});
  meta.set("cycle", change.cycle);
  const Value saved = co_await _commit(meta);
  if (!saved.flag("ok")) co_return saved;
  const bool begins = saved["document"]["cycle"].text("lifecycle") == "activating";
  Value answer = begins ? co_await _activate(saved["document"]) : co_await snapshot();
  // What the rule answered is added only where the name is free, so its "ok" cannot cover up a
  // failed activation.
  for (const auto& [name, value] : changed.members()) {
    if (!answer.has(name)) answer.set(name, value);
  }
  co_return answer;
}

// Has the action's rule change the profile, where its state allows that.
Task<Value> MetaCycleService::change_profile(std::string name, ProfileChange* change) {
  const std::vector<ProfileAction>& actions = ProfileAction::all();
  const auto action = std::ranges::find(actions, name, &ProfileAction::name);
  if (action == actions.end()) {
    co_return ProfileChange::refuse("unknown_action", kUnknownAction);
  }
  const std::string lifecycle = change->cycle.text("lifecycle");
  if (std::ranges::count(action->states, lifecycle) == 0) {
    co_return ProfileChange::refuse(action->code, action->text_key);
  }
  // The rule gets the whole answer of the load, even a failed one, and has to judge it itself.
  if (action->reads_run) change->run = co_await saves_->load("run");
  const Value changed = action->rule(*change);
  // Asked after the rule, so that a refused start does not get this far, and before `_command`
  // saves, so that a failed gate leaves the stored profile unchanged.
  if (changed.flag("ok") && name == "start") {
    const Value gate = co_await saves_->prepare_new_run_persistence(
        change->arguments.flag("session_only_risk_confirmed"));
    if (!gate.flag("ok")) co_return gate;
  }
  co_return changed;
}

Task<Value> MetaCycleService::_commit(Value meta) {
  // Taking the failure out as it is used makes it strike a single save.
  const std::string failure =
      injected_failure == kFailRun ? "" : std::exchange(injected_failure, "");
  co_return co_await ProfileCommit::save(saves_, meta, failure);
}

// Begins the run that the player has drafted. Whatever interrupts this, the next attempt goes on
// with the same run, even with one that has been played since.
Task<Value> MetaCycleService::_activate(Value meta) {
  // The built run is stored in the draft before it is saved as the run, so a later attempt finds
  // it there and does not build another.
  if (!meta["cycle"]["start_draft"].has("activation_run")) {
    const Value built = meta.change(
        "cycle", [this](Value& cycle) { return RunActivation::build(*content_, cycle); });
    if (!built.flag("ok")) co_return built;
    const Value saved = co_await _commit(meta);
    if (!saved.flag("ok")) co_return saved;
    meta = saved["document"];
  }
  const bool fails = std::exchange(injected_failure, "") == kFailRun;
  const Value saved = co_await saves_->save("run", meta["cycle"]["start_draft"]["activation_run"],
                                            fails ? "temp_write" : "");
  if (!saved.flag("ok")) co_return saved;
  const Value run = saved["document"];
  // A run past its first day has moved on from the draft, so it is neither compared with it nor
  // sealed.
  if (run["chapter1"].integer("day") == 1) {
    if (!RunActivation::is_as_chosen(run, meta["cycle"])) {
      co_return ProfileChange::refuse("activation_verification", kNotAsChosen);
    }
    // Otherwise a damaged file would bring the run before this one back.
    const Value sealed = co_await saves_->seal_run_checkpoint(
        run.text("run_id"), run.integer("save_generation"), CampaignTransition::payload_hash(run));
    if (!sealed.flag("ok")) co_return sealed;
  }
  // Comes last: until this is committed, the stored profile still says "activating", which leads
  // `recover` and a repeated operation back here.
  meta.change("cycle", [](Value& cycle) { RunActivation::complete(cycle); });
  const Value committed = co_await _commit(meta);
  co_return committed.flag("ok") ? co_await snapshot() : committed;
}

const std::vector<ServiceCommand<MetaCycleService>>& MetaCycleService::commands() {
  // The defaults stand for the last parameters: `command` lists one, for its arguments, and its
  // action has none. They repeat those in the header.
  static const auto& kCommands = *new std::vector<ServiceCommand<MetaCycleService>>{
      {"initialize", &MetaCycleService::initialize, {"", 1, false}},
      {"snapshot", &MetaCycleService::snapshot},
      {"recover", &MetaCycleService::recover},
      {"command", &MetaCycleService::command, {Object{}}},
  };
  return kCommands;
}
