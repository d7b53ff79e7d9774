/*
 * Turns an error into words by using its number as the index into a table, whose order must
 * therefore follow the enum.
 */
#include "core/file_error.h"

#include <cstddef>
#include <iterator>

// Names an error for the log and for players' reports.
const char* file_error_name(FileError error) {
  static const char* const kNames[] = {"none",           "failed",      "not found",
                                       "already exists", "not allowed", "cannot open",
                                       "cannot create",  "cannot read", "cannot write",
                                       "disk full",      "corrupt",     "unavailable"};
  const auto number = static_cast<size_t>(error);
  // A negative number becomes huge in the cast, so this one bound catches it too.
  return number < std::size(kNames) ? kNames[number] : "unknown";
}
