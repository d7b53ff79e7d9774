#pragma once

#include <string>
#include <utility>

#include "engine/control/chained_text.h"
#include "engine/input/input_event.h"

// Something to press, by pointer or by key. It may hold more than its caption: what is added lies
// over the ground, lets the pointer through by itself, and makes the button larger if need be.
//
//   footer.add<Button>("关闭").grow_width().on_press([this] { close(); });
//   row.add<Button>("帮助").set_toggles(true).set_on(true).on_toggle([](bool on) { … });
class Button : public ChainedText<Button> {
 public:
  explicit Button(std::string text = "", int font_size = 0);

  Signal<> pressed;
  Signal<bool> toggled;
  Signal<bool> held_changed;  // the pointer came down on it, or it is over
  Signal<> state_changed;     // it looks different now
  template <class Function>
  Button& on_press(Function call) {
    pressed.connect(std::move(call));
    return *this;
  }
  template <class Function>
  Button& on_toggle(Function call) {
    toggled.connect(std::move(call));
    return *this;
  }

  bool disabled() const { return disabled_; }
  bool wants_focus() const override { return focusable() && !disabled_; }
  Button& set_disabled(bool disabled);
  // Whether each press switches it on or off. set_on() tells nobody.
  Button& set_toggles(bool toggles);
  bool on() const { return on_; }
  Button& set_on(bool on);
  // Whether it looks pressed just now.
  bool looks_pressed() const { return state() == Part::kPressed; }
  // Does what a press by the player does.
  void press();

  bool on_pointer(const InputEvent& event) override;
  bool on_key(const InputEvent& event) override;

 protected:
  Part state() const override;
  void draw(Canvas& canvas) override;
  const Look Theme::*look_in_theme() const override { return &Theme::button; }

 private:
  void update_state();

  bool disabled_ = false;
  bool toggles_ = false;
  bool on_ = false;
  bool held_ = false;
  bool over_ = false;  // the held pointer is over it
  Part drawn_state_ = Part::kNormal;
};
