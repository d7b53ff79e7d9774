#pragma once

#include <cstdint>
#include <string>

#include "core/file_error.h"
#include "core/task.h"
#include "core/value.h"

// The saves of a player on the CrazyGames portal. There no file is written: all of them are kept in
// memory and go, packed into one value, to the portal's storage at each `sync`.
//
// Everything but `exists` first asks the page whether the storage is still this player's. Failures
// are {ok: false, error}, the error being for the player.
struct CloudStore {
  // Where all saves of the game lie.
  static constexpr const char* ROOT = "phase5_diagnostics";
  static constexpr size_t MAX_RAW_BYTES = 16 * 1024 * 1024;
  static constexpr size_t MAX_SDK_BYTES = 950000;

  // Whether this build is for the portal.
  static bool enabled();
  static bool valid_path(const std::string& path);
  static bool manages(const std::string& path) { return enabled() && valid_path(path); }

  // Loads the player's saves before anything else happens.
  static Task<Value> initialize();
  static Value access();

  static bool exists(const std::string& path);
  static Value read_text(const std::string& path);
  static Value write_text(const std::string& path, const std::string& text);
  static FileError remove(const std::string& path);
  static FileError rename(const std::string& source, const std::string& target);

  static Value describe();
  // Sends what has changed, if anything has.
  static Value sync();

  // {ok, text, raw_bytes, encoded_bytes} of {path: text}. Equal files give equal texts.
  static Value encode_snapshot(const Value& files);
  // {ok, files}
  static Value decode_snapshot(const std::string& value);
};
