#pragma once

#include <string>

#include "core/file_error.h"
#include "core/value.h"
#include "services/saves/candidate_reader.h"

// The files of one kind of document in a storage root: the main one, a backup of what it held
// before, and copies on their way there. Nothing takes a place before it was written whole, read
// back and compared, so at every moment one of the two holds a whole document.
//
// What changes files answers with a failure, or with nothing when all went well.
class DocumentFiles {
 public:
  DocumentFiles(const std::string& kind, const std::string& root);

  const std::string& main_path() const { return main_; }
  Value read_main(bool want_document = true) { return reader_.read(main_, want_document); }
  Value read_backup(bool want_document = true) { return reader_.read(backup_, want_document); }
  Value read_backup_guard() { return reader_.read_guard(backup_); }

  // Makes a signed document the main one and the main one the backup.
  Value write(const Value& signed_document, const Value& main, const std::string& injected_failure);
  // Makes the backup the main document again.
  Value rebuild_main(const Value& backup);
  // Moves the main file aside, whatever it holds.
  FileError set_main_aside() const { return set_aside(main_); }
  // Makes the backup equal to the main document.
  Value seal_backup(const Value& main);
  // Moves files that are of no use aside, by what reading them gave: {ok, quarantined_paths}.
  static Value quarantine(const Value& main, const Value& backup);

 private:
  // What a failure is called.
  struct Fault {
    const char* step;
    const char* error;
  };

  static FileError set_aside(const std::string& path);
  Value verify(const std::string& path, const Value& original, Fault fault);
  Value stage(const std::string& path, const Value& original, const Value& text, Fault fault);
  Value put(const std::string& target, const std::string& staging, const Value& original,
            Fault unverified, Fault not_replaced);
  static Value replace(const std::string& source, const std::string& target, Fault fault);
  Value back_up(const Value& main, const std::string& injected_failure);

  std::string main_;
  std::string backup_;
  CandidateReader reader_;
};
