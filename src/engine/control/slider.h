#pragma once

#include <utility>

#include "engine/control/chained.h"
#include "engine/input/input_event.h"

// Chooses a number by a knob on a track.
//
//   row.add<Slider>(0, 100).set_value(volume).grow_width().on_change([=](double now) { … });
class Slider : public Chained<Slider> {
 public:
  Slider(double least, double most, double step = 1);

  Signal<double> changed;  // by the player
  template <class Function>
  Slider& on_change(Function call) {
    changed.connect(std::move(call));
    return *this;
  }

  double value() const { return value_; }
  // Tells nobody.
  Slider& set_value(double value);

  bool on_pointer(const InputEvent& event) override;
  bool on_key(const InputEvent& event) override;

 protected:
  float content_width() const override { return knob_size().x * 2; }
  float content_height(float width) const override;
  void draw(Canvas& canvas) override;
  const Look Theme::*look_in_theme() const override { return &Theme::slider; }

 private:
  Vec2 knob_size() const;
  float share() const;
  void choose(double value);
  void move_to(float x);

  double least_;
  double most_;
  double step_;
  double value_;
  bool held_ = false;
  bool waits_ = false;  // whether the finger chooses a number or moves the list around it
  float pressed_at_ = 0;
};
