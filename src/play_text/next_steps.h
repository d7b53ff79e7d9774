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
// Whatever is in the list would be accepted. It is empty only when the run waits for something that
// no command of a run does.
struct NextSteps {
  static Value list(const ContentDB& content, const Value& run);
};
