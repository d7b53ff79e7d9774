#pragma once

#include <SDL.h>

#include <functional>
#include <map>
#include <memory>
#include <set>

#include "engine/draw/renderer.h"
#include "engine/input/input_event.h"
#include "engine/window/layout.h"
#include "engine/window/window.h"

// The window in which the game is played, or the page's canvas. Each frame of the program reads
// the input, lets the loop go on, and shows a new picture if anything has changed.
class GameWindow : public Window {
 public:
  // Opens it as large as the screen allows, or tells the log why that can't be.
  static std::unique_ptr<GameWindow> open();
  ~GameWindow() override;

  // Fits the layout into the window as it is now.
  void fit_layout();
  // Hands on what the player did since the last time. Tells whether the window stays open.
  bool read_input(const std::function<void(const InputEvent&)>& send);
  const Layout& layout() const { return layout_; }
  // Whether the picture was lost or no longer fits, so that it has to be shown again.
  bool needs_picture() const { return needs_picture_; }
  void show(const Canvas& canvas);
  // Has the page cover the game until the next picture, and tell the player what he waits for.
  void hide();
  // Waits for as long as a frame without a new picture lasts.
  void rest();

  void close() override;
  void set_title(const std::string& title) override;
  void set_pointer(Pointer pointer) override;
  void copy(const std::string& text) override;
  void take_text(std::optional<Rect> place) override;

 private:
  GameWindow(SDL_Window* window, SDL_GLContext context);
  std::optional<InputEvent> read(const SDL_Event& event);
  std::optional<InputEvent> read_key(const SDL_KeyboardEvent& event);
  std::optional<InputEvent> read_finger(const SDL_TouchFingerEvent& event);

  SDL_Window* window_;
  SDL_GLContext context_;
  std::unique_ptr<Renderer> renderer_;  // none while the browser keeps the graphics
  Vec2 pixels_;
  Vec2 pixels_per_point_{1, 1};
  Layout layout_;
  bool needs_picture_ = true;
  bool is_hidden_ = true;  // by the page
  std::map<SDL_FingerID, int> fingers_;
  std::set<SDL_FingerID> cancelled_fingers_;
  std::map<Pointer, SDL_Cursor*> pointers_;
};
