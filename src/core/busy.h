#pragma once

// Has a flag say for as long as this is in scope that something is under way. In a task that holds
// across its waits, and ends when the task ends early:
//
//   if (is_saving_) co_return failure("busy", "the game is being saved");
//   const Busy busy(&is_saving_);
class Busy {
 public:
  explicit Busy(bool* flag) : flag_(flag) { *flag_ = true; }
  Busy(const Busy&) = delete;
  ~Busy() { *flag_ = false; }

 private:
  bool* flag_;
};
