/*
 * Walks through a value and everything nested in it, testing names as well as texts, so a
 * forbidden entry is found at any depth and can earn both faults.
 */
#include "services/content_checks/executable_checks.h"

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
