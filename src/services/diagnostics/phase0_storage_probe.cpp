#include "services/diagnostics/phase0_storage_probe.h"

#include <sys/utsname.h>

#include <algorithm>

#include "core/host.h"
#include "core/json.h"

namespace {

constexpr char kPath[] = "phase0_storage_probe.json";

// What the screen and the reports call these faults.
constexpr int kFileNotFound = 7;
constexpr int kInvalidData = 30;
constexpr int kParseError = 43;

// The file's content, or why there is none.
struct Stored {
  int error = 0;
  Value content;
};

// Reads the file and checks that it is one of ours.
Stored read_file() {
  const FileText file = host().user_files->read(kPath);
  if (file.error == FileError::kNotFound) return {kFileNotFound, {}};
  if (!file.ok()) return {static_cast<int>(file.error), {}};
  const Value content = Json::parse(file.text.as_text()).value;
  if (!content.is_object()) return {kParseError, {}};
  if (content.integer("schema") != Phase0StorageProbe::PROBE_SCHEMA) return {kInvalidData, {}};
  return {0, content};
}

// The moment as 2026-12-31T14:30:00.
std::string now() {
  std::string text = host().clock->utc_text();
  std::replace(text.begin(), text.end(), ' ', 'T');
  return text;
}

// Tells which step went wrong, and how.
Value failed(const char* step, int error) {
  return Object{{"ok", false},         {"status", "FAIL"}, {"step", step},
                {"error_code", error}, {"boot_count", 0},  {"had_previous_value", false},
                {"path", kPath}};
}

}  // namespace

std::string Phase0StorageProbe::platform() {
  if (has_tag("web")) return "Web";
  utsname system{};
  return uname(&system) == 0 ? system.sysname : "";
}

Value Phase0StorageProbe::run() {
  const int64_t starts_before = std::max<int64_t>(0, read_file().content.integer("boot_count"));
  const Value written = Object{{"schema", PROBE_SCHEMA},
                               {"boot_count", starts_before + 1},
                               {"platform", platform()},
                               {"written_at_utc", now()}};
  const FileError error = host().user_files->write(kPath, Json::write(written));
  if (error != FileError::kNone) return failed("open_write", static_cast<int>(error));
  const Stored stored = read_file();
  if (stored.error != 0) return failed("read_back", stored.error);
  if (!(stored.content == written)) return failed("content_mismatch", kInvalidData);
  return Object{{"ok", true},
                {"status", "PASS"},
                {"boot_count", starts_before + 1},
                {"had_previous_value", starts_before > 0},
                {"path", kPath}};
}
