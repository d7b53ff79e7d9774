#pragma once

#include <string>

#include "console/console.h"
#include "core/memory_files.h"
#include "core/value.h"

// A game that a program plays, by picking from what can be done next:
//
//   PlayedGame game;
//   game.begin(played::run_on_day(1));
//   while (!game.steps().empty()) game.take(game.steps()[0]);
//
// Everything goes through the console, with the services of the game itself. The player's files are
// in memory, so each game is a new one. Only one can be played at a time.
class PlayedGame {
 public:
  PlayedGame();
  ~PlayedGame();

  // Goes on with a run and a profile that plays it: {ok}.
  Value begin(const Value& run);
  // Takes one of the steps, and looks at what has become of the run: the step's own answer.
  Value take(const Value& step);

  const Value& run() const { return run_; }
  // See `NextSteps`.
  const Value& steps() const { return steps_; }

 private:
  Value call(const std::string& name, const Value& args = Value::array()) const;
  Value look();

  MemoryFiles files_;
  Files* const files_before_;
  Console console_;
  Value run_;
  Value steps_ = Value::array();
};
