#pragma once

#include "core/task.h"
#include "services/content/content_db.h"
#include "ui_dev/game_screen/command.h"

// All that lies behind the game's screen: the content, the saves and the services that change them.
// The screen knows none of them by itself, so a test can answer in their place.
class GameServices : public TaskOwner {
 public:
  // Loads the content: {ok, errors}. Nothing else may be asked before.
  virtual Value open() = 0;
  virtual const ContentDB& content() const = 0;

  // Opens the player's profile: {ok, cycle}. A browser that keeps nothing wants the player's
  // consent.
  virtual Task<Value> open_profile(bool session_only_confirmed) = 0;
  // Whether what the player does could be written down: {ok}, or why not.
  virtual Task<Value> check_storage() = 0;
  // Has a service carry out a command, and gives its answer.
  virtual Task<Value> answer(Command command) = 0;
  // What the screen shows of a run that it already has; see ExplorationService.
  virtual Value project(const Value& run) const = 0;
  // Whether the morning of a day is being written just now.
  virtual bool is_writing() const { return false; }
  // The morning to which a restart would return; see DailyCheckpointSaveService.
  virtual Value checkpoint() const { return Object{}; }
};
