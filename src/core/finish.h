#pragma once

#include <type_traits>
#include <utility>

#include "core/answer.h"
#include "core/log.h"
#include "core/loop.h"
#include "core/task.h"

// Passes a task's result on to an answer.
template <typename T>
Task<> pass_on(Task<T> task, Answer<T>* answer) {
  if constexpr (std::is_void_v<T>) {
    co_await std::move(task);
    answer->give();
  } else {
    answer->give(co_await std::move(task));
  }
}

// Runs frames until a task is done and gives its result, for programs and tests without a window:
//   const Value loaded = finish(save_service.load("run"));
// A task that ends early or takes too long gives an empty result, which the log tells.
template <typename T>
T finish(Task<T> task, double limit_seconds = 60) {
  Answer<T> answer;
  TaskOwner waiting;
  start(&waiting, pass_on(std::move(task), &answer));
  loop().run_until([&] { return !waiting.has_tasks(); }, limit_seconds);
  waiting.end_tasks();
  if (!answer.given()) Log::error("a task gave no answer");
  if constexpr (!std::is_void_v<T>) return answer.given().value_or(T());
}
