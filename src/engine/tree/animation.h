#pragma once

#include <functional>
#include <memory>
#include <type_traits>
#include <utility>

#include "engine/tree/easing.h"
#include "engine/tree/weak.h"

// Something of a node that can be animated: how to read and how to change it.
template <class T, class Of>
struct Property {
  T (*get)(const Of& node);
  void (*set)(Of& node, const T& value);
};

// A change over time, which belongs to a node and ends with it. Steps follow one another; those
// added by `with` go along with the one before.
//
//   overlay.animate()
//       .to(kOpacity, 0, 0.14, ease::cubic_in)
//       .with(kShift, Vec2{42, 0}, 0.16, ease::cubic_in)
//       .then([&overlay] { overlay.free(); });
//
//   cloud.animate()
//       .to(kShift, Vec2{26, 0}, 7, ease::sine_in_out)
//       .to(kShift, Vec2{}, 7, ease::sine_in_out)
//       .forever();
//
// The object is a handle: it may be dropped, or kept to stop the animation.
class Animation {
 public:
  class Course;
  using Step = std::function<void(float share, bool first)>;

  Animation() = default;

  // Brings a property of the node from wherever it is to a value.
  template <class T, class Of>
  Animation& to(const Property<T, Of>& property, std::type_identity_t<T> value, double seconds,
                Easing easing = ease::linear) {
    return add(false, seconds, easing, change(property, std::move(value)));
  }
  template <class T, class Of>
  Animation& with(const Property<T, Of>& property, std::type_identity_t<T> value, double seconds,
                  Easing easing = ease::linear) {
    return add(true, seconds, easing, change(property, std::move(value)));
  }
  // Calls a function in each frame, with numbers on the way from one to the other.
  Animation& pass(float from, float to, double seconds, Easing easing,
                  std::function<void(float)> call);
  // The steps that follow are for another node. If it goes, they do nothing.
  Animation& on(Node& node);
  Animation& rest(double seconds);
  Animation& then(std::function<void()> call);
  // Begins anew after the last step, again and again.
  Animation& forever();

  void stop();
  bool running() const;

 private:
  friend class Node;
  explicit Animation(const std::shared_ptr<Course>& course) : course_(course) {}

  Animation& add(bool together, double seconds, Easing easing, Step step);
  Node* target() const;

  template <class T, class Of>
  Step change(const Property<T, Of>& property, T end) const {
    return [node = Weak<Of>(static_cast<Of*>(target())), property, start = T(),
            end = std::move(end)](float share, bool first) mutable {
      if (!node) return;
      if (first) start = property.get(*node);
      property.set(*node, share < 1 ? between(start, end, share) : end);
    };
  }
  template <class T>
  static T between(const T& start, const T& end, float share) {
    if constexpr (std::is_class_v<T> && requires { start.mixed(end, share); }) {
      return start.mixed(end, share);
    } else {
      return start + (end - start) * share;
    }
  }

  std::weak_ptr<Course> course_;
};
