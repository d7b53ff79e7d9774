#pragma once

#include <string>

#include "core/booking.h"
#include "core/value.h"

class Control;
class GameView;

// Tells the page around the game what the screen shows, in data attributes. Scripts that play the
// game or measure it go by them; the game itself reads none.
class WebContract {
 public:
  // After each page that was built. The dialog is named by its key, the morning that would be
  // loaded by what the save service says of it.
  void publish(const GameView& game, const std::string& dialog_key, const Value& checkpoint);
  // After each step of a battle.
  void publish_battle(const GameView& game);
  // Where the buttons are, a moment later. Called for each new picture, it tells in the end where
  // they came to rest. Only in debug builds.
  void publish_controls(const Control& screen, bool is_new_page = false);

 private:
  void write(const char* place, const Value& fields);

  Value written_ = Object{};  // by place, since unchanged values are not written again
  Booking controls_;
};
