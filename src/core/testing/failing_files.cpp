#include "core/testing/failing_files.h"

#include <cstdlib>

// Sets the fault and counts from the beginning.
void FailingFiles::fail_at(int operation, Fault fault) {
  fail_at_ = operation;
  fault_ = fault;
  operations_ = 0;
}

// Reads, unless this is the one that fails.
FileText FailingFiles::read(const std::string& path) const {
  if (goes_wrong()) return {FileError::kCannotRead, ""};
  return files_.read(path);
}

// Writes, unless this is the one that fails.
FileError FailingFiles::write(const std::string& path, const Value& text) {
  const bool wrong = goes_wrong();
  if (fault_ == Fault::kDiskFull && fail_at_ > 0 && operations_ >= fail_at_)
    return FileError::kDiskFull;
  if (!wrong) return files_.write(path, text);
  if (fault_ == Fault::kCutShort) {
    return files_.write(path, text.as_text().substr(0, text.as_text().size() / 2));
  }
  return FileError::kCannotWrite;
}

// Removes, unless this is the one that fails.
FileError FailingFiles::remove(const std::string& path) {
  return goes_wrong() ? FileError::kFailed : files_.remove(path);
}

// Moves, unless this is the one that fails.
FileError FailingFiles::rename(const std::string& from, const std::string& to) {
  return goes_wrong() ? FileError::kFailed : files_.rename(from, to);
}

// Creates a folder, unless this is the one that fails.
FileError FailingFiles::make_folder(const std::string& path) {
  return goes_wrong() ? FileError::kCannotCreate : files_.make_folder(path);
}

// Counts an operation and tells whether it is the faulty one.
bool FailingFiles::goes_wrong() const {
  ++operations_;
  if (fault_ == Fault::kUnplugged) return fail_at_ > 0 && operations_ >= fail_at_;
  if (operations_ != fail_at_) return false;
  if (fault_ == Fault::kProcessEnd) std::_Exit(kEndStatus);
  return fault_ != Fault::kDiskFull;
}
