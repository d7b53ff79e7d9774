#include "engine/tree/animation.h"

#include "engine/tree/animation_course.h"
#include "engine/tree/node.h"

// Calls a function with each number on the way.
Animation& Animation::pass(float from, float to, double seconds, Easing easing,
                           std::function<void(float)> call) {
  return add(false, seconds, easing, [=, call = std::move(call)](float share, bool) {
    call(share < 1 ? from + (to - from) * share : to);
  });
}

// Turns to another node.
Animation& Animation::on(Node& node) {
  if (const auto course = course_.lock()) course->set_target(&node);
  return *this;
}

// Lets some time pass before the next step.
Animation& Animation::rest(double seconds) {
  return add(false, seconds, ease::linear, [](float, bool) {});
}

// Calls a function once when all steps so far are done.
Animation& Animation::then(std::function<void()> call) {
  return add(false, 0, ease::linear, [call = std::move(call)](float, bool) { call(); });
}

// Repeats all steps without end.
Animation& Animation::forever() {
  if (const auto course = course_.lock()) course->set_forever();
  return *this;
}

// Ends it where it is.
void Animation::stop() {
  if (const auto course = course_.lock()) course->stop();
}

// Tells whether steps are left.
bool Animation::running() const {
  const auto course = course_.lock();
  return course && !course->over();
}

// Appends a step.
Animation& Animation::add(bool together, double seconds, Easing easing, Step step) {
  if (const auto course = course_.lock()) course->add(together, seconds, easing, std::move(step));
  return *this;
}

// The node that the next steps change.
Node* Animation::target() const {
  const auto course = course_.lock();
  return course ? course->target() : nullptr;
}
