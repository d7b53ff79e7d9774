#pragma once

#include <string>

#include "core/value.h"
#include "services/content/content_db.h"

// Battles that the laboratory has fought in one go, and what came of each. A developer takes them
// home as a report, which holds everything, or as a table for a spreadsheet.
struct LabRun {
  std::string mode = "single";  // or "batch", "comparison", "consecutive"
  int64_t requested = 1;        // so many battles, unless somebody cancels
  bool cancelled = false;
  Value preset = Object{};  // the build that fought
  Value rows = Value::array();
  Value other_preset = Object{};  // the build that it is compared with
  Value other_rows = Value::array();
  Value chain;  // the encounters, where one battle follows from another

  // What `BattleLabService::fight` has answered, as a row: the battle's summary, or why there was
  // no battle.
  static Value row(const Value& fight, int64_t sample, int64_t step);

  Value report(const ContentDB& content) const;
  // Comma-separated, with the byte order mark by which spreadsheets know the encoding.
  std::string table() const;
};
