#pragma once

#include <vector>

#include "core/service_command.h"
#include "core/task.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/saves/save_service.h"

// Fights the last battle of the later cycles and ends the run with it.
//
// A battle is answered as `BattleSessionService` does. A failure is {ok: false, code, error}, or
// what the save service has answered.
class FinalChallengeService : public TaskOwner {
 public:
  explicit FinalChallengeService(SaveService* saves = nullptr, const ContentDB* content = nullptr)
      : saves_(saves), content_(content) {}
  ~FinalChallengeService() override { end_tasks(); }

  // What the player can have it do, by name.
  static const std::vector<ServiceCommand<FinalChallengeService>>& commands();

  // {ok, document, chapter1, model}: whether there is such a battle, and how far it has come.
  Task<Value> snapshot();
  // Both begin the battle or go on with it, wherever it was interrupted.
  Task<Value> start() { return alone(fight()); }
  Task<Value> recover() { return alone(fight()); }
  // Ends the run, once the player has seen the battle: {ok, document, chapter1}.
  Task<Value> complete() { return alone(settle()); }

 private:
  Task<Value> alone(Task<Value> command);
  // {ok, document}: the run, if it has come to its last battle.
  Task<Value> open_run();
  Task<Value> fight();
  Task<Value> settle();

  SaveService* saves_;
  const ContentDB* content_;
};
