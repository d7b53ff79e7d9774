// What a save service does beside loading and saving: making sure that what was written lasts,
// moving damaged files aside, and the questions that are asked before a new beginning.
#include <utility>

#include "core/host.h"
#include "core/text_format.h"
#include "platform/cloud_store.h"
#include "services/campaign/campaign_transition.h"
#include "services/saves/save_failure.h"
#include "services/saves/save_files.h"
#include "services/saves/save_service.h"
#include "services/saves/web_persistence_bridge.h"
#include "services/text/player_text.h"

namespace {

constexpr char kWillBeLost[] = "text_code_service_save_service_a3fd5e28422d";

}  // namespace

// The path that all services of the root have in common, however each has written it.
std::string SaveService::_queue_key() const {
  // Services that write one folder differently must meet at the same SaveRoot: "phase1" and
  // "PHASE1" give the same key.
  return TextFormat::lowercase(host().user_files->absolute(storage_root));
}

// The portal keeps all saves in one value, so there everybody waits for everybody.
std::string SaveService::_lease_key() const {
  // Only the waiting is shared across roots there. Pending entries and the player's consent still
  // belong to each root, as root() goes by _queue_key.
  return _uses_cloud() ? "crazygames_data" : _queue_key();
}

// Whether the portal's storage takes the place of files.
bool SaveService::_uses_cloud() const {
  // The path of the run answers for the whole service, the profile included.
  return CloudStore::manages(run_.main_path());
}

// Whether the portal's storage may be used, where there is one.
Value SaveService::_cloud_access() const {
  // Plain files need no permission, so without the portal the answer is always ok.
  const Value access = _uses_cloud() ? CloudStore::access() : Object{{"ok", true}};
  if (access.flag("ok")) return access;
  return save_failure("cloud_unavailable",
                      access.text_or("error", "Saved progress is unavailable."));
}

// Finds the files of a kind; null for an unknown one.
DocumentFiles* SaveService::files_of(const std::string& kind) {
  // The pointer leads into this service and is good only as long as the service lives. Methods
  // that take a kind from outside must test it for null.
  if (kind == "run") return &run_;
  return kind == "meta" ? &meta_ : nullptr;
}

// Waits until everything written so far would outlast a restart.
Task<Value> SaveService::_sync_storage() const {
  // The portal answers at once, while the bridge may have to be waited for. Both give the same
  // shape, with "ok", "status" and "error", for _resolve_persistence_sync to judge.
  if (_uses_cloud()) co_return CloudStore::sync();
  co_return co_await WebPersistenceBridge::wait_for_persistence();
}

// Chooses by the same test as _sync_storage, so that description and synchronisation speak of the
// same storage.
Value SaveService::_describe_storage() const {
  return _uses_cloud() ? CloudStore::describe() : WebPersistenceBridge::describe();
}

// Lets a storage that forgets count where the player has agreed to it.
Value SaveService::_resolve_persistence_sync(const Value& sync, bool session_only_authorized) {
  // Consent excuses one thing only, a storage that lasts no longer than the visit. Any other
  // failure passes through unchanged, even when the player has agreed.
  if (sync.flag("ok") || sync.text("status") != "web_session_only" || !session_only_authorized) {
    return sync;
  }
  Value resolved = sync;
  resolved.set("ok", true);
  // The answer is now ok, but its own status and "persistent" false still let a caller tell it
  // from a save that lasts.
  resolved.set("status", "web_session_only_confirmed");
  resolved.set("persistent", false);
  resolved.set("completion_acknowledged", false);
  resolved.set("warning", PlayerText::text(kWillBeLost));
  // An answer that is ok must not carry the error of the one it was made from.
  resolved.erase("error");
  return resolved;
}

// Confirms what was last written of a kind, if that is still open.
Task<Value> SaveService::_finish_durability_sync(std::string kind) {
  // Read before the wait and kept, because the answer needs its operation and generation after the
  // entry has been erased.
  const Value pending = root().pending_durability[kind];
  if (pending.is_null()) co_return Object{{"ok", true}};
  const Value sync =
      _resolve_persistence_sync(co_await _sync_storage(), _is_session_only_authorized());
  if (!sync.flag("ok")) {
    // A sync that gives no code of its own is reported as the general kFailed.
    const auto code = sync.integer("error_code", static_cast<int>(FileError::kFailed));
    Value failure = save_failure("durability_sync_pending",
                                 sync.text_or("error", "persistence sync has not been confirmed"),
                                 static_cast<FileError>(code));
    // The entry stays pending on this path, so repeating the call asks the storage again without
    // writing the document again.
    failure.set("retry_required", true);
    failure.set("sync", sync);
    co_return failure;
  }
  // Erased only once the storage has confirmed, or the player's consent stands in for that.
  root().pending_durability.erase(kind);
  co_return Object{{"ok", true},
                   {"kind", kind},
                   {"status", "durability_sync_confirmed"},
                   {"operation", pending["operation"]},
                   {"generation", pending["generation"]},
                   {"sync", sync}};
}

