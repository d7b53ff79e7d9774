#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/task.h"
#include "core/value.h"
#include "engine/control/control.h"
#include "services/commands/exploration_service.h"
#include "services/content/content_db.h"
#include "services/saves/save_service.h"

// Puts a run of the first chapter straight into a situation that somebody wants to test. The prince
// comes there with one of the builds by which the balance is measured, so that he is as strong as a
// player would be. Only debug builds do any of this.
struct Phase5QaFixtures {
  struct Checkpoint {
    std::string_view key;
    const char* label;
    const char* build_class;
    const char* dungeon_id;
    int64_t floor;        // 0 for the one on which a partner waits
    const char* room_id;  // on the way to the exit; "" for the floor of a boss
    void (*prepare)(Value& chapter);
  };
  static const Checkpoint CHECKPOINTS[8];

  // A list of them and a button that calls back with the key of the chosen one.
  static void add_checkpoint_controls(Control& parent,
                                      std::function<void(const std::string& key)> load);

  // {ok, document, recipe_id}: the run on the fifth day, with the build of class "B" or "C". Saves
  // nothing.
  static Value apply_build(const ContentDB& content, Value run, const std::string& build_class);
  // Takes a fresh run to a checkpoint, and answers its last save. Both services must write at once,
  // or a restart would lose it again.
  static Task<Value> load_checkpoint(const ContentDB& content, SaveService& saves,
                                     ExplorationService& expeditions, Value run, std::string key);
};
