#include "services/saves/web_persistence_bridge.h"

#include <algorithm>
#include <string>

#include "core/borrowed_files.h"
#include "core/host.h"
#include "core/text_format.h"
#include "core/wait.h"
#include "services/text/player_text.h"

namespace {

using Mode = WebPersistenceBridge::PersistenceMode;

struct ModeFacts {
  const char* name;
  bool persistent;
  bool acknowledged;  // by itself, without waiting
  const char* message;
};
// In the order of PersistenceMode.
constexpr ModeFacts kModes[] = {
    {"native_filesystem", true, true, "text_code_service_web_persistence_bridge_508812f429bf"},
    {"web_indexed_db", true, false, "text_code_service_web_persistence_bridge_4c33bb901c2c"},
    {"web_session_only", false, false, "text_code_service_web_persistence_bridge_60950e399879"}};

constexpr char kElsewhere[] = "elsewhere";
// By the page's words for them.
constexpr struct {
  const char* name;
  const char* message;
} kHindrances[] = {{kElsewhere, "text_code_service_web_persistence_bridge_second_window"},
                   {"full", "text_code_service_web_persistence_bridge_full"},
                   {"late", "text_code_service_web_persistence_bridge_late"}};

// What holds in a mode.
const ModeFacts& facts(Mode mode) {
  return kModes[static_cast<int>(mode)];
}

Value answer(Mode mode, const std::string& status, const std::string& error = "") {
  Value answer = Object{{"ok", error.empty()},
                        {"status", status},
                        {"mode", facts(mode).name},
                        {"persistent", facts(mode).persistent},
                        {"completion_acknowledged", error.empty()}};
  if (!error.empty()) answer.set("error", error);
  if (error.find("QuotaExceeded") != error.npos) {
    answer.set("error_code", static_cast<int>(FileError::kDiskFull));
  }
  return answer;
}

// The version that the page's script must have.
std::string pinned_version(const char* separator) {
  return std::to_string(WebPersistenceBridge::PINNED_ENGINE_MAJOR) + separator +
         std::to_string(WebPersistenceBridge::PINNED_ENGINE_MINOR) + separator +
         std::to_string(WebPersistenceBridge::PINNED_ENGINE_PATCH);
}

// A global of the page in which one wait keeps how far it is. It goes with this object.
class Marker {
 public:
  Marker()
      : name_("__phase1_varen_" + pinned_version("") + "_fs_sync_" +
              std::to_string(host().clock->microseconds()) + "_" + std::to_string(++last_number_)) {
  }
  Marker(const Marker&) = delete;
  ~Marker() { host().page->evaluate("delete window[" + Page::quoted(name_) + "]"); }

  // Notes the page's current promise, so that only a later one counts. Gives "armed".
  std::string arm() const {
    return run(R"(
      if (typeof userFolder === 'undefined') return 'varen_os_unavailable';
      const before = userFolder.synced;
      if (!before || !before.then) return 'promise_unavailable';
      window[name] = {before, state: 'armed', error: ''};
      return 'armed';)");
  }

  // Follows the first promise that is another one. Gives "confirmed", or why not yet or never.
  std::string advance() const {
    return run(R"(
      if (typeof userFolder === 'undefined') return 'varen_os_unavailable';
      const marker = window[name];
      if (!marker) return 'marker_missing';
      if (marker.state === 'failed') return 'failed:' + marker.error;
      if (marker.state !== 'armed') return marker.state;
      const current = userFolder.synced;
      if (!current || !current.then) return 'promise_unavailable';
      if (current === marker.before) return 'waiting_for_new_promise';
      const end = (error) => {
        marker.state = error ? 'failed' : 'confirmed';
        marker.error = error ? String(error) : '';
      };
      marker.state = 'pending';
      current.then(end, (reason) => end(reason || 'rejected'));
      return 'pending';)");
  }

  // Gives the last state, with its error.
  std::string read() const {
    return run(R"(
      const marker = window[name];
      return marker ? marker.state + (marker.error && ':' + marker.error) : 'marker_missing';)");
  }

 private:
  // Evaluates the body of a function that knows the marker's name.
  std::string run(const std::string& body) const {
    return host().page->evaluate("(function(name) { try {" + body +
                                 "} catch (error) { return 'internal_error:' + error; } })(" +
                                 Page::quoted(name_) + ")");
  }

