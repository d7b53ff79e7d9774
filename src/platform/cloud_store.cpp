#include "platform/cloud_store.h"

#include <algorithm>

#include "core/failure.h"
#include "core/host.h"
#include "core/json.h"
#include "core/sha256.h"
#include "core/wait.h"
#include "platform/base64.h"
#include "platform/gzip.h"

namespace {

constexpr int64_t kLoadLimitMicroseconds = 30'000'000;
// What the page adds to the value when it measures it: the key and its quotes.
constexpr size_t kMeasuredAround = 128;
constexpr char kEncoding[] = "gzip-base64";

struct State {
  bool ready = false;
  Value files = Object{};  // path to text
  bool changed = false;    // since the portal last had them
  std::string last_value;  // what the portal has; "" for nothing
};

// What this game knows of the storage.
State& state() {
  static auto* const only = new State;
  return *only;
}

// Evaluates a script whose answer is JSON; null when it is none.
Value ask_page(const std::string& script) {
  return Json::parse(host().page->evaluate(script)).value;
}

// Whether the page keeps the game from its saves.
bool is_refused() {
  return !CloudStore::access().flag("ok");
}

// Takes up what the portal has kept, null being nothing.
Value take_up(const Value& value) {
  if (value.is_text() && value.as_text().empty()) {
    return failure("Saved progress is empty or damaged. Your previous data has been preserved.");
  }
  const Value decoded = CloudStore::decode_snapshot(value.as_text());
  if (!decoded.flag("ok")) return decoded;
  state() = {true, decoded["files"], false, value.as_text()};
  return Object{{"ok", true}};
}

// The answer when the portal has everything.
Value accepted() {
  Value answer = CloudStore::describe();
  answer.set("ok", true);
  answer.set("status", "sdk_accepted");
  return answer;
}

// Whether all files have a path and a text that may be kept.
bool are_valid(const Value& files) {
  const Members members = files.members();
  return std::all_of(members.begin(), members.end(), [](const Member& file) {
    return CloudStore::valid_path(file.name()) && file.value().is_text();
  });
}

// The files without their backups, which within the portal's one value protect nothing.
Value without_backups(Value files) {
  for (const std::string& path : files.names()) {
    if (path.ends_with(".bak")) files.erase(path);
  }
  return files;
}

}  // namespace

// Only one build is for the portal.
bool CloudStore::enabled() {
  return has_tag("web") && has_tag("crazygames");
}

// Whether a path lies below the root, and stays there.
bool CloudStore::valid_path(const std::string& path) {
  return path.starts_with(std::string(ROOT) + "/") && path.find('\\') == path.npos &&
         ("/" + path + "/").find("/../") == path.npos;
}

// Brings the page's part along and waits until it has loaded.
Task<Value> CloudStore::initialize() {
  if (!enabled()) co_return Object{{"ok", true}};
  if (state().ready) co_return access();
  host().page->evaluate(host().resources->read("src/platform/cloud_page.js").text.as_text());
  const int64_t end = host().clock->microseconds() + kLoadLimitMicroseconds;
  while (host().clock->microseconds() < end) {
    const std::string load = host().page->evaluate("VelmorSaveData.state");
    if (load == "ready") co_return take_up(ask_page("JSON.stringify(VelmorSaveData.value)"));
    if (load != "idle" && load != "loading") {
      co_return failure(host().page->evaluate("VelmorSaveData.error"));
    }
    co_await next_frame();
  }
  co_return failure("Loading saved progress timed out. Please check your connection and reload.");
}

// Asks the page whether the storage is still what this game knows.
Value CloudStore::access() {
  if (!state().ready) return failure("Saved progress has not finished loading.");
  const Value answer = ask_page("JSON.stringify(VelmorSaveData.check())");
  return answer.is_object() ? answer : failure("Saved progress could not be checked.");
}

// Answers from memory, whatever the page says.
bool CloudStore::exists(const std::string& path) {
  return state().files.has(path);
}

// Reads a file from memory.
Value CloudStore::read_text(const std::string& path) {
  const Value allowed = access();
  if (!allowed.flag("ok")) return allowed;
  if (const Value* text = state().files.find(path)) return Object{{"ok", true}, {"text", *text}};
  return Object{{"ok", false},
                {"error", "Save file is missing."},
                {"error_code", static_cast<int>(FileError::kNotFound)}};
}

