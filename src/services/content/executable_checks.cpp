#include "services/content/executable_checks.h"

namespace {

// How a path into the game's own files or the player's would begin.
constexpr std::string_view kFilePrefixes[] = {"resources://", "user_files://"};

}  // namespace

void ExecutableChecks::_validate_no_executable_fields(const ContentPlace& value) {
  const std::string_view name = value.name();
  if (EXECUTABLE_FIELD_NAMES.contains(name) || name.ends_with("_script") ||
      name.ends_with("_method")) {
    value.fault("forbidden_executable_content",
                "Content may not name scripts, methods, callables, scenes, or resources.");
  }
  for (const std::string_view prefix : kFilePrefixes) {
    if (value->as_text().starts_with(prefix)) {
      value.fault("forbidden_executable_content",
                  "Battle content may not contain executable resource paths.");
    }
  }
  for (const ContentPlace& inner : value) _validate_no_executable_fields(inner);
}
