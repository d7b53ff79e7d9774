#pragma once

#include <string>

#include "core/value.h"

// What all save services of one storage root share while the game runs. Nothing of it outlives the
// game.
struct SaveRoot {
  // By kind, what was written but is not yet known to outlast a restart: {kind, operation,
  // generation}. The next load or save of the kind asks again first.
  Value pending_durability = Object{};
  // By kind, the damaged files that were moved aside likewise: {kind, quarantined_paths}.
  Value pending_quarantine = Object{};
  // The player agreed to play without lasting saves.
  bool session_only_authorized = false;

  // The run as it is in the middle of a day: {document, dirty, checkpoint_day,
  // checkpoint_generation}; null until a run was loaded or saved.
  Value session;
  bool checkpoint_writing = false;

  // The key is the root's one path on this machine.
  static SaveRoot& of(const std::string& key);
};
