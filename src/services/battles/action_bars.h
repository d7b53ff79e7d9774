#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "core/value.h"

// How near everybody is to his next action at each moment of a battle that was fought. Events tell
// a bar only when something happens to it; in between it fills evenly.
class ActionBars {
 public:
  ActionBars() = default;
  // The units are those at the battle's start, as a replay shows them.
  ActionBars(const Value& events, const Value& units);

  // A unit's bar after so many events, in basis points.
  int64_t at(const std::string& instance_id, size_t cursor) const;

 private:
  // An event that sets a bar.
  struct Jump {
    size_t cursor = 0;  // of the replay, once it was shown
    int64_t before = 0;
    int64_t after = 0;
  };

  void jump(const std::string& instance_id, int64_t before, int64_t after);
  int64_t filled(std::span<const Jump> way, int64_t ticks) const;

  std::vector<int64_t> ticks_;  // that have passed, for each cursor
  std::map<std::string, std::vector<Jump>> jumps_;
  std::vector<Jump> first_filling_;  // two jumps of whoever acted first
};
