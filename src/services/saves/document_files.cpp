#include "services/saves/document_files.h"

#include <utility>
#include <vector>

#include "core/host.h"
#include "services/saves/save_failure.h"
#include "services/saves/save_files.h"

namespace {

// Names what is moved aside together.
std::string quarantine_id() {
  return std::to_string(host().clock->unix_seconds()) + "-" +
         std::to_string(host().clock->microseconds());
}

// Finds a free name for a damaged file.
std::string quarantine_path(const std::string& path, const std::string& id) {
  const std::string name = path + ".corrupt." + id;
  std::string free = name;
  for (int i = 1; SaveFiles::exists(free); ++i) free = name + "-" + std::to_string(i);
  return free;
}

// Takes moves back, the last one first, and gives the first error.
FileError undo(const std::vector<std::pair<std::string, std::string>>& moves) {
  FileError first = FileError::kNone;
  for (auto move = moves.rbegin(); move != moves.rend(); ++move) {
    const FileError error = SaveFiles::rename(move->second, move->first);
    if (first == FileError::kNone) first = error;
  }
  return first;
}

}  // namespace

// Names the files after what they hold.
DocumentFiles::DocumentFiles(const std::string& kind, const std::string& root)
    : main_(root + "/" + kind + "_save.json"), backup_(main_ + ".bak"), reader_(kind) {}

// Writes the new document beside its place, then the backup, and changes the main file last.
Value DocumentFiles::write(const Value& signed_document, const Value& main,
                           const std::string& injected_failure) {
  const Value next = reader_.signed_candidate(signed_document);
  if (injected_failure == "temp_write") {
    return save_failure("injected_temp_write", "injected failure before temporary write");
  }
  const std::string temporary = main_ + ".tmp";
  const bool spoiled = injected_failure == "temp_verify";
  Value failure = stage(temporary, next, spoiled ? "{broken" : next["canonical_text"],
                        {"temp_verify", "temporary save failed read-back validation"});
  if (!failure.is_null()) return failure;
  if (main.text("status") == "valid") failure = back_up(main, injected_failure);
  if (failure.is_null() && injected_failure == "main_replace") {
    failure = save_failure("injected_main_replace", "injected failure before main replacement");
  }
  if (!failure.is_null()) {
    SaveFiles::remove(temporary);
    return failure;
  }
  failure = replace(temporary, main_, {"main_replace", "could not replace main save"});
  if (!failure.is_null()) return failure;
  return verify(main_, next, {"main_verify", "new main save failed final validation"});
}

// Keeps what the main file holds before another document takes its place.
Value DocumentFiles::back_up(const Value& main, const std::string& injected_failure) {
  if (injected_failure == "backup_write") {
    return save_failure("injected_backup_write", "injected failure before backup");
  }
  return put(backup_, ".tmp", main, {"backup_verify", "backup staging validation failed"},
             {"backup_replace", "could not replace backup"});
}

Value DocumentFiles::rebuild_main(const Value& backup) {
  const Value failure =
      put(main_, ".recovering", backup, {"recovery_verify", "backup recovery staging failed"},
          {"recovery_replace", "could not rebuild main save"});
  if (!failure.is_null()) return failure;
  return verify(main_, backup, {"recovery_final_verify", "rebuilt main is invalid"});
}

Value DocumentFiles::seal_backup(const Value& main) {
  return put(backup_, ".tmp", main,
             {"checkpoint_backup_verify", "checkpoint backup verification failed"},
             {"checkpoint_backup_replace", "checkpoint backup replacement failed"});
}

// Writes a document's text beside its place, verifies it there, and lets it take the place. A
// damaged file is written over, but not one that may be more than this version can tell.
Value DocumentFiles::put(const std::string& target, const std::string& staging,
                         const Value& original, Fault unverified, Fault not_replaced) {
  const std::string beside = target + staging;
  const Value failure = stage(beside, original, original["canonical_text"], unverified);
  if (!failure.is_null()) return failure;
  if (reader_.read_guard(target).flag("claims_newer")) {
    const FileError moved = set_aside(target);
    if (moved != FileError::kNone) {
      return save_failure(not_replaced.step, not_replaced.error, moved);
    }
  }
  return replace(beside, target, not_replaced);
}

FileError DocumentFiles::set_aside(const std::string& path) {
  return SaveFiles::rename(path, quarantine_path(path, quarantine_id()));
}

// Writes a text that should be that of a document, and removes it again if it is not.
Value DocumentFiles::stage(const std::string& path, const Value& original, const Value& text,
                           Fault fault) {
  const Value written = SaveFiles::write(path, text);
  if (!written.flag("ok")) return written;
  const Value failure = verify(path, original, fault);
  if (!failure.is_null()) SaveFiles::remove(path);
  return failure;
}

Value DocumentFiles::replace(const std::string& source, const std::string& target, Fault fault) {
  const FileError code = SaveFiles::replace(source, target);
  return code == FileError::kNone ? Value() : save_failure(fault.step, fault.error, code);
}

Value DocumentFiles::verify(const std::string& path, const Value& original, Fault fault) {
  const Value copy = reader_.read_copy(path, original);
  const bool holds = copy.text("status") == "valid" && copy["generation"] == original["generation"];
  return holds ? Value() : save_failure(fault.step, fault.error);
}

// Moves the useless ones of both files, or none.
Value DocumentFiles::quarantine(const Value& main, const Value& backup) {
  const std::string id = quarantine_id();
  std::vector<std::pair<std::string, std::string>> moves;
  for (const Value& candidate : {main, backup}) {
    if (candidate.text("status") != "invalid") continue;
    const std::string& path = candidate.text("path");
    const std::string target = quarantine_path(path, id);
    const FileError error = SaveFiles::rename(path, target);
    if (error != FileError::kNone) {
      Value failure =
          save_failure("quarantine_rename", "could not isolate corrupt save file", error);
      const FileError undone = undo(moves);
      failure.set("rollback_ok", undone == FileError::kNone);
      if (undone != FileError::kNone) failure.set("rollback_error_code", static_cast<int>(undone));
      return failure;
    }
    moves.emplace_back(path, target);
  }
  Value paths = Value::array();
  for (const auto& [from, to] : moves) paths.push(to);
  return Object{{"ok", true}, {"quarantined_paths", paths}};
}
