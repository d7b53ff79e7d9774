#pragma once

#include "services/content/field_checks.h"

// Content of battles is data: nothing in it may name something to be run.
struct ExecutableChecks : FieldChecks {
  // Whether a field of that name would hold something to be run.
  static bool names_executable(std::string_view field);
  // Whether a text leads into the game's own files or the player's.
  static bool is_file_path(std::string_view text);
  // Looks into everything that a definition holds.
  static void _validate_no_executable_fields(const ContentPlace& value);
};
