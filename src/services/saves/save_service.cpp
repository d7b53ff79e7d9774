/*
 * Loads and saves a document of either kind from a main file and its backup. The public load and
 * save check cloud access, take the root's lease and only then run their serialized part, so work
 * on the same root goes one after another. Both serialized parts first settle a write of that kind
 * that is still unconfirmed, then read the two files and let _classify_candidates name one action
 * for the pair. Every write or recovery is noted in the shared SaveRoot before it is synchronised,
 * and the note goes only when the storage has confirmed it.
 */
#include "services/saves/save_service.h"

#include <algorithm>
#include <utility>

#include "core/canonical_json.h"
#include "core/host.h"
#include "core/interaction_metrics.h"
#include "core/text_format.h"
#include "core/wait.h"
#include "platform/cloud_store.h"
#include "services/campaign/legacy_progress.h"
#include "services/saves/save_failure.h"
#include "services/saves/save_files.h"
#include "services/saves/save_migrations.h"
#include "services/state_checks/state_validator.h"

namespace {

// How long something has taken, as measurements tell it.
double milliseconds_since(int64_t start) {
  // The cast comes before the division, so fractions survive: 2500 microseconds give 2.5.
  return static_cast<double>(host().clock->microseconds() - start) / 1000;
}

// The answer to an action that the files do not allow.
struct Refusal {
  const char* action;
  const char* step;
  const char* error;
};
// Matched against the action of _classify_candidates. An action that is neither here nor handled
// earlier in save_refusal is answered as corrupt, so a new action needs its own entry.
constexpr Refusal kSaveRefusals[] = {
    {"future_schema", "future_schema", "newer save schema is read-only"},
    {"quarantine_sync_pending", "quarantine_sync_pending",
     "corrupt-save quarantine must be durably synchronized before saving"},
    {"needs_recovery", "needs_recovery", "a valid backup must be recovered before saving"}};

// What the player may do when no file of a kind can be trusted.
void allow_new_beginning(const std::string& kind, Value& answer) {
  // Giving up a run leaves the profile alone and pays nothing out, while giving up the profile
  // needs the player's explicit word.
  if (kind == "run") {
    answer.set("can_start_new_run", true);
    answer.set("preserve_meta", true);
    answer.set("issue_rewards", false);
  } else {
    answer.set("requires_confirmation", true);
    answer.set("corrupt_files_preserved", true);
  }
}

// The failure of whichever file could not be read.
Value read_failure(const Value& main, const Value& backup) {
  // Expects that at least one of the two has failed, which the action "unreadable" guarantees. If
  // both have, the main file's failure is told.
  return main.has("read_failure") ? main["read_failure"] : backup["read_failure"];
}

// Why these files must not be written over; null when they may.
Value save_refusal(const std::string& kind, const std::string& action, const Value& main,
                   const Value& backup) {
  // The empty Value is null, which _save_serialized takes as leave to write.
  if (action == "ready" || action == "empty") return {};
  if (action == "unreadable") return read_failure(main, backup);
  for (const Refusal& refusal : kSaveRefusals) {
    if (action == refusal.action) return save_failure(refusal.step, refusal.error);
  }
  // Only "corrupt" is left here. A run and a profile get different steps, because each is cleared
  // by a different command.
  Value failure =
      kind == "run"
          ? save_failure("abandon_run_required",
                         "corrupt run saves must be explicitly abandoned before saving a new run")
          : save_failure("meta_confirmation_required",
                         "corrupt meta saves require explicit reset confirmation");
  allow_new_beginning(kind, failure);
  return failure;
}

// The answer to a kind that there is not.
Value unknown_kind(const std::string& kind) {
  return save_failure("invalid_kind", "unknown save kind: " + kind);
}

// The generation after those of the files, and after the one that is being played, should its files
// have been lost. A forged one may be the last that there is.
int64_t next_generation(const Value& main, const Value& backup, int64_t played) {
  const int64_t newest =
      std::max({main.integer("generation"), backup.integer("generation"), played});
  // The cap comes before the addition, so the result never passes kSafeIntegerMax. With main 7,
  // backup 6 and played 9 the next generation is 10; at the limit the same last number is given
  // again.
  return std::min(newest, Json::kSafeIntegerMax - 1) + 1;
}

// The generation of a run that the game has in memory; 0 for any other document.
int64_t played_generation(const Value& session, const Value& state) {
  // Another run must not inherit the number of the one in memory, so it is counted from the files
  // alone.
  const bool is_played = session["document"]["run_id"] == state["run_id"];
  return is_played ? session.integer("checkpoint_generation") : 0;
}

// Makes a document ready to be written: {ok, document, text, checksum}.
Value sign(const std::string& kind, Value document, int64_t generation) {
  // Comes before validation and checksum, so that both cover the document as this step leaves it.
  if (kind == "run") LegacyProgress::observe(document);
  document.set("schema_version", SaveMigrations::CURRENT_SCHEMA_VERSION);
  document.set("state_kind", kind);
  document.set("save_generation", generation);
  document.set("timestamp", host().clock->utc_text());
  // Empties the field, so that the checksum of an earlier save reaches neither the validation nor
  // the signing.
  document.set("checksum", "");
  const Value validation = StateValidator::validate(kind, document);
  if (!validation.flag("ok")) {
    return save_failure("state_validation", TextFormat::joined(validation["errors"]));
  }
  // If the validator does not say, the document is taken as one that needs rewriting and is not
  // passed on as plain.
  const bool is_plain = !validation.flag("canonical_requires_rewrite", true);
  const Value signed_document = CanonicalJson::with_checksum(document, is_plain);
  if (signed_document.flag("ok")) return signed_document;
  return save_failure("canonicalize", signed_document.text_or("error", "canonical JSON failed"));
}

}  // namespace

