#pragma once

#include <optional>
#include <string>
#include <utility>

#include "engine/draw/geometry.h"

// How the mouse's pointer looks.
enum class Pointer { kArrow, kHand, kText };

// What screens can ask of the window around them. This one does nothing, as in a program without a
// window; a test can derive its own, which counts for as long as it lives.
class Window {
 public:
  Window() : before_(std::exchange(current(), this)) {}
  Window(const Window&) = delete;
  virtual ~Window() { current() = before_; }

  // Ends the native program after this frame. A page only goes with its tab.
  virtual void close() {}
  virtual void set_title(const std::string& title) { static_cast<void>(title); }
  virtual void set_pointer(Pointer pointer) { static_cast<void>(pointer); }
  // Puts a text on the clipboard. What the player pastes comes as a text event.
  virtual void copy(const std::string& text) { static_cast<void>(text); }
  // Takes text for a place of the layout, which may move, or ends it: opens and closes a phone's
  // keyboard.
  virtual void take_text(std::optional<Rect> place) { static_cast<void>(place); }

 private:
  friend Window& window();
  static Window*& current() {
    static Window* window = nullptr;
    return window;
  }

  Window* before_;
};

// The window of this process.
inline Window& window() {
  if (Window::current()) return *Window::current();
  static Window nothing;  // becomes the current one
  return nothing;
}
