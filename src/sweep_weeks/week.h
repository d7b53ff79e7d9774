#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/value.h"
#include "play_text/played_game.h"
#include "sweep_campaigns/delver.h"
#include "sweep_campaigns/habit.h"

// A new player's first seven days, up to the battle that ends them.
class Week {
 public:
  // Each number is another player's luck.
  Week(const ContentDB& content, const Habit& habit, int64_t number);

  // Is called before each step, with the step.
  using Watcher = std::function<void(const PlayedGame& game, const Value& step)>;
  // What came of it, for adding up: {weeks, won, health, level, gold, fights, open, floors,
  // faults}. `health` is how many hundredths of it he has left after a victory, `open` how many of
  // his fights could have gone either way, and `floors` tells how many trips came how far.
  Value play(const Watcher& watch = {});

 private:
  void note_trip();
  void note_battle();
  void count(const char* what, int64_t more = 1) { tally_.set(what, tally_.integer(what) + more); }

  PlayedGame game_;
  Delver delver_;
  Value tally_ = Object{{"weeks", 1}};
  std::string last_battle_;
  int64_t floor_ = 0;  // of the trip that he is on
  bool is_over_ = false;
};