// Takes a root with or without a slash at its end for the same.
SaveService::SaveService(const std::string& storage_root)
    : storage_root(storage_root.ends_with('/') ? storage_root.substr(0, storage_root.size() - 1)
                                               : storage_root),
      run_("run", this->storage_root),
      meta_("meta", this->storage_root) {}

// The list is allocated once and never destroyed, so the reference stays good until the program
// ends.
const std::vector<ServiceCommand<SaveService>>& SaveService::commands() {
  static const auto& kCommands = *new std::vector<ServiceCommand<SaveService>>{
      {"abandon_corrupt_run", &SaveService::abandon_corrupt_run},
      {"confirm_reset_corrupt_meta", &SaveService::confirm_reset_corrupt_meta},
  };
  return kCommands;
}

// Takes the kind by value, because the coroutine goes on after its caller's expression has ended
// and a reference could dangle by then.
Task<Value> SaveService::load(std::string kind) {
  // Asked before the lease, so that a refused call returns without waiting for its turn.
  const Value access = _cloud_access();
  if (!access.flag("ok")) co_return access;
  // Taken before the lease, so the measured time includes the wait for other work on the root.
  const int64_t start = host().clock->microseconds();
  // The local variable holds the lease until the coroutine ends, whichever co_return it leaves by.
  const RootLease lease = co_await RootLease::take(_lease_key());
  const Value result = co_await _load_serialized(kind);
  InteractionMetrics::mark("load", Object{{"ms", milliseconds_since(start)}, {"ok", result["ok"]}});
  co_return result;
}

// Saves when it is its turn. The document is the one of the call, whatever the caller does next.
Task<Value> SaveService::save(std::string kind, Value state, std::string injected_failure) {
  const Value access = _cloud_access();
  if (!access.flag("ok")) co_return access;
  const int64_t start = host().clock->microseconds();
  const RootLease lease = co_await RootLease::take(_lease_key());
  // Keeps the lease over a frame, so that a test can let other calls queue up behind this one.
  if (injected_failure == "queue_pause") co_await next_frame();
  const Value result = co_await _save_serialized(kind, std::move(state), injected_failure);
  if (InteractionMetrics::enabled) {
    // An answer without "durable" counts as written. Only an explicit false, as for a change kept
    // in memory, is marked as "session_update"; a save that failed is still marked as "save", with
    // ok false.
    const bool written = result.flag("durable", true);
    Value detail = Object{{"ms", milliseconds_since(start)}, {"ok", result["ok"]}};
    // An unknown kind has no files, and its failure also gets this far, so the pointer is tested
    // before use.
    if (written && files_of(kind)) {
      const Value file = SaveFiles::read(files_of(kind)->main_path());
      detail.set("save_bytes", file["text"].as_text().size());
    }
    InteractionMetrics::mark(written ? "save" : "session_update", detail);
  }
  co_return result;
}

