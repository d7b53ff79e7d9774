#pragma once

#include <string>

#include "core/task.h"
#include "services/saves/save_service.h"

// How everybody saves a changed profile: as the next revision of its cycle. Whoever has changed an
// older one is refused.
struct ProfileCommit {
  // What the save service answers. A save that seemed to fail and is there nevertheless has
  // succeeded, so that nothing is ever bought twice.
  static Task<Value> save(SaveService* saves, Value meta, std::string injected_failure = "");
};
