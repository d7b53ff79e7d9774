#pragma once

#include <array>
#include <string>

#include "core/value.h"
#include "sim/rng/rng_service.h"

// The record of a battle on its way through a run: prepared before it is fought, resolved after it,
// and at last a receipt among the run's finished battles.
//
// A failure is {ok: false, step, error}.
struct BattleRecords {
  static constexpr int64_t BATTLE_RECORD_SCHEMA_VERSION = 1;
  // The rules by which battles can be fought, also those that were saved long ago.
  static constexpr std::array<int64_t, 5> SUPPORTED_BATTLE_RULES = {1, 2, 3, 4, 5};
  // What the oldest battles were made with, which do not say it themselves.
  static constexpr int64_t BATTLE_RULES_VERSION = 3;
  static constexpr int64_t DEFAULT_EVENT_FORMAT_VERSION = 1;
  static constexpr const char* ARCHIVE_RECEIPT_KEY = "archived_receipt";

  // Whether no end could be found for the battle of a record. Older runs have another word for it.
  static bool has_failed(const Value& record);
  // Whether a battle's input or record can be fought by its rules.
  static bool has_supported_rules(const Value& battle);
  // The hash of a battle's input, which the input itself carries; "" when there can be none.
  static std::string _input_hash(Value battle_input);

  static Value _make_prepared_record(const Value& battle_input, const Value& run);
  // {ok, record} from what the simulator answered.
  static Value _make_resolved_record(const Value& prepared, const Value& response);
  // Whether a resolved record's parts are those whose hashes it names.
  static Value _verify_resolved_record(const Value& record);
  static Value _normalize_battle_input(const Value& battle_input);
  static Value _validate_input_snapshot(const Value& battle_input, const Value& run);

  // Takes the battle's stream over into the run's checkpoint, and into the live service if there is
  // one. False when that cannot be; the run may have changed then, and must not be saved.
  static bool _apply_rng_end_to_run(Value& run, const Value& record, RngService* rng = nullptr);
  // Notes which charges that last for a whole run the battle has used. True when there were any.
  static bool apply_passive_charge_usage(Value& chapter, const Value& record);

  static Value archive_receipt(const Value& record);
  // Keeps only receipts of the battles that nothing in the run points to any more. True when that
  // changed something.
  static bool compact_archive(Value& run);
};
