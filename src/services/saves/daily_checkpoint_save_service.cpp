#include "services/saves/daily_checkpoint_save_service.h"

#include "core/is.h"
#include "core/text_format.h"
#include "services/battles/battle_records.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/chapter_context.h"
#include "services/economy/day_time_service.h"
#include "services/saves/save_failure.h"
#include "services/state_checks/state_validator.h"

namespace {

// Says that a checkpoint is being written for as long as it lives.
class Writing {
 public:
  explicit Writing(SaveRoot& root) : root_(root) { root_.checkpoint_writing = true; }
  Writing(const Writing&) = delete;
  ~Writing() { root_.checkpoint_writing = false; }

 private:
  SaveRoot& root_;
};

int64_t day_of(const Value& run) {
  return run["chapter1"].integer("day");
}

// Whether the run is to be read from its file: none is in memory, or a newer one was written and
// not confirmed. What was rebuilt from a backup is older.
bool must_be_read(const SaveRoot& root) {
  const Value unconfirmed = root.pending_durability["run"];
  return root.session.is_null() ||
         (unconfirmed.is_object() && unconfirmed.text("operation") != "backup_recovery");
}

}  // namespace

Value DailyCheckpointSaveService::checkpoint_info() const {
  const Value session = root().session;
  return Object{{"policy", "day_start"},
                {"day", session.integer("checkpoint_day")},
                {"generation", session.integer("checkpoint_generation")},
                {"dirty", session.flag("dirty")}};
}

// Whether none of the day's time is spent and nothing waits to be settled.
bool DailyCheckpointSaveService::_is_day_start(const Value& run) {
  const Value chapter = run["chapter1"];
  return day_of(run) >= 1 && day_of(run) <= ChapterContext::last_day(chapter) &&
         chapter.integer("time_current", -1) == chapter.integer("time_max") &&
         !chapter.flag("pending_day_end") && run["battle_in_progress"].is_null() &&
         !DayTimeService::_has_resolution_blocker(chapter);
}

void DailyCheckpointSaveService::_install_checkpoint(const Value& run) {
  root().session = Object{{"document", run},
                          {"dirty", false},
                          {"checkpoint_day", day_of(run)},
                          {"checkpoint_generation", run["save_generation"]}};
}

// Answers with the run in memory.
Value DailyCheckpointSaveService::_working_response() const {
  const Value session = root().session;
  return Object{{"ok", true},
                {"kind", "run"},
                {"source", "session"},
                {"durable", !session.flag("dirty")},
                {"generation", session["checkpoint_generation"]},
                {"checkpoint_day", session["checkpoint_day"]},
                {"document", session["document"]},
                {"sync", Object{{"mode", "daily_checkpoint_memory"}, {"persistent", false}}}};
}

// Answers runs from memory, unless the file may be newer.
Task<Value> DailyCheckpointSaveService::_load_serialized(std::string kind) {
  if (kind == "run" && !must_be_read(root())) co_return _working_response();
  const Value loaded = co_await SaveService::_load_serialized(kind);
  if (kind == "run" && loaded.flag("ok")) _install_checkpoint(loaded["document"]);
  co_return loaded;
}

// Decides whether a run is written or stays in memory.
Task<Value> DailyCheckpointSaveService::_save_serialized(std::string kind, Value state,
                                                         std::string injected_failure) {
  if (kind != "run") {
    co_return co_await SaveService::_save_serialized(kind, state, injected_failure);
  }
  LegacyProgress::observe(state);
  if (must_be_read(root())) {
    const Value loaded = co_await _load_serialized("run");
    if (!loaded.flag("ok") && loaded.text("status") != "missing") co_return loaded;
  }
  const Value session = root().session;
  const bool new_run = session["document"]["run_id"] != state["run_id"];
  const bool new_day = session["checkpoint_day"] != day_of(state) && _is_day_start(state);
  if (session.is_null() || new_run || new_day) {
    co_return co_await write_checkpoint(state, injected_failure);
  }
  if (!injected_failure.empty() && injected_failure != "queue_pause") {
    co_return save_failure("not_a_checkpoint",
                           "disk failure injection requires a daily checkpoint");
  }
  co_return keep_in_memory(state);
}

// Whoever writes a run has it in memory or from a journal, so no load has noticed whether the files
// were damaged meanwhile. They are set right first, or moved aside when nothing in them is sound.
Task<Value> DailyCheckpointSaveService::write_run(Value run, std::string injected_failure) {
  Value saved = co_await SaveService::_save_serialized("run", run, injected_failure);
  const bool is_damaged = saved.text("step") == "needs_recovery";
  if (is_damaged ||
      Is::one_of(saved["step"], {"abandon_run_required", "quarantine_sync_pending"})) {
    const Value mended = is_damaged ? co_await SaveService::_load_serialized("run")
                                    : co_await _quarantine_corrupt_kind("run");
    if (!mended.flag("ok")) co_return mended;
    saved = co_await SaveService::_save_serialized("run", run, injected_failure);
    // What was set right is an older day, and is the backup now. A second writing puts this one
    // there too.
    if (is_damaged && saved.flag("ok")) {
      const Value again = co_await SaveService::_save_serialized("run", saved["document"], "");
      if (again.flag("ok")) saved = again;
    }
  }
  if (saved.flag("ok")) _install_checkpoint(saved["document"]);
  co_return saved;
}

// Writes the run of a morning, which a restart will then return to.
Task<Value> DailyCheckpointSaveService::write_checkpoint(Value run, std::string injected_failure) {
  const Writing writing(root());
  Value saved = co_await write_run(run, injected_failure);
  if (!saved.flag("ok")) co_return saved;
  saved.set("durable", true);
  saved.set("checkpoint_day", day_of(saved["document"]));
  co_return saved;
}

// Takes a sound run over until the next morning.
Value DailyCheckpointSaveService::keep_in_memory(Value run) {
  run.set("save_generation", root().session["checkpoint_generation"]);
  run.set("checksum", "");
  const Value validation = StateValidator::validate("run", run);
  if (!validation.flag("ok")) {
    return save_failure("state_validation", TextFormat::joined(validation["errors"]));
  }
  BattleRecords::compact_archive(run);
  root().session.set("document", run);
  root().session.set("dirty", true);
  return _working_response();
}
