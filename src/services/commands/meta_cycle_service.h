#pragma once

#include <string>
#include <vector>

#include "core/service_command.h"
#include "core/task.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/profile/profile_change.h"
#include "services/saves/save_service.h"

// The player's profile between his runs, at their beginning and at their end.
//
// An answer is {ok, document, cycle}: the saved profile, and what it says of the player. A failure
// is {ok: false, code, error}, or what the save service has answered.
//
// The profile is always in one of six states, its `lifecycle`. The table of `ProfileAction` tells
// what can be done in each.
class MetaCycleService : public TaskOwner {
 public:
  explicit MetaCycleService(SaveService* saves = nullptr, const ContentDB* content = nullptr)
      : saves_(saves), content_(content) {}
  ~MetaCycleService() override { end_tasks(); }

  // What the player can have it do, by name.
  static const std::vector<ServiceCommand<MetaCycleService>>& commands();

  // Where a profile is kept; "" for a slot that does not exist.
  static std::string profile_root(const std::string& base, int64_t slot);

  // Opens the profile, or begins one. It takes over what was played at an older place before there
  // were profiles.
  Task<Value> initialize(std::string legacy_root = "", int64_t slot = 1,
                         bool session_only_risk_confirmed = false);
  Task<Value> snapshot();
  // Goes on with whatever was interrupted.
  Task<Value> recover();

  // Does one thing in the profile. The arguments name it by an `operation_id`, so that nothing is
  // ever done twice, and the `expected_revision` of the profile that the player has seen. A
  // repeated operation answers `duplicate`.
  Task<Value> command(std::string action, Value arguments = Object{});

  // Whether the profile's run may show its battles at that speed.
  bool speed_available(int64_t speed, const Value& cycle) const;

  // Has the next save fail at a step, or the next run fail to be saved ("activation_run").
  std::string injected_failure;

 private:
  Task<Value> _command(std::string action, Value arguments);
  Task<Value> _commit(Value meta);
  Task<Value> _activate(Value meta);
  Task<Value> finish_milestone(Value journal);
  Task<Value> load_legacy(std::string root);
  Task<Value> change_profile(std::string name, ProfileChange* change);

  SaveService* saves_;
  const ContentDB* content_;
};
