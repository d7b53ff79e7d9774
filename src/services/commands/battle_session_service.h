#pragma once

#include <functional>
#include <string>

#include "core/task.h"
#include "services/battles/battle_records.h"
#include "services/builds/battle_input_builder.h"
#include "services/content/content_db.h"
#include "services/saves/save_service.h"
#include "sim/battle/battle_simulator.h"
#include "sim/rng/rng_service.h"

// Carries a battle from its request to a saved outcome. The run is saved with the battle's input
// before it is fought, and again with its outcome; since the same input gives the same battle, one
// that was interrupted is finished later by `recover`, as if nothing had happened.
//
// Whoever starts a battle applies its outcome to the run later, when the player has seen it.
//
// A battle's answer is {ok, status, recovered, battle_id, events, event_hash, event_sequence_hash,
// final_state, final_state_hash, result, result_hash, document}; a failure is {ok: false, step,
// error}, with the save service's own answer as `cause` where that failed.
class BattleSessionService : public TaskOwner, public BattleRecords {
 public:
  using Builder = std::function<Value(const ContentDB&, const Value& request, RngService&)>;
  using Simulator = std::function<Value(const Value& input_snapshot)>;

  // What a session works with must outlive it. Only starting a battle needs the content and the
  // random streams, which must stand where the run's do.
  explicit BattleSessionService(SaveService* save_service = nullptr,
                                const ContentDB* content = nullptr, RngService* rng = nullptr,
                                Builder builder = BattleInputBuilder::build,
                                Simulator simulator = BattleSimulator::simulate);
  ~BattleSessionService() override { end_tasks(); }

  void configure(SaveService* save_service, const ContentDB* content, RngService* rng,
                 Builder builder = BattleInputBuilder::build,
                 Simulator simulator = BattleSimulator::simulate);

  // A run that is not given is loaded. One that is may hold changes, which are saved with the
  // battle.
  Task<Value> start_battle(Value request, Value run_state = {});
  // Finishes the battle that the run was saved with, if there is one.
  Task<Value> recover(Value run_state = {});
  // Takes a resolved battle out of the run.
  Task<Value> acknowledge(std::string expected_battle_id = "");

 private:
  Task<Value> open_run(Value run_state);
  Task<Value> save_run(Value run, const char* step);
  Value prepare(const Value& request, Value run);
  Task<Value> resolve(Value run);
  Value fight(const Value& prepared) const;

  SaveService* save_service_ = nullptr;
  const ContentDB* content_ = nullptr;
  RngService* rng_ = nullptr;
  Builder builder_;
  Simulator simulator_;
};
