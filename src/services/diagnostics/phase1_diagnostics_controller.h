#pragma once

#include <string>

#include "core/task.h"
#include "core/value.h"
#include "services/saves/save_service.h"

// Proves what everything else stands on: the content is sound, random streams draw what they always
// drew, and documents are there again after a restart.
class Phase1DiagnosticsController : public TaskOwner {
 public:
  static constexpr const char* DIAGNOSTIC_STORAGE_ROOT = "phase1_diagnostics_schema_1";
  static constexpr const char* RUN_ID = "run-phase1-diagnostics";
  static constexpr const char* STREAM_CONTEXT = "diagnostic/phase-1";

  ~Phase1DiagnosticsController() override { end_tasks(); }

  // {status, content, rng, run, meta, persistence, errors}. Each time the saved run and the saved
  // profile count one more start. No check stops the others.
  Task<Value> run();

 private:
  Task<Value> keep(std::string kind, Value fresh);

  SaveService save_service_{DIAGNOSTIC_STORAGE_ROOT};
};