// Confirms that damaged files of a kind were moved aside, if that is still open.
Task<Value> SaveService::_finish_quarantine_sync(std::string kind) {
  // Works like _finish_durability_sync on the other list. While its entry remains, load and save
  // refuse the kind.
  const Value pending = root().pending_quarantine[kind];
  if (pending.is_null()) co_return Object{{"ok", true}};
  const Value sync =
      _resolve_persistence_sync(co_await _sync_storage(), _is_session_only_authorized());
  if (!sync.flag("ok")) {
    Value failure =
        save_failure("quarantine_sync", sync.text_or("error", "persistence sync failed"));
    failure.set("retry_required", true);
    // The files have already been moved even though the sync failed, so the caller is told where
    // they are.
    failure.set("quarantined_paths", pending["quarantined_paths"]);
    co_return failure;
  }
  root().pending_quarantine.erase(kind);
  co_return Object{{"ok", true},
                   {"kind", kind},
                   {"status", "corrupt_save_quarantined"},
                   {"quarantined_paths", pending["quarantined_paths"]},
                   {"sync", sync}};
}

// Goes from what forbids everything to what allows everything.
Value SaveService::_classify_candidates(const std::string& kind, const Value& main,
                                        const Value& backup) const {
  // A candidate is what reading one file gave. Some cases go by its status, others by the presence
  // of "readonly" or "read_failure".
  const auto is = [](const Value& candidate, const char* status) {
    return candidate.text("status") == status;
  };
  // Stands when no case below applies, for example with a missing main file beside a damaged
  // backup.
  const char* action = "corrupt";
  // Comes even before a valid main file: a newer document in either place forbids writing, since a
  // save could destroy it.
  if (main.flag("readonly") || backup.flag("readonly")) {
    action = "future_schema";
  } else if (root().pending_quarantine.has(kind)) {
    action = "quarantine_sync_pending";
  } else if (is(main, "valid")) {
    // A valid main file is enough by itself. A backup that is damaged or cannot be read does not
    // stop loading or saving.
    action = "ready";
  } else if (main.has("read_failure") || backup.has("read_failure")) {
    action = "unreadable";  // it may hold what the player has won, and be there again at once
  } else if (is(backup, "valid")) {
    // Reached only if neither read failed, so the main file is known to be missing or damaged and
    // not merely out of reach for a moment.
    action = "needs_recovery";
  } else if (is(main, "missing") && is(backup, "missing")) {
    action = "empty";
  }
  return Object{{"action", action}};
}

// The lease is held over the whole move, the sync and a possible recovery, so no load sees the
// files half moved.
Task<Value> SaveService::abandon_corrupt_run() {
  const RootLease lease = co_await RootLease::take(_lease_key());
  co_return co_await _quarantine_corrupt_kind("run");
}

Task<Value> SaveService::confirm_reset_corrupt_meta(bool explicitly_confirmed) {
  const RootLease lease = co_await RootLease::take(_lease_key());
  // Without the confirmation no file is even looked at; the refusal only tells what is needed.
  if (explicitly_confirmed) co_return co_await _quarantine_corrupt_kind("meta");
  Value refusal = save_failure("meta_confirmation_required",
                               "explicit confirmation is required to reset corrupt meta saves");
  refusal.set("requires_confirmation", true);
  co_return refusal;
}

