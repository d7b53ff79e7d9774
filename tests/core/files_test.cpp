/*
 * Checks the kinds of files and the lock on a folder. Disk and memory go through the same steps
 * and must give the same answers and errors. Further tests cover a write that breaks off, faults
 * made on purpose, and a copy that is used while someone else holds the folder.
 */
#include <gtest/gtest.h>
#include <sys/resource.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/borrowed_files.h"
#include "core/disk_files.h"
#include "core/folder_lock.h"
#include "core/memory_files.h"
#include "core/testing/failing_files.h"

namespace {

using Names = std::vector<std::string>;

// A folder of this test's own, which goes with it.
class Folder {
 public:
  // The process id keeps test processes that run at the same time out of each other's folders.
  Folder() : path(testing::TempDir() + "files_test_" + std::to_string(getpid())) {
    std::filesystem::create_directories(path);
  }
  ~Folder() { std::filesystem::remove_all(path); }
  const std::string path;
};

// Both kinds of files answer alike.
TEST(FilesTest, AnswerAlikeOnDiskAndInMemory) {
  const Folder folder;
  DiskFiles disk(folder.path + "/");
  MemoryFiles memory;
  for (Files* const files : {static_cast<Files*>(&disk), static_cast<Files*>(&memory)}) {
    SCOPED_TRACE(files == &disk ? "disk" : "memory");
    // The length is given because the text contains a zero byte, which would end it otherwise. The
    // line ending and the bytes beyond ASCII must also come back unchanged.
    const std::string text("a\0\r\n\xE7\x8E\x8B", 7);

    EXPECT_EQ(files->read("a").error, FileError::kNotFound);
    EXPECT_EQ(files->write("no/folder", text), FileError::kNotFound);
    EXPECT_EQ(files->make_folder("profiles/slot-1"), FileError::kNone);
    EXPECT_EQ(files->make_folder("profiles/slot-1/"), FileError::kNone);
    EXPECT_EQ(files->write("profiles/slot-1/run", "old, and longer than the new text"),
              FileError::kNone);
    // The new text is shorter than the old one, so any rest of the old would show. The path is a
    // roundabout way to the same file.
    EXPECT_EQ(files->write("profiles//slot-1/../slot-1/run", text), FileError::kNone);
    EXPECT_EQ(files->read("/profiles/slot-1/run").text, text);
    EXPECT_EQ(files->read("profiles").error, FileError::kCannotRead);
    EXPECT_EQ(files->read("profiles/slot-1/run/x").error, FileError::kNotFound);
    EXPECT_EQ(files->make_folder("profiles/slot-1/run"), FileError::kAlreadyExists);
    EXPECT_EQ(files->write("profiles", text), FileError::kCannotWrite);

    EXPECT_EQ(files->write("b", ""), FileError::kNone);
    EXPECT_TRUE(files->read("b").ok());
    EXPECT_EQ(files->rename("none", "b"), FileError::kNotFound);
    // Renaming replaces a file that already has the new name.
    EXPECT_EQ(files->rename("profiles/slot-1/run", "b"), FileError::kNone);
    EXPECT_EQ(files->read("b").text, text);
    EXPECT_EQ(files->list(""), (Names{"b", "profiles"}));
    EXPECT_EQ(files->list("profiles/slot-1"), Names());
    EXPECT_EQ(files->list("none"), Names());

    // A folder that still contains something is not removed.
    EXPECT_EQ(files->remove("profiles"), FileError::kAlreadyExists);
    EXPECT_EQ(files->remove("profiles/slot-1"), FileError::kNone);
    EXPECT_EQ(files->remove("profiles/slot-1"), FileError::kNotFound);
    EXPECT_TRUE(files->exists("profiles"));
    EXPECT_FALSE(files->exists("profiles/slot-1"));

    EXPECT_EQ(files->absolute("a/./b/"), files->absolute("a/c/../b"));
    // Paths that lead out of the root are refused, even when they begin inside it. Reading calls
    // such a file not found.
    for (const char* const outside : {"../x", "a/../../x", ".."}) {
      EXPECT_EQ(files->write(outside, text), FileError::kNotAllowed) << outside;
      EXPECT_EQ(files->make_folder(outside), FileError::kNotAllowed) << outside;
      EXPECT_EQ(files->read(outside).error, FileError::kNotFound) << outside;
    }
  }
}

TEST(FilesTest, AFailedWriteLeavesTheOldFileAndNothingElse) {
  const Folder folder;
  DiskFiles files(folder.path);
  ASSERT_EQ(files.write("save", "old"), FileError::kNone);

  // No file may grow beyond 1000 bytes for a moment, so that the write stops halfway.
  struct rlimit before {};
  getrlimit(RLIMIT_FSIZE, &before);
  // The hard limit is kept, since an ordinary process could not raise it again.
  const struct rlimit tight { 1000, before.rlim_max };
  // By default this signal ends the process when a file grows too large. Ignored, it lets the
  // write fail with an error instead.
  const auto handler = std::signal(SIGXFSZ, SIG_IGN);
  setrlimit(RLIMIT_FSIZE, &tight);
  const FileError error = files.write("save", std::string(5000, 'x'));
  // The limit holds for the whole process, so it is lifted before anything else is written.
  setrlimit(RLIMIT_FSIZE, &before);
  std::signal(SIGXFSZ, handler);

  EXPECT_EQ(error, FileError::kCannotWrite);
  EXPECT_EQ(files.read("save").text, "old");
  // A temporary file left behind would appear in this list.
  EXPECT_EQ(files.list(""), Names{"save"});
}

TEST(FilesTest, FailingFilesFailWhereTheyAreTold) {
  using Fault = FailingFiles::Fault;
  MemoryFiles memory;
  FailingFiles files(memory);
  files.fail_at(2, Fault::kRefused);
  EXPECT_EQ(files.write("a", "first"), FileError::kNone);
  EXPECT_EQ(files.write("a", "second"), FileError::kCannotWrite);
  EXPECT_EQ(files.read("a").text, "first");
  // Reading counts as an operation too: two writes and one read.
  EXPECT_EQ(files.operations(), 3);

  // Counting starts again with this call, so 1 means the next operation. The write claims success
  // but keeps only three of six letters.
  files.fail_at(1, Fault::kCutShort);
  EXPECT_EQ(files.write("a", "second"), FileError::kNone);
  EXPECT_EQ(files.read("a").text, "sec");

  files.fail_at(1, Fault::kDiskFull);
  EXPECT_TRUE(files.read("a").ok());
  EXPECT_EQ(files.write("a", "x"), FileError::kDiskFull);
  EXPECT_EQ(files.remove("a"), FileError::kNone);
  // The disk stays full after the first failure, while reading and removing still work.
  EXPECT_EQ(files.write("a", "x"), FileError::kDiskFull);

  files.fail_at(1, Fault::kProcessEnd);
  // The write runs in a child process, so that only the child ends.
  EXPECT_EXIT(files.write("a", "x"), testing::ExitedWithCode(FailingFiles::kEndStatus), "");
}

// As two windows of the game do.
TEST(FilesTest, OneHoldsAFolderAndAnotherWorksOnACopyUntilItIsFree) {
  const Folder folder;
  DiskFiles disk(folder.path);
  disk.make_folder("profiles/slot-1");
  disk.write("profiles/slot-1/run", "day 5");
  // Optional, so that the lock can be given up in the middle of the test.
  std::optional<FolderLock> first(folder.path);
  EXPECT_TRUE(first->is_held());
  EXPECT_FALSE(FolderLock(folder.path).is_held());

  BorrowedFiles copy(disk);
  EXPECT_EQ(&copy.claim(), &copy);
  EXPECT_EQ(copy.read("profiles/slot-1/run").text, "day 5");
  EXPECT_EQ(copy.write("profiles/slot-1/run", "day 3"), FileError::kNone);
  EXPECT_EQ(disk.read("profiles/slot-1/run").text, "day 5");

  first.reset();
  // Once the folder is free, claim takes the lock and hands out the real files. The next line
  // shows that the lock is taken again.
  EXPECT_EQ(&copy.claim(), &disk);
  EXPECT_FALSE(FolderLock(folder.path).is_held());
}

}  // namespace
