#pragma once

#include <coroutine>
#include <optional>
#include <type_traits>
#include <utility>

#include "core/task_frame.h"
#include "core/task_owner.h"

// How a task hands its result to the one that waits for it.
template <typename T>
class TaskResult : public TaskFrame {
 public:
  using TaskFrame::TaskFrame;
  void return_value(T value) {
    if (is_awaited()) *result_ = std::move(value);
  }
  void answer_to(std::optional<T>* result) { result_ = result; }

 private:
  std::optional<T>* result_ = nullptr;
};

template <>
class TaskResult<void> : public TaskFrame {
 public:
  using TaskFrame::TaskFrame;
  void return_void() const {}
};

// An asynchronous command: a coroutine that waits with co_await and answers with co_return.
//
//   Task<Value> SaveService::load(std::string kind) {
//     // Given back when the task is done, or ends early.
//     const RootLease lease = co_await RootLease::take(_lease_key());
//     co_return co_await _load_serialized(kind);
//   }
//
// It begins when it is awaited or started, and runs at once until its first wait. It belongs to the
// object whose member function it is, if that is a TaskOwner (or to a TaskOwner that a free
// function takes as its first parameter, by reference); without an owner it belongs to whoever
// awaits it.
//
// Take parameters by value: what a reference leads to may be gone after a wait.
template <typename T = void>
class [[nodiscard]] Task {
 public:
  class promise_type : public TaskResult<T> {
   public:
    promise_type() : TaskResult<T>(std::coroutine_handle<promise_type>::from_promise(*this)) {}
    // The first argument is the object whose member function this is.
    template <typename... Others>
    explicit promise_type(const TaskOwner& owner, const Others&...) : promise_type() {
      this->belong_to(&owner);
    }
    Task get_return_object() { return Task(this); }
  };

  // What an awaiting task keeps while it waits.
  class Wait {
   public:
    explicit Wait(promise_type* task) : task_(task) {}
    bool await_ready() const { return false; }
    template <typename Promise>
    void await_suspend(std::coroutine_handle<Promise> waiter) {
      if constexpr (!std::is_void_v<T>) task_->answer_to(&result_);
      task_->run_for(waiter.promise());
    }
    T await_resume() {
      if constexpr (!std::is_void_v<T>) return std::move(*result_);
    }

   private:
    promise_type* task_;
    std::optional<std::conditional_t<std::is_void_v<T>, bool, T>> result_;
  };

  Task(Task&& other) noexcept : task_(other.release()) {}
  Task& operator=(Task&& other) noexcept {
    std::swap(task_, other.task_);
    return *this;
  }
  ~Task() {
    if (task_) task_->destroy();
  }

  Wait operator co_await() && { return Wait(release()); }

  // Hands the task over to whoever runs it.
  promise_type* release() { return std::exchange(task_, nullptr); }

 private:
  explicit Task(promise_type* task) : task_(task) {}

  promise_type* task_;
};

// Runs a task that nobody waits for, at once until its first wait. One without an owner gets this
// one.
template <typename T>
void start(const TaskOwner* owner, Task<T> task) {
  TaskFrame* const frame = task.release();
  if (!frame->has_owner()) frame->belong_to(owner);
  frame->run();
}

// Runs a member function's task that nobody waits for. One without an owner goes on until it is
// done.
template <typename T>
void start(Task<T> task) {
  static const TaskOwner* const nobody = new TaskOwner;
  start(nobody, std::move(task));
}

// Runs a lambda that gives a task, and keeps what it captured until the task is done.
template <typename Lambda, typename = std::invoke_result_t<Lambda&>>
void start(const TaskOwner* owner, Lambda lambda) {
  const auto keep = [](Lambda kept) -> Task<> { co_await kept(); };
  start(owner, keep(std::move(lambda)));
}
