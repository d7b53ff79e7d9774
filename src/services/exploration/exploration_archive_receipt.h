#pragma once

#include <string>

#include "core/value.h"

// What a run keeps of an expedition that is over: how it went and what was there, without the
// floors.
struct ExplorationArchiveReceipt {
  static constexpr int64_t VERSION = 1;

  static Value from_exploration(const Value& exploration, const std::string& outcome);
  // These make receipts of the full records of older saves.
  static Value floor_receipt(const Value& floor);
  static Value receipt(const Value& record);
  // True when the run held any such record.
  static bool compact_run(Value& run);
};