// Moves the files that cannot be used aside. A sound backup beside one that could not even be read
// takes its place.
Task<Value> SaveService::_quarantine_corrupt_kind(std::string kind) {
  // The files were moved by an earlier call and only the confirmation is open. Moving again would
  // find nothing to move, so a repeated call goes straight to the sync.
  if (root().pending_quarantine.has(kind)) co_return co_await _finish_quarantine_sync(kind);
  const FileError folder = SaveFiles::make_folder(storage_root);
  if (folder != FileError::kNone) {
    co_return save_failure("directory", "cannot create storage directory", folder);
  }
  DocumentFiles* const files = files_of(kind);
  // What cannot be read may hold all that the player has, so it is given a second chance.
  Value main = files->read_main();
  // The second reading replaces the first, so a file that was out of reach only for a moment is
  // judged by its content.
  if (main.has("read_failure")) main = files->read_main();
  Value backup = files->read_backup();
  if (backup.has("read_failure")) backup = files->read_backup();
  // Only "corrupt" and "unreadable" get past this table. "quarantine_sync_pending" cannot come up,
  // as the method has already returned in that case.
  constexpr const char* kRefusals[][3] = {
      {"future_schema", "future_schema", "newer save schema is read-only"},
      {"ready", "valid_save_present", "a valid main save cannot be quarantined"},
      {"needs_recovery", "recovery_available",
       "a valid backup is available and must be recovered instead of discarded"},
      {"empty", "no_corrupt_save", "no corrupt save files exist"}};
  const std::string action = _classify_candidates(kind, main, backup).text("action");
  for (const auto& [refused, step, error] : kRefusals) {
    if (action == refused) co_return save_failure(step, error);
  }
  const Value moved = DocumentFiles::quarantine(main, backup);
  if (!moved.flag("ok")) co_return moved;
  // Noted before the wait, so that load and save refuse the kind until the move is confirmed.
  root().pending_quarantine.set(
      kind, Object{{"kind", kind}, {"quarantined_paths", moved["quarantined_paths"]}});
  Value result = co_await _finish_quarantine_sync(kind);
  // A valid backup can be here only if the main file stayed unreadable, because beside a merely
  // damaged one the action is "needs_recovery" and was refused above.
  if (!result.flag("ok") || backup.text("status") != "valid") co_return result;
  const Value recovered = co_await recover(kind, backup);
  if (!recovered.flag("ok")) co_return recovered;
  // Adds the recovered document to the answer. "ok", "kind" and "sync" take the values of the
  // recovery, while "status" and "quarantined_paths" stay from the move.
  for (const auto& [name, value] : recovered.members()) result.set(name, value);
  co_return result;
}

bool SaveService::_prefer_newer_backup(
    const std::string& kind, const std::function<bool(const Value& document)>& is_wanted) {
  DocumentFiles* const files = files_of(kind);
  const Value backup = files->read_backup();
  // The order counts: the main file is moved only after both tests have passed. Backup 8 beside
  // main 7 qualifies, equal generations do not. True means that the file really was moved, so a
  // failed move gives false. The kind must be a known one.
  return backup.integer("generation") > files->read_main(false).integer("generation") &&
         is_wanted(backup["document"]) && files->set_main_aside() == FileError::kNone;
}

Task<Value> SaveService::prepare_new_run_persistence(bool session_only_risk_confirmed) {
  const RootLease lease = co_await RootLease::take(_lease_key());
  const Value storage = _describe_storage();
  if (storage.text("mode") != "web_session_only") {
    // Withdraws an earlier consent. If the storage should later forget again, saves fail until the
    // player has been asked anew.
    root().session_only_authorized = false;
    co_return Object{{"ok", true},
                     {"persistent", true},
                     {"confirmation_required", false},
                     {"persistence", storage}};
  }
  const std::string warning = storage.text("message");
  // Consent given in an earlier call does not count here; every call has to bring its own.
  if (!session_only_risk_confirmed) {
    Value refusal = save_failure("session_only_confirmation_required",
                                 "browser persistence is unavailable; temporary play requires "
                                 "explicit confirmation");
    refusal.set("status", "session_only_confirmation_required");
    refusal.set("persistent", false);
    refusal.set("confirmation_required", true);
    refusal.set("warning", warning);
    co_return refusal;
  }
  // Must be set before the two syncs below. They read it to decide whether a storage for this
  // visit only is good enough, and would fail without it.
  root().session_only_authorized = true;
  // Settles what was left open for the run while consent was missing, so that the next load or
  // save of it is not held up. If one of these fails, the consent stays and the call can be
  // repeated.
  const Value moved = co_await _finish_quarantine_sync("run");
  if (!moved.flag("ok")) co_return moved;
  const Value written = co_await _finish_durability_sync("run");
  if (!written.flag("ok")) co_return written;
  co_return Object{{"ok", true},
                   {"persistent", false},
                   {"confirmation_required", false},
                   {"warning", warning},
                   {"persistence", storage}};
}

