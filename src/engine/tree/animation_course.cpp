#include "engine/tree/animation_course.h"

#include <algorithm>
#include <cmath>

#include "core/loop.h"
#include "engine/tree/node.h"

Animation::Course::Course(Node* owner) : owner_(owner), target_(owner) {
  each_frame_ = loop().each_frame([this](double seconds) { advance(seconds); }, 1);
}

// Appends a part, or puts it beside the latest one.
void Animation::Course::add(bool together, double seconds, Easing easing, Step step) {
  if (!together) last_begin_ = end_;
  parts_.push_back({last_begin_, seconds, easing, std::move(step)});
  end_ = std::max(end_, last_begin_ + seconds);
}

// Leaves everything as it is now.
void Animation::Course::stop() {
  each_frame_.call_off();
}

// Moves on by a frame. A long one ends several parts, in their order.
void Animation::Course::advance(double seconds) {
  if (owner_->resting()) return;
  const std::shared_ptr<Course> kept = shared_from_this();  // a step may replace this animation
  time_ += seconds;
  for (bool again = true; again;) {
    for (Part& part : parts_) {
      if (part.done || time_ < part.begin) continue;
      const double passed = time_ - part.begin;
      part.done = passed >= part.seconds;
      const float share = part.done ? 1 : static_cast<float>(passed / part.seconds);
      part.step(part.easing(share), !std::exchange(part.begun, true));
      if (over()) return;
    }
    again = forever_ && time_ >= end_ && end_ > 0;
    if (!again) break;
    time_ = std::fmod(time_, end_);
    for (Part& part : parts_) part.begun = part.done = false;
  }
  if (time_ >= end_) stop();
}
