/*
 * Plays the part of a user: walks the tree for shown controls, reads their text, and turns actions
 * into input events for the stage. Named actions first look the control up, then check that a hit
 * at the middle of its seen part comes to it, and send their events to that same spot. The last
 * places of mouse and finger are kept between calls, so that moves can carry a distance.
 */
#include "engine/testing/player.h"

#include <functional>

#include "engine/control/button.h"

namespace {

// Calls a function with each control that is shown, in the order of the tree, until one fits.
Control* find_shown(const Node& node, const std::function<bool(Control&)>& fits) {
  // Goes depth first and leaves out everything below a hidden control. Nodes that aren't controls
  // are passed through. A function that always gives false thus visits each shown control.
  for (const auto& child : node.children()) {
    Control* const control = child->as_control();
    if (control && !control->visible()) continue;
    if (control && fits(*control)) return control;
    if (Control* const found = find_shown(*child, fits)) return found;
  }
  return nullptr;
}

// The text of a control, as far as it is shown.
std::string shown_text(const Control& control) {
  const auto* const written = dynamic_cast<const TextControl*>(&control);
  if (!written) return "";
  size_t end = 0;
  const int shown = written->shown_characters();
  // A negative number means that all is shown. The limit counts characters, while end is an offset
  // into the string.
  for (int i = 0; (shown < 0 || i < shown) && end < written->text().size(); ++i) {
    next_character(written->text(), end);
  }
  return written->text().substr(0, end);
}

// What stands on a button: its caption, or the first text on it.
std::string caption(Control& button) {
  std::string text = shown_text(button);
  if (!text.empty()) return text;
  Control* const label = find_shown(button, [](Control& one) { return !shown_text(one).empty(); });
  return label ? shown_text(*label) : "";
}

}  // namespace

std::string Player::read() {
  std::string all;
  find_shown(stage_, [&](Control& control) {
    const std::string text = shown_text(control);
    if (text.empty()) return false;
    const auto* const button = dynamic_cast<const Button*>(&control);
    const std::string frame = !button ? "" : button->disabled() ? "()" : "[]";
    // A disabled button with "OK" gives "(OK)". Without a frame the second part starts at 0, since
    // substr(1) of an empty string would throw.
    all += frame.substr(0, 1) + text + frame.substr(frame.empty() ? 0 : 1) + "\n";
    return false;
  });
  return all;
}

Control* Player::find(std::string_view name) {
  Control* first = nullptr;
  // Goes on past fits that the pointer can't reach, but remembers the first, so a covered control
  // is still found when no other fits better.
  Control* const reached = find_shown(stage_, [&](Control& one) {
    const bool fits = one.name() == name || (dynamic_cast<Button*>(&one) && caption(one) == name);
    if (fits && !first) first = &one;
    return fits && reaches(one);
  });
  return reached ? reached : first;
}

// Tells whether the pointer comes to a control where it is pressed.
bool Player::reaches(const Control& control) {
  const Rect seen = control.seen_rect();
  const Control* const reached = seen.empty() ? nullptr : stage_.control_at(seen.center());
  // A hit on something below the control counts too, such as the label on a button.
  return reached && (reached == &control || reached->is_below(&control));
}

bool Player::press(std::string_view name) {
  Control* const control = find(name);
  if (!control || !reaches(*control)) return false;
  const auto* const button = dynamic_cast<const Button*>(control);
  // Read before the events go out, since the press may change the control: a button that gets
  // disabled by its own press still counts as pressed.
  const bool disabled = button && button->disabled();
  const Vec2 place = control->seen_rect().center();
  mouse_down(place);
  mouse_up(place);
  return !disabled;
}

bool Player::touch(std::string_view name) {
  Control* const control = find(name);
  if (!control || !reaches(*control)) return false;
  const Vec2 place = control->seen_rect().center();
  finger_down(place);
  finger_up(place);
  return true;
}

// Presses or releases the left button of the mouse.
void Player::click(Vec2 place, bool down) {
  // The stage hears of the pointer's place before the button changes there. On release at the same
  // place this move has no distance.
  move_mouse(place);
  InputEvent event;
  event.kind = InputEvent::Kind::kMouseButton;
  event.button = MouseButton::kLeft;
  event.position = place;
  event.pressed = down;
  stage_.send(event);
}

void Player::move_mouse(Vec2 place) {
  InputEvent event;
  event.kind = InputEvent::Kind::kMouseMove;
  event.position = place;
  // Stores the new place and takes the old one: from (4, 4) to (10, 5) the movement is (6, 1).
  event.movement = place - std::exchange(mouse_, place);
  stage_.send(event);
}

void Player::turn_wheel(Vec2 place, float notches) {
  InputEvent event;
  event.kind = InputEvent::Kind::kWheel;
  event.position = place;
  event.movement = {0, notches};
  stage_.send(event);
}

// Sets a finger down or lifts it.
void Player::tap(Vec2 place, int finger, bool down, bool cancelled) {
  InputEvent event;
  event.kind = InputEvent::Kind::kTouch;
  // Remembered so that the next move_finger() measures from here.
  event.position = finger_ = place;
  event.finger = finger;
  event.pressed = down;
  event.cancelled = cancelled;
  stage_.send(event);
}

void Player::move_finger(Vec2 place, int finger) {
  InputEvent event;
  event.kind = InputEvent::Kind::kTouchMove;
  event.position = place;
  event.movement = place - std::exchange(finger_, place);
  event.finger = finger;
  stage_.send(event);
}

void Player::press_key(Key key, bool shift) {
  InputEvent event;
  event.kind = InputEvent::Kind::kKey;
  event.key = key;
  event.shift = shift;
  event.pressed = true;
  stage_.send(event);
  // The release carries the same key and shift as the press.
  event.pressed = false;
  stage_.send(event);
}

// The whole text goes out as one event, without any key events.
void Player::write(std::string text) {
  InputEvent event;
  event.kind = InputEvent::Kind::kText;
  event.text = std::move(text);
  stage_.send(event);
}
