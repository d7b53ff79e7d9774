#pragma once

#include <list>

#include "core/booking.h"
#include "engine/tree/animation.h"

// The steps of an animation and how far it is.
class Animation::Course : public std::enable_shared_from_this<Course> {
 public:
  explicit Course(Node* owner);

  void add(bool together, double seconds, Easing easing, Step step);
  void set_forever() { forever_ = true; }
  void set_target(Node* target) { target_ = target; }
  Node* target() const { return target_.get(); }
  void stop();
  bool over() const { return !each_frame_.pending(); }

 private:
  struct Part {
    double begin;
    double seconds;
    Easing easing;
    Step step;
    bool begun = false;
    bool done = false;
  };

  void advance(double seconds);

  Node* owner_;
  Weak<Node> target_;
  std::list<Part> parts_;  // adding to it doesn't disturb the part that runs
  double time_ = 0;
  double end_ = 0;         // of all parts
  double last_begin_ = 0;  // of the latest part
  bool forever_ = false;
  Booking each_frame_;
};
