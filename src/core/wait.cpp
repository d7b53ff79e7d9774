#include "core/wait.h"

#include "core/loop.h"

// Has the loop wake the task.
void LoopWait::book(TaskFrame& waiter) {
  const auto wake = [&waiter] { waiter.run(); };
  booking_ = seconds_ ? loop().after(*seconds_, wake) : loop().at_next_frame(wake);
}
