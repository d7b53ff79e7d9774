#pragma once

#include <string>
#include <vector>

#include "core/value.h"

// What the player has a service do: a command of it, by name, and what that takes.
//
//   game.send({"Chapter1Service.confirm_move", {target, source, time_cost}});
struct Command {
  std::string name;
  std::vector<Value> arguments = {};
};
