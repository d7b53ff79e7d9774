#pragma once

#include <string>
#include <string_view>

#include "core/faults.h"
#include "core/value.h"

// Examines a whole run or meta document before anything trusts it. Every check runs, and each that
// fails leaves a message.
//
// A run inside the meta document is examined like the run itself, and not again while it stays the
// same: a profile can hold three of them, and all are examined with each of its saves.
struct StateValidator {
  // The form of documents that this game writes.
  static constexpr int64_t SCHEMA_VERSION = 24;

  // {ok, errors, canonical_requires_rewrite}: the latter tells `CanonicalJson::with_checksum` that
  // it cannot take the document as it is.
  static Value validate(const std::string& kind, const Value& document);

  static void _validate_run(const Value& run, Value& errors);
  static void _validate_battle_record(const Value& record, const Value& run, Value& errors);
  static void _validate_rng_snapshot(const Value& snapshot, const std::string& path, Value& errors);
  static void _validate_meta(const Value& meta, Value& errors);
  static void _validate_cycle(const Value& cycle, Value& errors);
  static void _validate_campaign_transition(const Value& journal, const Value& cycle,
                                            Value& errors);
};
