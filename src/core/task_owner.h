#pragma once

#include <new>

class TaskFrame;

// Whoever has tasks: a service, a dialog, a control. The tasks among its member functions belong to
// it by themselves, others by start(owner, task). When it is deleted, its unfinished tasks end
// first, with all who wait for them, and what they hold is released while the object is still
// whole.
//
// An object may even be deleted by its own running task: it then lives on until that task next
// waits. All this takes a real delete, as std::unique_ptr does it. An object on the stack or inside
// another one that may go before its tasks calls end_tasks() first thing in its destructor.
class TaskOwner {
 public:
  TaskOwner() = default;
  TaskOwner(const TaskOwner&) = delete;
  TaskOwner& operator=(const TaskOwner&) = delete;
  virtual ~TaskOwner();

  bool end_tasks();
  bool has_tasks() const { return tasks_ || ending_; }

  static void operator delete(TaskOwner* owner, std::destroying_delete_t);

 private:
  friend class TaskFrame;

  // Tasks go within this scope. Deleted objects that stayed for their sake go after the outermost,
  // when nothing is left that could still touch them.
  class Ending {
   public:
    Ending();
    ~Ending();
  };

  void go_if_idle();

  TaskFrame* tasks_ = nullptr;
  TaskFrame* ending_ = nullptr;  // chains that run just now; they end when they next wait
  bool closed_ = false;          // begins no new tasks
  bool deleted_ = false;         // goes with the last of its tasks
  int in_use_ = 0;               // calls of end_tasks() that are under way
};
