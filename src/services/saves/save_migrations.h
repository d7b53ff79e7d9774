#pragma once

#include <string>

#include "core/value.h"
#include "services/state_checks/state_validator.h"

// Brings documents that older versions of the game have saved to the current form.
//
// Each step changes only what came with its version; what a step resets, the version reset too.
struct SaveMigrations {
  static constexpr int64_t CURRENT_SCHEMA_VERSION = StateValidator::SCHEMA_VERSION;

  // {ok, document, migrated, from_version, to_version}, or {ok: false, readonly, error}: `readonly`
  // for a document of a newer version, which must stay as it is.
  static Value migrate(const std::string& kind, const Value& source);
  static Value _failure(const std::string& error);
};
