#pragma once

#include <string>

#include "console/console.h"
#include "core/memory_files.h"
#include "core/testing/failing_files.h"
#include "core/testing/fixed_random.h"
#include "core/value.h"

// A game that a program plays, by picking from what can be done next:
//
//   PlayedGame game;
//   game.begin();
//   while (game.cycle()["lifecycle"] != "settlement") game.take(game.steps()[0]);
//
// Everything goes through the console, with the services of the game itself. The player's files are
// in memory, so each game is a new one, and the same steps always lead to the same game. Only one
// can be played at a time.
class PlayedGame {
 public:
  // Each seed is another player's luck.
  explicit PlayedGame(int64_t seed = 0);
  ~PlayedGame();

  // Begins as a new player, or with a run and a profile that plays it: {ok}.
  Value begin();
  Value begin(const Value& run);
  // Begins with a profile whose every attribute has grown that many levels in earlier runs.
  Value begin_grown(int64_t levels);
  // Begins with the files that another game has left: the texts of the run and of the profile.
  Value begin(const std::string& run_file, const std::string& profile_file);
  // Ends the game and starts it again: what was not saved is lost, and the day begins anew.
  Value restart();
  // Takes a step and ends the game in the middle of it, at one of its file operations. Then it is
  // started again.
  Value break_off(const Value& step, int operation);
  // Takes a step while the disk refuses one of its operations. The game goes on as it is.
  Value stumble(const Value& step, int operation);
  // Takes one of the steps, and looks at what has become of the run: the step's own answer.
  Value take(const Value& step);

  // The last run, also when it is over; empty before the first one.
  const Value& run() const { return run_; }
  // The profile.
  const Value& cycle() const { return cycle_; }
  // The file of the run or of the profile ("meta"), as a restart would find it.
  std::string file_of(const std::string& kind) const;
  // See `NextSteps`.
  const Value& steps() const { return steps_; }

 private:
  Value call(const std::string& name, const Value& args = Value::array());
  Value look();

  MemoryFiles disk_;
  FailingFiles files_{disk_};
  Files* const files_before_;
  const int64_t seed_;
  FixedRandom random_;
  SecureRandom* const random_before_;
  Console console_;
  Value run_ = Object{};
  Value cycle_ = Object{};
  Value steps_ = Value::array();
};
