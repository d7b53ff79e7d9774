#pragma once

#include <functional>
#include <string>

#include "services/saves/daily_checkpoint_save_service.h"

// The store that the game is played with: a profile and its run.
//
// At the decisive moments of a run, such as a won or lost last battle of a chapter, the run lives
// in a journal of the profile's `cycle`, where one write changes both. While a journal is open,
// loads answer the run from there, and only its owner moves it on.
//
// A journal or a beginning that is taken up once more, since the profile had to come back from its
// backup, never writes over what its run has become since: saving answers that later run instead.
class ProfileSaveService : public DailyCheckpointSaveService {
 public:
  using DailyCheckpointSaveService::DailyCheckpointSaveService;

  // Whether a run file is what a finished chapter's journal has left there, or later.
  static bool _committed_checkpoint_matches(const Value& run, const Value& journal);
  // Whether a load of the run that failed so, by its status or step, has found it in no file. Then
  // nobody can play it any more.
  static bool is_gone(const std::string& failure);

 protected:
  Task<Value> _load_serialized(std::string kind) override;
  Task<Value> _save_serialized(std::string kind, Value state,
                               std::string injected_failure) override;

 private:
  Task<Value> load_run();
  Task<Value> load_played_run(Value cycle);
  Task<Value> save_profile(Value meta, std::string injected_failure);
  Task<Value> save_run(Value run, std::string injected_failure);
  Task<Value> save_played_run(Value meta, Value run, std::string injected_failure);
  Task<Value> save_final_battle(Value meta, Value run, std::string injected_failure);

  // Writes the run now, unless the one in the file stands as it is and is the answer.
  Task<Value> write_run_unless(std::function<bool(const Value&)> stands, Value run,
                               std::string injected_failure);
  Task<Value> store(Value meta, Value run, std::string injected_failure);
};
