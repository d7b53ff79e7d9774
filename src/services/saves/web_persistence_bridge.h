#pragma once

#include <cstdint>
#include <string>

#include "core/task.h"
#include "core/value.h"

// How safe the player's folder is. On a machine a closed file is written. In the browser the page
// brings the folder into its database some frames later, or cannot keep it beyond this visit. A
// second window on a machine cannot keep it either, as little as a second tab.
struct WebPersistenceBridge {
  enum class PersistenceMode { NATIVE_FILESYSTEM, WEB_INDEXED_DB, WEB_SESSION_ONLY };

  static constexpr int64_t WEB_SYNC_TIMEOUT_MSEC = 10000;
  // The version of the page's folder script whose promise the waiting below understands. A page
  // from before an update may still run an older one.
  static constexpr int PINNED_ENGINE_MAJOR = 1;
  static constexpr int PINNED_ENGINE_MINOR = 0;
  static constexpr int PINNED_ENGINE_PATCH = 0;

  static PersistenceMode get_mode();
  static bool can_survive_restart() { return get_mode() != PersistenceMode::WEB_SESSION_ONLY; }
  static bool has_persistence_completion_acknowledgement() {
    return get_mode() == PersistenceMode::NATIVE_FILESYSTEM;
  }
  // {mode, persistent, completion_acknowledged, message}, the message being for the player.
  static Value describe();
  // Why nothing of this visit lasts, for the player, where he can help it; otherwise "".
  static std::string hindrance();
  // Goes on with the folder itself, unless another window or tab still has it. What was played on
  // the copy stays behind.
  static Task<> take_over();

  // Asks the page to keep what has changed; false where that is not needed or not possible.
  static bool request_sync();
  // Asks for it, and gives the page the frames that it takes to begin.
  static Task<> yield_for_auto_sync_dispatch();
  // Waits until everything written so far would outlast a restart: {ok, status, mode, persistent,
  // completion_acknowledged}, with `error` when it would not.
  static Task<Value> wait_for_persistence(int64_t limit_msec = WEB_SYNC_TIMEOUT_MSEC);
};
