#include "core/task_owner.h"

#include <utility>
#include <vector>

#include "core/log.h"
#include "core/task_frame.h"

namespace {

// How many scopes there are, one within another, in which tasks go.
int ending_depth = 0;

// Deleted objects whose last task is gone.
std::vector<TaskOwner*>& idle_owners() {
  static auto* const owners = new std::vector<TaskOwner*>;
  return *owners;
}

// Destroys an object and frees its memory, wherever in it the owner's part lies.
void destroy(TaskOwner* owner) {
  void* const memory = dynamic_cast<void*>(owner);
  owner->~TaskOwner();
  ::operator delete(memory);
}

}  // namespace

// Ends what is left. By now the object's own members are gone, and a task may have needed them.
TaskOwner::~TaskOwner() {
  closed_ = true;
  if (end_tasks())
    Log::error("an object went before its tasks; its destructor must end them first");
  while (ending_) ending_->leave_owner();
}

// Ends all unfinished tasks, with those who wait for them. Tells whether there were any.
bool TaskOwner::end_tasks() {
  const Ending scope;
  bool any = false;
  ++in_use_;
  while (tasks_) any |= tasks_->end_with_owner();
  --in_use_;
  go_if_idle();  // what a task released may have deleted this very object
  return any;
}

// Comes in place of the plain destruction, so that the tasks end while the object is whole.
void TaskOwner::operator delete(TaskOwner* owner, std::destroying_delete_t) {
  owner->closed_ = true;
  owner->end_tasks();
  if (owner->has_tasks() || owner->in_use_ > 0) {
    owner->deleted_ = true;
  } else {
    destroy(owner);
  }
}

// Lets a deleted object go if nothing needs it any more.
void TaskOwner::go_if_idle() {
  if (deleted_ && !has_tasks() && in_use_ == 0) idle_owners().push_back(this);
}

TaskOwner::Ending::Ending() {
  ++ending_depth;
}

TaskOwner::Ending::~Ending() {
  if (ending_depth == 1) {
    while (!idle_owners().empty()) {
      TaskOwner* const owner = idle_owners().back();
      idle_owners().pop_back();
      owner->deleted_ = false;  // not once more
      destroy(owner);
    }
  }
  --ending_depth;
}
