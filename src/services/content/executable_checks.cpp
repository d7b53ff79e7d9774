/*
 * Walks through a definition and reports each place whose field name or text value points to
 * something that could be run or opened.
 */
#include "services/content/executable_checks.h"

#include <algorithm>

namespace {

// How a path into the game's own files or the player's would begin.
constexpr std::string_view kFilePrefixes[] = {"resources://", "user_files://"};

}  // namespace

bool ExecutableChecks::names_executable(std::string_view field) {
  // The suffixes catch "on_hit_script" or "run_method" without listing them.
  return EXECUTABLE_FIELD_NAMES.contains(field) || field.ends_with("_script") ||
         field.ends_with("_method");
}

bool ExecutableChecks::is_file_path(std::string_view text) {
  return std::ranges::any_of(
      kFilePrefixes, [&](const std::string_view prefix) { return text.starts_with(prefix); });
}

// Name and text are judged apart, so one place can get two faults, and a fault does not stop the
// walk.
void ExecutableChecks::_validate_no_executable_fields(const ContentPlace& value) {
  if (names_executable(value.name())) {
    value.fault("forbidden_executable_content",
                "Content may not name scripts, methods, callables, scenes, or resources.");
  }
  if (is_file_path(value->as_text())) {
    value.fault("forbidden_executable_content",
                "Battle content may not contain executable resource paths.");
  }
  for (const ContentPlace& inner : value) _validate_no_executable_fields(inner);
}
