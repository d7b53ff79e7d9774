#pragma once

#include <functional>
#include <string>
#include <vector>

#include "console/testing/test_game.h"
#include "services/commands/chapter1_service.h"

// Lives the prince's days as somebody who does whatever can be done first. All that he does follows
// from the run, so he goes on from wherever he finds it, and the same run gives the same days.
class DayPlayer {
 public:
  explicit DayPlayer(TestGame& game) : service(&game.saves(), &game.content()) {}

  // Plays on to the morning of a day, or until a pursuer is at the door. Answers what the screen
  // shows then, or the first refusal of something that had looked possible.
  Value play_to(int64_t day);

  Chapter1Service service;
  bool is_idle = false;            // sleeps from morning to morning
  std::vector<std::string> steps;  // what he has done, as the commands and their first arguments
  std::function<void(const Value& answer)> look;  // sees every answer

 private:
  Value step(const Value& world);
  Value take(const std::string& command, const std::string& argument, Task<Value> task);
  Value take_option(const Value& chapter);
  Value take_leave(const Value& world);
  Value use_service(const Value& world);
  Value go_on(const Value& world);
};
