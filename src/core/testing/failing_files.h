#pragma once

#include <string>
#include <vector>

#include "core/files.h"

// Other files, of which one operation goes wrong. Reads, writes, removals, moves and new folders
// count.
class FailingFiles : public Files {
 public:
  enum class Fault {
    kRefused,     // nothing is done, and it is told
    kCutShort,    // a write leaves half the text and claims to have succeeded; others are refused
    kDiskFull,    // this write and all later ones are refused; the rest works
    kUnplugged,   // this and all later operations are refused: nothing reaches the disk any more
    kProcessEnd,  // the program ends at once, as in a power cut
  };

  static constexpr int kEndStatus = 86;  // the program's exit status after kProcessEnd

  explicit FailingFiles(Files& files) : files_(files) {}

  // Has the n-th operation from now on fail, beginning with 1.
  void fail_at(int operation, Fault fault);
  // Operations since the last fail_at(): says how many places there are to fail at.
  int operations() const { return operations_; }

  FileText read(const std::string& path) const override;
  bool exists(const std::string& path) const override { return files_.exists(path); }
  std::vector<std::string> list(const std::string& path) const override {
    return files_.list(path);
  }
  std::string absolute(const std::string& path) const override { return files_.absolute(path); }
  FileError write(const std::string& path, const Value& text) override;
  FileError remove(const std::string& path) override;
  FileError rename(const std::string& from, const std::string& to) override;
  FileError make_folder(const std::string& path) override;

 private:
  bool goes_wrong() const;

  Files& files_;
  Fault fault_ = Fault::kRefused;
  int fail_at_ = 0;
  mutable int operations_ = 0;
};
