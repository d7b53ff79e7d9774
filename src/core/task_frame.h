#pragma once

#include <coroutine>

class TaskOwner;

// What every task keeps beside its result: whom it belongs to and who waits for whom. Tasks that
// wait for each other form a chain, from the one that was started down to the innermost, which runs
// or waits for something else. A chain ends from the inside out, as if each task had returned.
//
// One driver resumes all tasks of a chain in turn. None resumes another, so that waits take no
// stack however many there are.
class TaskFrame {
 public:
  TaskFrame(const TaskFrame&) = delete;
  TaskFrame& operator=(const TaskFrame&) = delete;

  void run();
  void run_for(TaskFrame& waiter);
  void end();
  void destroy();

  bool has_owner() const { return owner_ != nullptr; }
  void belong_to(const TaskOwner* owner);

  // A task begins when somebody awaits or starts it, not when it is called.
  std::suspend_always initial_suspend() const noexcept { return {}; }
  std::suspend_always final_suspend() const noexcept { return {}; }
  void unhandled_exception() const noexcept {}

 protected:
  explicit TaskFrame(std::coroutine_handle<> handle) : handle_(handle) {}
  ~TaskFrame();

  bool is_awaited() const { return waiter_ != nullptr; }

 private:
  friend class TaskOwner;

  TaskFrame* resume();
  TaskFrame* innermost();
  TaskFrame* first_to_end();
  bool end_with_owner();
  void mark_ending();
  void leave_owner();
  void link(TaskFrame*& list);
  void unlink();
  static void end_chain(TaskFrame* frame);

  std::coroutine_handle<> handle_;
  TaskFrame* waiter_ = nullptr;   // waits for this one
  TaskFrame* awaited_ = nullptr;  // this one waits for it
  TaskOwner* owner_ = nullptr;
  TaskFrame** list_ = nullptr;  // the owner's list that it is in, and its neighbours there
  TaskFrame* before_ = nullptr;
  TaskFrame* after_ = nullptr;
  bool begun_ = false;
  bool busy_ = false;      // runs, or is being destroyed: must be left alone
  bool ending_ = false;    // ends when its chain next waits
  bool orphaned_ = false;  // its owner went before it had begun
};
