#pragma once

#include <coroutine>
#include <optional>

#include "core/booking.h"
#include "core/task_frame.h"

// A task's wait for the loop: co_await next_frame(), co_await seconds(0.3).
class LoopWait {
 public:
  explicit LoopWait(std::optional<double> seconds) : seconds_(seconds) {}

  bool await_ready() const { return false; }
  template <typename Promise>
  void await_suspend(std::coroutine_handle<Promise> waiter) {
    book(waiter.promise());
  }
  void await_resume() const {}

 private:
  void book(TaskFrame& waiter);

  std::optional<double> seconds_;
  Booking booking_;  // called off if the task ends while it waits
};

// Goes on when the next frame begins.
inline LoopWait next_frame() {
  return LoopWait(std::nullopt);
}

// Goes on when so many seconds have passed, in the next frame at the earliest.
inline LoopWait seconds(double count) {
  return LoopWait(count);
}
