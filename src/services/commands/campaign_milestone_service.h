#pragma once

#include <string>
#include <vector>

#include "core/service_command.h"
#include "core/task.h"
#include "core/value.h"
#include "services/content/content_db.h"
#include "services/saves/save_service.h"

// Leads a run over the end of a chapter: from the victory over its pursuer, which stands in a
// journal of the profile, through the rewards to the run that goes on.
//
// Every step is saved before the next begins, so a victory is never lost: whatever interrupts this,
// the same call goes on where it was. The player's choices are named by an operation id and the
// `revision` of the journal that he has seen; a repeated one answers `duplicate`.
//
// A failure is {ok: false, error}, or what the save service has answered.
class CampaignMilestoneService : public TaskOwner {
 public:
  explicit CampaignMilestoneService(SaveService* saves = nullptr,
                                    const ContentDB* content = nullptr)
      : saves_(saves), content_(content) {}
  ~CampaignMilestoneService() override { end_tasks(); }

  // What the player can have it do, by name.
  static const std::vector<ServiceCommand<CampaignMilestoneService>>& commands();

  // Grants the experience of the victory and opens the first choice: {ok, journal}.
  Task<Value> prepare_day7() { return prepare(7); }
  Task<Value> prepare_day14() { return prepare(14); }
  Task<Value> prepare_day21() { return prepare(21); }
  Task<Value> prepare(int64_t day);

  // Takes a reward and opens the next choice: {ok, journal}.
  Task<Value> choose_day7(std::string operation_id, int64_t expected_revision,
                          std::string choice_id, std::string selected_id) {
    return choose(7, operation_id, expected_revision, choice_id, selected_id);
  }
  Task<Value> choose_day14(std::string operation_id, int64_t expected_revision,
                           std::string choice_id, std::string selected_id) {
    return choose(14, operation_id, expected_revision, choice_id, selected_id);
  }
  Task<Value> choose_day21(std::string operation_id, int64_t expected_revision,
                           std::string choice_id, std::string selected_id) {
    return choose(21, operation_id, expected_revision, choice_id, selected_id);
  }

  // Has the run go on, once nothing is left to choose: {ok, document}. After day 14 it first waits
  // for the player, as `waiting` tells.
  Task<Value> commit_day8() { return commit(7); }
  Task<Value> commit_day14();
  Task<Value> commit_day21() { return commit(21); }
  // Begins the third chapter.
  Task<Value> continue_day15();

  // What the player can do after the second chapter; empty at any other time.
  static Value day14_waiting_model(const Value& run);

 private:
  Task<Value> choose(int64_t day, std::string operation_id, int64_t expected_revision,
                     std::string choice_id, std::string selected_id);
  Task<Value> commit(int64_t day);
  Task<Value> open_day15(Value meta);
  Task<Value> finish(Value meta, std::string morning, std::string refusal);
  Task<Value> write_target(Value journal);
  Task<Value> _seal_checkpoint(Value journal);
  Task<Value> _store(Value meta, Value journal);

  SaveService* saves_;
  const ContentDB* content_;
};
