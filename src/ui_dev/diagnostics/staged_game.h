#pragma once

#include <string>

#include "core/task.h"
#include "engine/control/chained.h"
#include "services/content/content_db.h"
#include "services/saves/profile_save_service.h"

// Opens the game at a moment for testers. Each moment has a profile of its own and is staged anew
// whenever it is opened; a restart of the game never comes here.
class StagedGame : public Chained<StagedGame> {
 public:
  // The key of a checkpoint, or the class of a measured build; see Phase5QaFixtures.
  explicit StagedGame(std::string moment);

 protected:
  void ready() override;

 private:
  Task<> open();
  Task<Value> stage_profile();
  Task<Value> stage_run(Value run);

  const std::string moment_;
  const std::string folder_;
  ContentDB content_;
  ProfileSaveService saves_;
};
