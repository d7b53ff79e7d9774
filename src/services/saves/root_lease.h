#pragma once

#include <cstdint>
#include <string>

#include "core/task.h"

// The right to work on the files of one storage root. Several save services may share a root, and
// loads, saves and repairs take many steps, so only one at a time has it, in the order of asking.
//
//   const RootLease lease = co_await RootLease::take(key);
//
// It is given back when it goes out of scope, also when the task ends in the middle of its work; a
// task that ends while it still waits leaves the queue. Whoever has it never asks for it again: the
// game would wait for ever.
class RootLease {
 public:
  static Task<RootLease> take(std::string key);
  // Whether anybody has the lease or waits for it.
  static bool is_busy(const std::string& key);

  RootLease(RootLease&& other) noexcept;
  RootLease& operator=(RootLease&& other) noexcept;
  ~RootLease();

 private:
  explicit RootLease(std::string key);
  bool is_served() const;

  std::string key_;  // "" once it was handed on
  int64_t ticket_;
};
