#pragma once

#include <algorithm>
#include <coroutine>
#include <optional>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/loop.h"
#include "core/task_frame.h"

// An answer that somebody gives later: a dialog's choice, a page's message, the turn in a queue.
//
//   Answer<bool> confirmed_;                   // a member of the dialog
//   if (co_await dialog->confirmed_) ...       // whoever asks
//   confirmed_.give(true);                     // the button
//
// Those who wait go on at the end of the frame in which it is given, never inside give(). The first
// answer counts. If it goes before it was given, the tasks that wait for it end.
template <typename T = void>
class Answer {
 public:
  using Given = std::conditional_t<std::is_void_v<T>, bool, T>;

  // A task's wait for the answer.
  class Wait {
   public:
    explicit Wait(Answer& answer) : answer_(&answer) {}
    Wait(const Wait&) = delete;
    ~Wait() {
      if (answer_) std::erase(answer_->waits_, this);
    }

    bool await_ready() {
      if (answer_->given_) take(*answer_->given_);
      return given_.has_value();
    }
    template <typename Promise>
    void await_suspend(std::coroutine_handle<Promise> waiter) {
      waiter_ = &waiter.promise();
      answer_->waits_.push_back(this);
    }
    T await_resume() {
      if constexpr (!std::is_void_v<T>) return std::move(*given_);
    }

   private:
    friend class Answer;

    // Keeps the answer, since the one who gave it may be gone before the task goes on.
    void take(const Given& given) {
      given_ = given;
      answer_ = nullptr;
      if (waiter_) wake_ = loop().at_frame_end([this] { waiter_->run(); });
    }

    Answer* answer_;
    TaskFrame* waiter_ = nullptr;
    std::optional<Given> given_;
    Booking wake_;
  };

  Answer() = default;
  Answer(const Answer&) = delete;
  Answer& operator=(const Answer&) = delete;
  ~Answer() {
    while (!waits_.empty()) {
      Wait* const wait = waits_.front();
      waits_.erase(waits_.begin());
      wait->answer_ = nullptr;
      wait->waiter_->end();
    }
  }

  // Gives the answer to all who wait now or later.
  void give(Given given = {}) {
    if (given_) return;
    given_ = std::move(given);
    for (Wait* const wait : std::exchange(waits_, {})) wait->take(*given_);
  }

  // The answer, once it was given.
  const std::optional<Given>& given() const { return given_; }

  Wait operator co_await() { return Wait(*this); }

 private:
  std::optional<Given> given_;
  std::vector<Wait*> waits_;  // in the order of asking
};
