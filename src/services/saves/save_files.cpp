/*
 * Sends each file operation to CloudStore or to the host's user files, chosen by the path alone.
 * Reads and writes answer a Value that names the failed step and its error code, the other
 * operations a bare FileError. Replacing a file is put together from the read, write and remove
 * here, so it works the same way on either store.
 */
#include "services/saves/save_files.h"

#include "core/host.h"
#include "platform/cloud_store.h"
#include "services/saves/save_failure.h"

namespace {

// Gives the portal's answer the form that all failures of saves have.
Value with_step(Value answer, const char* step) {
  if (answer.flag("ok")) return answer;
  // An answer without a code counts as kUnavailable, not as the kFailed that save_failure would
  // assume.
  const auto code = answer.integer("error_code", static_cast<int>(FileError::kUnavailable));
  return save_failure(step, answer.text("error"), static_cast<FileError>(code));
}

// Whether a file operation failed before it had begun.
bool is_never_opened(FileError error) {
  return error == FileError::kNotFound || error == FileError::kNotAllowed ||
         error == FileError::kCannotOpen || error == FileError::kCannotCreate;
}

}  // namespace

Value SaveFiles::read(const std::string& path) {
  if (CloudStore::manages(path)) return with_step(CloudStore::read_text(path), "open_read");
  const FileText file = host().user_files->read(path);
  if (file.ok()) return Object{{"ok", true}, {"text", file.text}};
  // The step tells a file that never opened from one that failed later: kNotFound gives
  // "open_read", kCorrupt gives "read".
  if (is_never_opened(file.error)) {
    return save_failure("open_read", "cannot open " + path + " for reading", file.error);
  }
  return save_failure("read", "could not read " + path, file.error);
}

// Writes a whole file; one that fails leaves the old file as it was.
Value SaveFiles::write(const std::string& path, const Value& text) {
  if (CloudStore::manages(path)) {
    return with_step(CloudStore::write_text(path, text.as_text()), "open_write");
  }
  const FileError error = host().user_files->write(path, text);
  if (error == FileError::kNone) return Object{{"ok", true}};
  if (is_never_opened(error)) {
    return save_failure("open_write", "cannot open " + path + " for writing", error);
  }
  return save_failure("write", "could not write " + path, error);
}

FileError SaveFiles::remove(const std::string& path) {
  return CloudStore::manages(path) ? CloudStore::remove(path) : host().user_files->remove(path);
}

FileError SaveFiles::rename(const std::string& from, const std::string& to) {
  // Only the source path picks the store, so both names must belong to the same one.
  return CloudStore::manages(from) ? CloudStore::rename(from, to)
                                   : host().user_files->rename(from, to);
}

bool SaveFiles::exists(const std::string& path) {
  return CloudStore::manages(path) ? CloudStore::exists(path) : host().user_files->exists(path);
}

FileError SaveFiles::make_folder(const std::string& path) {
  // The store is asked about a file in the folder, not the folder itself: for "saves" that is
  // "saves/run_save.json".
  if (!CloudStore::manages(path + "/run_save.json")) return host().user_files->make_folder(path);
  return CloudStore::access().flag("ok") ? FileError::kNone : FileError::kUnavailable;
}

// Copies instead of moving, so that there is a whole file at every moment.
FileError SaveFiles::replace(const std::string& source, const std::string& target) {
  const auto error_of = [](const Value& failure) {
    return static_cast<FileError>(failure.integer("error_code"));
  };
  const Value text = read(source);
  if (!text.flag("ok")) return error_of(text);
  const Value written = write(target, text["text"]);
  if (!written.flag("ok")) return error_of(written);
  // The source is removed only after the target has been read back with the same text; on a
  // mismatch it stays.
  if (read(target)["text"] != text["text"]) return FileError::kCorrupt;
  const FileError removed = remove(source);
  // A source that is already gone counts as success; any other removal error is returned although
  // the target already holds the new text.
  return removed == FileError::kNotFound ? FileError::kNone : removed;
}
