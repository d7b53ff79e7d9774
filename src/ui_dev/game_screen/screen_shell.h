#pragma once

#include "core/booking.h"
#include "engine/control/area.h"
#include "engine/control/box.h"
#include "engine/control/scroll_area.h"
#include "ui_dev/game_screen/due_page.h"
#include "ui_dev/game_screen/modal_layer.h"
#include "ui_dev/scenery/panorama.h"
#include "ui_dev/scenery/sand_moon.h"

// The layers of the game's screen, which stay while everything on them is built anew: the paper,
// the page in its frame, the dialogs, what flies over a battle, and a shield while a service works.
class ScreenShell : public Chained<ScreenShell> {
 public:
  ScreenShell();

  // Keeps the player from pressing anything. If a morning is being written for longer than a
  // moment, he is told.
  void show_wait(std::function<bool()> is_writing);
  void hide_wait();

  // Notes which button has the focus, before the page is built anew, and gives the focus to the one
  // that stands for it then. With a dialog open the focus never leaves that.
  void note_focus();
  void return_focus();

  // Shows what belongs under a page: the painting of the title, that of the nights, or paper. Once
  // the sand has sung, there is none left in the night's hourglass.
  void show_ground(Ground ground, bool has_sand_sung);

 protected:
  void ready() override;

 private:
  Control& paper_;
  Panorama& evening_;
  Panorama& night_;
  SandMoon& moon_;
  Area& frame_;

 public:
  ScrollArea& scroll;
  Column& column;  // of the page
  Area& dialogs;   // takes the pointer while one is open
  Area& battle_fx;

 private:
  Area& shield_;
  Control* notice_;
  std::string focused_;  // the caption of the button
  Booking watch_;        // for whether there is something to tell
};
