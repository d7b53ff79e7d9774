#pragma once

#include <string>

#include "services/commands/run_commands.h"

// All that the player does inside a dungeon or the wilderness.
//
// An answer is what the screen shows next: {ok, document, chapter1, entries, exploration,
// graph_model}, and what a command adds to it. A failure is {ok: false, code, error}, with the run
// as `document` where the screen may have an older one, or what the save service has answered.
class ExplorationService : public RunCommands {
 public:
  using RunCommands::RunCommands;
  ~ExplorationService() override { end_tasks(); }

  // What the screen shows of a run that it already has.
  Value project_saved_run(const Value& run) const { return _response(run); }
  Task<Value> snapshot();

  Task<Value> choose_hidden_passive(std::string choice_id, std::string upgrade_id);
  Task<Value> set_equipped_skills(Value skill_ids);

 private:
  Value open_run(Value run) const override;
  Value _response(const Value& run) const override;
};
