#pragma once

#include "core/value.h"
#include "services/content/content_db.h"

// All that the player can do now, for programs that play the game. A step is {group, text,
// time_cost, gold_cost, call, args}: what he reads and what it costs him, and the command that
// takes it, as the console wants it:
//
//   const Value steps = NextSteps::list(content, run);
//   const Value answer = console.answer(steps[2]);
//
// Whatever is in the list would be accepted. With the profile's cycle it never ends: one run leads
// to the next.
struct NextSteps {
  static Value list(const ContentDB& content, const Value& run, const Value& cycle = Object{});
  // Whether the journey hasn't begun yet, and its opening is being told.
  static bool is_opening(const Value& run);
};