  static inline int last_number_ = 0;
  std::string name_;
};

// Judges the page's answer to `advance`; "" while the wait goes on.
std::string status_for(const std::string& state) {
  if (state == "confirmed") return "indexed_db_sync_confirmed";
  if (state.starts_with("failed:") || state.starts_with("internal_error:")) {
    return "indexed_db_sync_failed";
  }
  const bool goes_on = state == "pending" || state == "waiting_for_new_promise";
  return goes_on ? "" : "internal_sync_unavailable";
}

}  // namespace

// Asks the page each time, since only it knows.
Mode WebPersistenceBridge::get_mode() {
  if (!has_tag("web")) {
    return host().user_files->outlast_the_visit() ? Mode::NATIVE_FILESYSTEM
                                                  : Mode::WEB_SESSION_ONLY;
  }
  return host().page->evaluate("userFolder.persistent") == "true" ? Mode::WEB_INDEXED_DB
                                                                  : Mode::WEB_SESSION_ONLY;
}

Value WebPersistenceBridge::describe() {
  const ModeFacts& mode = facts(get_mode());
  const std::string reason = hindrance();
  return Object{{"mode", mode.name},
                {"persistent", mode.persistent},
                {"completion_acknowledged", mode.acknowledged},
                {"message", PlayerText::text(reason.empty() ? mode.message : reason)}};
}

std::string WebPersistenceBridge::hindrance() {
  if (can_survive_restart()) return "";
  const std::string told =
      has_tag("web") ? host().page->evaluate("userFolder.hindrance") : kElsewhere;
  for (const auto& [name, message] : kHindrances) {
    if (told == name) return message;
  }
  return "";
}

// The page begins anew if it gets the folder, so that nothing of what this one knows is left.
Task<> WebPersistenceBridge::take_over() {
  if (can_survive_restart()) co_return;
  if (!has_tag("web")) {
    auto* const copy = dynamic_cast<BorrowedFiles*>(host().user_files);
    if (copy) host().user_files = &copy->claim();
    co_return;
  }
  host().page->evaluate("userFolder.takeOver()");
  while (host().page->evaluate("userFolder.isTaking") == "true") co_await next_frame();
}

// The page begins in a later frame.
bool WebPersistenceBridge::request_sync() {
  return get_mode() == Mode::WEB_INDEXED_DB &&
         host().page->evaluate("userFolder.synchronize(), true") == "true";
}

// Two frames are enough for the page to begin.
Task<> WebPersistenceBridge::yield_for_auto_sync_dispatch() {
  if (get_mode() != Mode::WEB_INDEXED_DB) co_return;
  request_sync();
  co_await next_frame();
  co_await next_frame();
}

// Only a synchronisation that begins after the request counts.
Task<Value> WebPersistenceBridge::wait_for_persistence(int64_t limit_msec) {
  const Mode mode = get_mode();
  if (mode == Mode::NATIVE_FILESYSTEM) co_return answer(mode, "native_write_closed");
  if (mode == Mode::WEB_SESSION_ONLY) {
    co_return answer(mode, "web_session_only",
                     "IndexedDB persistence is unavailable; the player's folder lasts only for "
                     "this session");
  }
  if (limit_msec <= 0) {
    co_return answer(mode, "invalid_timeout", "Web persistence timeout must be positive");
  }
  if (host().page->evaluate("userFolder.version") != pinned_version(".")) {
    co_return answer(mode, "unsupported_engine_version",
                     "waiting for IndexedDB needs version " + pinned_version(".") +
                         " of the page's folder script");
  }
  if (!request_sync()) {
    co_return answer(mode, "javascript_bridge_unavailable",
                     "the page cannot be asked to synchronise");
  }

  const Marker marker;
  const std::string armed = marker.arm();
  if (armed != "armed") co_return answer(mode, "internal_sync_unavailable", armed);
  // A hidden page has no frames and may not have stored anything yet, so that time hardly counts.
  constexpr int64_t kLongestFrame = 500000;
  Clock& clock = *host().clock;
  int64_t last_frame = clock.microseconds();
  for (int64_t waited = 0; waited < limit_msec * 1000;) {
    co_await next_frame();
    waited += std::min(clock.microseconds() - last_frame, kLongestFrame);
    last_frame = clock.microseconds();
    const std::string state = marker.advance();
    const std::string status = status_for(state);
    if (status == "indexed_db_sync_confirmed") {
      Value confirmed = answer(mode, status);
      confirmed.set("engine_contract", "userFolder.synced of version " + pinned_version("."));
      co_return confirmed;
    }
    if (!status.empty()) co_return answer(mode, status, state);
  }
  co_return answer(mode, "indexed_db_sync_timeout",
                   TextFormat::fill("IndexedDB sync was not confirmed within %d ms (state: %s)",
                                    {limit_msec, marker.read()}));
}
