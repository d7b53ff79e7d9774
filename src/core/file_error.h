#pragma once

// What can go wrong with a file. The numbers appear in failure records, so they stay as they are.
enum class FileError {
  kNone = 0,
  kFailed = 1,  // for no reason of its own below
  kNotFound = 2,
  kAlreadyExists = 3,
  kNotAllowed = 4,
  kCannotOpen = 5,
  kCannotCreate = 6,
  kCannotRead = 7,
  kCannotWrite = 8,
  kDiskFull = 9,
  kCorrupt = 10,      // the file does not hold what was written
  kUnavailable = 11,  // the storage itself cannot be reached
};
