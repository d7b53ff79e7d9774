#pragma once

#include <string>

#include "services/commands/run_commands.h"

// All that the player does in the world above the dungeons. In spite of its name it serves every
// chapter.
//
// An answer is what the screen shows next: {ok, document, chapter1, dragon_quest}, and what a
// command adds to it. A failure is {ok: false, code, error}, with the run as `document` where the
// screen may have an older one, or what the save service has answered.
class Chapter1Service : public RunCommands {
 public:
  using RunCommands::RunCommands;
  ~Chapter1Service() override { end_tasks(); }

  Task<Value> acknowledge_result(std::string receipt_id, bool leave_dialogue = false);

 private:
  Value _response(const Value& run) const override;
};
