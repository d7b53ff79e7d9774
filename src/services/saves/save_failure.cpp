#include "services/saves/save_failure.h"

// Writes the failure down in the form that all callers know.
Value save_failure(const std::string& step, const std::string& error, FileError code) {
  return Object{
      {"ok", false}, {"step", step}, {"error", error}, {"error_code", static_cast<int>(code)}};
}
