#pragma once

#include <string>

#include "services/saves/save_service.h"

// Writes the run only at the start of each day, and a new run at once. What happens in between is
// kept in memory: a restart returns to the morning.
//
// Answers from memory have the `source` "session" and tell by `durable` whether they were written.
class DailyCheckpointSaveService : public SaveService {
 public:
  using SaveService::SaveService;

  // {policy, day, generation, dirty}: the morning that a restart would return to, and whether
  // anything has happened since.
  Value checkpoint_info() const;
  // Whether a morning is being written just now.
  bool is_checkpoint_writing() const { return root().checkpoint_writing; }

  // Has the next load read the run from its file, where a plain store has written another one.
  void read_run_anew() { root().session = Value(); }

  static bool _is_day_start(const Value& run);

 protected:
  Task<Value> _load_serialized(std::string kind) override;
  Task<Value> _save_serialized(std::string kind, Value state,
                               std::string injected_failure) override;

  // Writes the run now, whatever the time of the day, and goes on from there.
  Task<Value> write_run(Value run, std::string injected_failure);
  // Goes on with a run that was just read or written.
  void _install_checkpoint(const Value& run);

 private:
  Value _working_response() const;
  Task<Value> write_checkpoint(Value run, std::string injected_failure);
  Value keep_in_memory(Value run);
};