// Expects the lease to be held already. Only the branch for "needs_recovery" writes files; all
// others leave them as they are.
Task<Value> SaveService::_load_serialized(std::string kind) {
  DocumentFiles* const files = files_of(kind);
  if (!files) co_return unknown_kind(kind);
  // Until the move is confirmed, the damaged files might be back after a restart, so nothing is
  // read in the meantime.
  if (root().pending_quarantine.has(kind)) {
    co_return save_failure("quarantine_sync_pending",
                           "corrupt-save quarantine is waiting for durable synchronization");
  }
  // Without this a document could be handed out that a restart would still take away.
  const Value before = co_await _finish_durability_sync(kind);
  if (!before.flag("ok")) co_return before;

  const Value main = files->read_main();
  const bool sound = main.text("status") == "valid";
  // Beside a valid main file the backup matters only if it is read-only, which
  // _classify_candidates tests first. Without a valid main its document may be needed for the
  // recovery.
  const Value backup = sound ? files->read_backup_guard() : files->read_backup();

  const std::string action = _classify_candidates(kind, main, backup).text("action");
  // Neither case offers a new beginning: the files may hold good progress that this game cannot
  // read, or cannot read just now.
  if (action == "future_schema" || action == "unreadable") {
    co_return save_refusal(kind, action, main, backup);
  }
  if (action == "needs_recovery") co_return co_await recover(kind, backup);
  if (action == "ready") {
    co_return Object{{"ok", true},
                     {"kind", kind},
                     {"source", "main"},
                     {"recovered", false},
                     {"generation", main["generation"]},
                     {"document", main["document"]}};
  }
  // Only "empty" and "corrupt" get here. "empty" keeps the status "missing", and "corrupt"
  // replaces it with the question that the player has to answer.
  Value answer = Object{{"ok", false}, {"kind", kind}, {"status", "missing"}};
  if (action == "corrupt") {
    answer.set("status", kind == "run" ? "abandon_run" : "meta_confirmation_required");
    allow_new_beginning(kind, answer);
  }
  co_return answer;
}

// Writes the document's next generation and waits until it is safe. No frame passes before it is
// written: the player may close the tab in that very moment.
Task<Value> SaveService::_save_serialized(std::string kind, Value state,
                                          std::string injected_failure) {
  // Everything that can refuse the save comes before the write, so a refused save leaves both
  // files as they were.
  DocumentFiles* const files = files_of(kind);
  if (!files) co_return unknown_kind(kind);
  // With nothing pending this returns without asking the storage. Otherwise the older write must
  // be confirmed first, since there is one pending entry per kind and the new one would replace
  // it.
  const Value before = co_await _finish_durability_sync(kind);
  if (!before.flag("ok")) co_return before;
  const FileError folder = SaveFiles::make_folder(storage_root);
  if (folder != FileError::kNone) {
    co_return save_failure("directory", "cannot create storage directory", folder);
  }
  const Value main = files->read_main(false);
  const Value backup = files->read_backup(false);
  const std::string action = _classify_candidates(kind, main, backup).text("action");
  const Value refusal = save_refusal(kind, action, main, backup);
  if (!refusal.is_null()) co_return refusal;

  // The run in memory counts too: if its files are gone and it was at 12, this save becomes 13 and
  // does not start low again.
  const int64_t generation =
      next_generation(main, backup, played_generation(root().session, state));
  const Value signed_document = sign(kind, state, generation);
  if (!signed_document.flag("ok")) co_return signed_document;
  const Value failure = files->write(signed_document, main, injected_failure);
  if (!failure.is_null()) co_return failure;

  // Noted before the first wait after the write. Should the sync fail or be cut short, the next
  // load or save finds the entry and asks again.
  root().pending_durability.set(
      kind, Object{{"kind", kind}, {"operation", "save"}, {"generation", generation}});
  // Returns with the entry still pending, which is the state that a real interruption at this
  // point leaves behind.
  if (injected_failure == "persistence_sync") {
    Value interrupted =
        save_failure("injected_persistence_sync", "injected failure before durable sync");
    interrupted.set("retry_required", true);
    co_return interrupted;
  }
  const Value finished = co_await _finish_durability_sync(kind);
  if (!finished.flag("ok")) co_return finished;
  // The document in the answer is the signed one. It differs from the caller's state in version,
  // kind, generation, timestamp and checksum, so the caller should go on with this one.
  co_return Object{{"ok", true},
                   {"kind", kind},
                   {"generation", generation},
                   {"checksum", signed_document["checksum"]},
                   {"document", signed_document["document"]},
                   {"sync", finished["sync"]}};
}

// Makes a sound backup the main file again.
Task<Value> SaveService::recover(std::string kind, Value backup) {
  // Needs a backup that was read as valid, a known kind and the lease. The generation stays that
  // of the backup, as nothing new is saved; the next save counts on from it.
  const Value failure = files_of(kind)->rebuild_main(backup);
  if (!failure.is_null()) co_return failure;
  root().pending_durability.set(kind, Object{{"kind", kind},
                                             {"operation", "backup_recovery"},
                                             {"generation", backup["generation"]}});
  const Value finished = co_await _finish_durability_sync(kind);
  if (!finished.flag("ok")) co_return finished;
  co_return Object{{"ok", true},
                   {"kind", kind},
                   {"source", "backup"},
                   {"recovered", true},
                   {"generation", backup["generation"]},
                   {"document", backup["document"]},
                   {"sync", finished["sync"]}};
}
