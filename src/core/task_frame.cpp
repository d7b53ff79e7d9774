#include "core/task_frame.h"

#include <utility>

#include "core/task_owner.h"

namespace {

// How many tasks are marked to end; mostly none, which saves looking for them.
int ending_count = 0;

}  // namespace

TaskFrame::~TaskFrame() {
  if (ending_) --ending_count;
  leave_owner();
}

// Makes an owner responsible for this task.
void TaskFrame::belong_to(const TaskOwner* owner) {
  if (owner->closed_) {
    orphaned_ = true;
    return;
  }
  owner_ = const_cast<TaskOwner*>(owner);  // a task may be a const member function
  link(owner_->tasks_);
}

// Runs this task, and then whichever of its chain can go on, until the chain waits or is done.
void TaskFrame::run() {
  if (orphaned_) {
    destroy();
    return;
  }
  begun_ = true;
  for (TaskFrame* next = this; next;) next = next->resume();
}

// Puts this task next in the chain of another one, which waits for it.
void TaskFrame::run_for(TaskFrame& waiter) {
  if (orphaned_) {
    destroy();
    waiter.mark_ending();
    return;
  }
  begun_ = true;
  waiter_ = &waiter;
  waiter.awaited_ = this;
}

// Resumes this task until it waits or is done. Gives the task of its chain that runs next, if any.
TaskFrame* TaskFrame::resume() {
  busy_ = true;
  handle_.resume();
  const bool done = handle_.done();
  TaskFrame* const next = done ? waiter_ : awaited_;
  if (next) next->busy_ = true;
  if (done) {
    if (next) next->awaited_ = nullptr;
    destroy();
  } else {
    busy_ = false;
  }
  if (ending_count == 0 || (done && !next)) return next;

  TaskFrame* const innermost = next ? next : this;
  while (TaskFrame* const first = innermost->first_to_end()) {
    const bool goes_on = next && first != innermost;
    end_chain(first);
    if (!goes_on) return nullptr;
  }
  return next;
}

// Ends this task and those that wait for it, because what it waits for can never come.
void TaskFrame::end() {
  mark_ending();
  TaskFrame* const last = innermost();
  if (!last->busy_) end_chain(last->first_to_end());
}

// Ends this task with all others of its owner in the same chain: at once, or when the chain next
// waits. Tells whether it had begun.
bool TaskFrame::end_with_owner() {
  if (!begun_) {
    leave_owner();
    orphaned_ = true;
    return false;
  }
  const TaskOwner* const owner = owner_;
  for (TaskFrame* task = innermost(); task; task = task->waiter_) {
    if (task->owner_ == owner) task->mark_ending();
  }
  end();
  return true;
}

// Destroys a chain from a task up. What that one waited for has an owner of its own and goes on.
void TaskFrame::end_chain(TaskFrame* task) {
  if (task->awaited_) task->awaited_->waiter_ = nullptr;
  task->awaited_ = nullptr;
  task->busy_ = true;
  const TaskOwner::Ending whole_chain;
  while (task) {
    TaskFrame* const waiter = task->waiter_;
    if (waiter) {
      waiter->awaited_ = nullptr;
      waiter->busy_ = true;
    }
    task->destroy();
    task = waiter;
  }
}

// Releases everything that the task holds.
void TaskFrame::destroy() {
  const TaskOwner::Ending one_task;
  handle_.destroy();
}

// Finds the task at the inner end of the chain.
TaskFrame* TaskFrame::innermost() {
  TaskFrame* task = this;
  while (task->awaited_) task = task->awaited_;
  return task;
}

// Finds, from the innermost task outwards, where the part of the chain begins that has to end.
// Tasks without an owner belong to whoever waits for them and end with it.
TaskFrame* TaskFrame::first_to_end() {
  TaskFrame* first = nullptr;
  for (TaskFrame* task = this; task; task = task->waiter_) {
    if (!first) first = task;
    if (task->ending_) return first;
    if (task->owner_) first = nullptr;
  }
  return nullptr;
}

// Notes that the task ends when its chain next waits.
void TaskFrame::mark_ending() {
  if (ending_) return;
  ending_ = true;
  ++ending_count;
  if (!owner_) return;
  unlink();
  link(owner_->ending_);
}

// Parts with the owner.
void TaskFrame::leave_owner() {
  if (!owner_) return;
  unlink();
  std::exchange(owner_, nullptr)->go_if_idle();
}

// Enters one of the owner's lists.
void TaskFrame::link(TaskFrame*& list) {
  list_ = &list;
  before_ = nullptr;
  after_ = list;
  if (after_) after_->before_ = this;
  list = this;
}

// Leaves the list that it is in.
void TaskFrame::unlink() {
  (before_ ? before_->after_ : *list_) = after_;
  if (after_) after_->before_ = before_;
}