// Changes a file in memory.
Value CloudStore::write_text(const std::string& path, const std::string& text) {
  const Value allowed = access();
  if (!allowed.flag("ok")) return allowed;
  if (!valid_path(path)) return failure("Invalid cloud save path.");
  state().files.set(path, text);
  state().changed = true;
  return Object{{"ok", true}};
}

// Forgets a file.
FileError CloudStore::remove(const std::string& path) {
  if (is_refused()) return FileError::kUnavailable;
  if (!state().files.erase(path)) return FileError::kNotFound;
  state().changed = true;
  return FileError::kNone;
}

// Moves a file to a name that is free.
FileError CloudStore::rename(const std::string& source, const std::string& target) {
  if (is_refused()) return FileError::kUnavailable;
  if (!valid_path(target) || exists(target)) return FileError::kAlreadyExists;
  if (!exists(source)) return FileError::kNotFound;
  state().files.set(target, state().files[source]);
  return remove(source);
}

// The portal sends saves to its servers in its own time, so nobody can confirm that.
Value CloudStore::describe() {
  return Object{{"mode", "crazygames_data"},
                {"persistent", true},
                {"completion_acknowledged", true},
                {"cloud_confirmed", false},
                {"message",
                 "Progress is stored through CrazyGames. Cloud synchronization is managed by the "
                 "platform."}};
}

// Packs all files into one value and hands it to the page. At the end of a long campaign the
// profile holds its run several times; then only the backups stay behind.
Value CloudStore::sync() {
  const Value allowed = access();
  if (!allowed.flag("ok")) return allowed;
  if (!state().changed) return accepted();
  Value packed = encode_snapshot(state().files);
  if (!packed.flag("ok")) packed = encode_snapshot(without_backups(state().files));
  if (!packed.flag("ok")) return packed;
  const std::string& value = packed.text("text");
  if (value != state().last_value) {
    const Value answer = ask_page("VelmorSaveData.write(" + Page::quoted(value) + ")");
    if (!answer.is_object()) return failure("CrazyGames did not accept this save.");
    if (!answer.flag("ok")) return answer;
    state().last_value = value;
  }
  state().changed = false;
  return accepted();
}

// Packs files, unless they have become too many for the portal.
Value CloudStore::encode_snapshot(const Value& files) {
  if (!files.is_object() || !are_valid(files)) return failure("Invalid cloud save file.");
  const std::string inner = Json::write_sorted(Object{{"files", files}});
  if (inner.size() > MAX_RAW_BYTES) {
    return failure("Saved progress is too large. The previous save is preserved.");
  }
  const std::string compressed = Gzip::compress(inner);
  if (compressed.empty()) return failure("Could not prepare saved progress.");
  std::string value = Json::write_sorted(Object{{"encoding", kEncoding},
                                                {"format", 1},
                                                {"payload", Base64::encode(compressed)},
                                                {"sha256", Sha256::hex(inner)}});
  if (value.size() > MAX_SDK_BYTES - kMeasuredAround) {
    return failure(
        "Saved progress exceeds the cloud storage budget. The previous save is preserved.");
  }
  const size_t size = value.size();
  return Object{{"ok", true},
                {"text", std::move(value)},
                {"raw_bytes", inner.size()},
                {"encoded_bytes", size}};
}

// Unpacks files and trusts nothing on the way.
Value CloudStore::decode_snapshot(const std::string& value) {
  if (value.empty()) return Object{{"ok", true}, {"files", Object{}}};
  if (value.size() > MAX_SDK_BYTES) return failure("Saved progress is too large to load safely.");
  const Value outer = Json::parse(value).value;
  if (outer["format"] != 1 || outer["encoding"] != kEncoding) {
    return failure("This save format is unsupported. Your saved progress has been preserved.");
  }
  if (!outer["payload"].is_text() || !outer["sha256"].is_text()) {
    return failure("Saved progress is damaged. Your saved progress has been preserved.");
  }
  const std::string compressed = Base64::decode(outer.text("payload"));
  if (compressed.empty()) return failure("Saved progress could not be decoded.");
  const std::string inner = Gzip::inflate(compressed, MAX_RAW_BYTES);
  if (inner.empty()) return failure("Saved progress could not be unpacked.");
  if (Sha256::hex(inner) != outer.text("sha256")) {
    return failure("Saved progress failed its integrity check.");
  }
  const Value files = Json::parse(inner).value["files"];
  if (!files.is_object()) return failure("Invalid saved progress.");
  if (!are_valid(files)) return failure("Invalid cloud save file.");
  return Object{{"ok", true}, {"files", files}};
}
