#pragma once

#include <string>

#include "core/value.h"

// Proves that the game can keep something: counts its starts in a small file of the player's folder
// and reads the file back.
struct Phase0StorageProbe {
  static constexpr int PROBE_SCHEMA = 1;

  // {ok, status, boot_count, had_previous_value, path}, and after a failure the step that failed
  // and its error_code. A file that can't be understood counts as none.
  static Value run();
  // The operating system by its own name.
  static std::string platform();
};
