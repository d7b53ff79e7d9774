#pragma once

#include <functional>
#include <set>
#include <string>
#include <vector>

#include "console/testing/test_game.h"
#include "services/commands/chapter1_service.h"
#include "services/commands/exploration_service.h"

// Plays expeditions from the entry to the way home. What he does follows from the run and his own
// seed, so he goes on from wherever he finds it, and the same run gives the same trip.
class ExpeditionPlayer {
 public:
  // One with a plan goes down as fast as he may and past the boss; the others try out everything.
  ExpeditionPlayer(TestGame& game, std::string seed, bool has_plan = false)
      : service(&game.saves(), &game.content()),
        world(&game.saves(), &game.content()),
        seed_(std::move(seed)),
        has_plan_(has_plan) {}

  // Answers what the screen shows when he is home, or a failure when he does not get there.
  Value play(const std::string& entry_id);

  ExplorationService service;
  Chapter1Service world;
  std::function<bool(const Value& run)> until;  // he stops where this holds
  std::vector<std::string> steps;               // what he has done
  std::vector<std::string> faults;  // answers that are neither what he wanted nor a refusal

 private:
  Value step(const Value& run);
  Value act_in_room(const Value& run);
  Value answer_choice(const Value& run);
  Value walk(const Value& run);
  Value try_any(const std::string& command, const Value& ids,
                Task<Value> (ExplorationService::*take)(std::string));
  Value take(const std::string& step, Task<Value> task);
  Value shuffled(const Value& run, const Value& ids) const;
  std::string way_down(const Value& exploration, bool is_done) const;

  const std::string seed_;
  const bool has_plan_;
  std::set<std::string> declined_;  // supplies that he could not pay for
};