Task<Value> SaveService::persistence_self_test() {
  const RootLease lease = co_await RootLease::take(_lease_key());
  const FileError folder = SaveFiles::make_folder(storage_root);
  if (folder != FileError::kNone) {
    co_return save_failure("self_test_directory", "cannot create storage directory", folder);
  }
  const std::string path = storage_root + "/persistence_probe.json";
  // Differs from one test to the next, so a probe file left by an earlier test cannot pass for
  // this one's.
  const std::string token =
      host().clock->utc_text() + "-" + std::to_string(host().clock->microseconds());
  const Value written = SaveFiles::write(path, token);
  if (!written.flag("ok")) co_return written;
  // Only the exact token passes, so a failed reading ends here as well.
  if (SaveFiles::read(path).text("text") != token) {
    co_return save_failure("self_test_readback", "persistence probe mismatch");
  }
  // Asks the storage directly and leaves the player's consent out: the test reports whether files
  // really last, so a storage for this visit only does not pass.
  const Value sync = co_await _sync_storage();
  co_return Object{{"ok", sync["ok"]},
                   {"step", sync.flag("ok") ? "complete" : "sync"},
                   {"error_code", sync.integer("error_code")},
                   {"token", token},
                   {"sync", sync},
                   {"persistence", _describe_storage()}};
}

// Changes nothing: open syncs are reported and not finished, and a damaged file is shown as it was
// read.
Value SaveService::inspect(const std::string& kind) {
  DocumentFiles* const files = files_of(kind);
  if (!files) return save_failure("invalid_kind", "unknown save kind: " + kind);
  // A plain function cannot wait for the lease, so it refuses while another holds it. As it never
  // pauses itself, no other task on the same thread can come between its two readings.
  if (RootLease::is_busy(_lease_key())) {
    return save_failure("queue_busy", "inspection requires an idle SaveService queue");
  }
  return Object{{"ok", true},
                {"kind", kind},
                {"main", files->read_main()},
                {"backup", files->read_backup()},
                {"quarantine_sync_pending", root().pending_quarantine.has(kind)},
                {"durability_sync_pending", root().pending_durability.has(kind)},
                {"persistence", _describe_storage()}};
}

// Keeps a chapter's checkpoint twice, so that no older run can come back.
Task<Value> SaveService::seal_run_checkpoint(std::string run_id, int64_t generation,
                                             std::string payload_hash,
                                             std::string injected_failure) {
  const RootLease lease = co_await RootLease::take(_lease_key());
  if (run_id.empty() || generation < 1 || payload_hash.empty()) {
    co_return save_failure("checkpoint_identity", "checkpoint identity is incomplete");
  }
  // An older write of the run must be confirmed first, since its entry would be replaced by the
  // one set below.
  const Value before = co_await _finish_durability_sync("run");
  if (!before.flag("ok")) co_return before;
  const Value main = run_.read_main();
  const Value backup = run_.read_backup(false);
  if (main.flag("readonly") || backup.flag("readonly")) {
    co_return save_failure("future_schema", "newer save schema is read-only");
  }
  // Sealing puts the main file's content over the backup. With a damaged main file that could cost
  // the last sound copy.
  if (main.text("status") != "valid") {
    co_return save_failure("checkpoint_main", "checkpoint main must be recovered before sealing");
  }
  // All three must agree. If the journal names generation 12 and the main file has gone on to 13,
  // the call is refused and the backup stays untouched.
  if (main["document"].text("run_id") != run_id || main.integer("generation") != generation ||
      CampaignTransition::payload_hash(main["document"]) != payload_hash) {
    co_return save_failure("checkpoint_identity", "checkpoint main does not match its journal");
  }
  // Makes the call repeatable: after an interrupted sync the texts are already equal, so the write
  // is skipped and only the confirmation is sought.
  if (backup["canonical_text"] != main["canonical_text"]) {
    if (injected_failure == "checkpoint_backup_write") {
      co_return save_failure("injected_checkpoint_backup_write",
                             "checkpoint backup write interrupted");
    }
    const Value failure = run_.seal_backup(main);
    if (!failure.is_null()) co_return failure;
  }
  // Set even if nothing had to be written, so that no call answers "sealed" without a sync after
  // the comparison.
  root().pending_durability.set(
      "run",
      Object{{"kind", "run"}, {"operation", "checkpoint_backup"}, {"generation", generation}});
  // The backup is written and its entry stays pending, so the next load, save or seal of the run
  // has to confirm it first.
  if (injected_failure == "checkpoint_backup_sync") {
    co_return save_failure("injected_checkpoint_backup_sync", "checkpoint backup sync interrupted");
  }
  const Value finished = co_await _finish_durability_sync("run");
  if (!finished.flag("ok")) co_return finished;
  co_return Object{{"ok", true}, {"generation", generation}, {"run_id", run_id}, {"sealed", true}};
}
