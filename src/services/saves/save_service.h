#pragma once

#include <functional>
#include <string>
#include <vector>

#include "core/service_command.h"
#include "core/task.h"
#include "core/value.h"
#include "services/saves/document_files.h"
#include "services/saves/root_lease.h"
#include "services/saves/save_root.h"

// Keeps the two documents of the game, the run ("run") and the profile ("meta"), under a storage
// root in the player's folder. Any number of services may share a root.
//
// A save counts only once it would outlast a restart. Whatever interrupts it, the next load finds
// the old document or the new one, whole. Damaged files are set right from their backup, or moved
// aside when there is none; they are never deleted.
//
// A failure is {ok: false, step, error, error_code}. A store without a document to trust answers
// {ok: false, status}: "missing", "abandon_run" or "meta_confirmation_required".
class SaveService : public TaskOwner {
 public:
  explicit SaveService(const std::string& storage_root = "phase1");
  ~SaveService() override { end_tasks(); }

  // What the player can have it do, by name.
  static const std::vector<ServiceCommand<SaveService>>& commands();

  const std::string storage_root;

  // {ok, kind, source, recovered, generation, document}
  Task<Value> load(std::string kind);
  // {ok, kind, generation, checksum, document, sync}. A test may name a step that is to fail.
  Task<Value> save(std::string kind, Value state, std::string injected_failure = "");

  // Asks before the first save of a new run or profile. Where nothing lasts beyond the visit it
  // refuses until the player has agreed to that.
  Task<Value> prepare_new_run_persistence(bool session_only_risk_confirmed = false);
  bool _is_session_only_authorized() const { return root().session_only_authorized; }

  // Moves the damaged files of a kind aside, so that it can begin anew: {ok, status,
  // quarantined_paths, sync}.
  Task<Value> abandon_corrupt_run();
  // Clears the way for a new profile, but never without the player's word.
  Task<Value> confirm_reset_corrupt_meta(bool explicitly_confirmed);

  // Makes the backup of the run equal to the main file, which must hold exactly this run.
  Task<Value> seal_run_checkpoint(std::string run_id, int64_t generation, std::string payload_hash,
                                  std::string injected_failure = "");

  // Writes, reads and keeps a small file.
  Task<Value> persistence_self_test();
  // What the files of a kind hold; refused while anybody works on them.
  Value inspect(const std::string& kind);

  // {action}: what the files of a kind allow, by what reading them gave.
  Value _classify_candidates(const std::string& kind, const Value& main, const Value& backup) const;
  // What a synchronisation means for a root whose player may have agreed to play without.
  static Value _resolve_persistence_sync(const Value& sync, bool session_only_authorized);

 protected:
  // The work of `load` and `save`, done while the root's lease is held. Code that runs here never
  // calls anything that takes the lease.
  virtual Task<Value> _load_serialized(std::string kind);
  virtual Task<Value> _save_serialized(std::string kind, Value state, std::string injected_failure);
  Task<Value> _quarantine_corrupt_kind(std::string kind);
  // Moves a main file aside that is older than its backup, as only somebody's hand has left it.
  // Does so if the backup is wanted, which the next load then gives.
  bool _prefer_newer_backup(const std::string& kind,
                            const std::function<bool(const Value& document)>& is_wanted);

  SaveRoot& root() const { return SaveRoot::of(_queue_key()); }

 private:
  std::string _queue_key() const;
  std::string _lease_key() const;
  bool _uses_cloud() const;
  Value _cloud_access() const;
  DocumentFiles* files_of(const std::string& kind);

  Task<Value> _sync_storage() const;
  Value _describe_storage() const;
  Task<Value> _finish_durability_sync(std::string kind);
  Task<Value> _finish_quarantine_sync(std::string kind);
  Task<Value> recover(std::string kind, Value backup);

  DocumentFiles run_;
  DocumentFiles meta_;
};
