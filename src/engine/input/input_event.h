#pragma once

#include <string>

#include "engine/draw/geometry.h"

// A key of the keyboard. One that writes a character is that character, in lower case: Key('a').
enum class Key : char32_t {
  kNone = 0,
  kBackspace = 8,
  kTab = 9,
  kEnter = 13,
  kEscape = 27,
  kSpace = ' ',
  kDelete = 127,
  kLeft = 0x110000,  // behind the last character
  kRight,
  kUp,
  kDown,
  kHome,
  kEnd,
  kPageUp,
  kPageDown,
};

enum class MouseButton { kNone, kLeft, kMiddle, kRight };

// Something that the player did. Places are in the window's layout units.
struct InputEvent {
  enum class Kind {
    kMouseMove,    // position, movement, button: one that is held
    kMouseButton,  // position, button, pressed, repeated: the second click of a double one
    kWheel,        // position, movement: notches to the right and down
    kTouch,        // position, finger, pressed, cancelled
    kTouchMove,    // position, movement, finger
    kKey,          // key, pressed, repeated: it is still held
    kText,         // text: what was written, by the keyboard or by an input method
  };

  Kind kind = Kind::kMouseMove;
  Vec2 position;
  Vec2 movement;
  MouseButton button = MouseButton::kNone;
  int finger = 0;           // counted from 0; the lowest free number when it comes down
  bool pressed = false;     // came down; else it went up
  bool cancelled = false;   // the system took the touch away: it ends, but chooses nothing
  bool from_touch = false;  // a mouse event made from the first finger's touch
  bool repeated = false;
  Key key = Key::kNone;
  bool shift = false;
  bool control = false;  // or the command key, where that is the one for shortcuts
  bool alt = false;
  std::string text;

  // The keys that press what has the focus, and those that give up.
  bool accepts() const {
    return kind == Kind::kKey && pressed && (key == Key::kEnter || key == Key::kSpace);
  }
  bool cancels() const { return kind == Kind::kKey && pressed && key == Key::kEscape; }
  // Whether something is let go that was held.
  bool releases() const {
    return !pressed && (kind == Kind::kMouseButton || kind == Kind::kTouch || kind == Kind::kKey);
  }
};
