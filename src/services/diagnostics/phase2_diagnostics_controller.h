#pragma once

#include "core/task.h"
#include "core/value.h"
#include "services/commands/battle_session_service.h"
#include "services/content/content_db.h"
#include "services/content_checks/content_loader.h"
#include "services/saves/save_service.h"
#include "sim/rng/rng_golden_vectors.h"
#include "sim/rng/rng_service.h"

// Proves that battles repeat: one that never changes is fought twice, replayed at two speeds, and
// fought once more in a run that is saved and taken up again. It must show all that battles are
// made of.
class Phase2DiagnosticsController : public TaskOwner {
 public:
  static constexpr const char* FIXED_DIAGNOSTIC_SEED = RngGoldenVectors::FIXED_SEED;
  static constexpr const char* CONTENT_ROOT = ContentLoader::DEFAULT_ROOT;
  static constexpr const char* DIAGNOSTIC_STORAGE_ROOT = "phase2_diagnostics_schema_2";
  static constexpr const char* RUN_ID = "run-phase2-diagnostics";
  static constexpr const char* BATTLE_ID = "battle/phase-2/diagnostic/0001";
  static constexpr const char* ENCOUNTER_ID = "encounter_ch1_first_pursuer";

  ~Phase2DiagnosticsController() override { end_tasks(); }

  // {status, battle, replay, coverage, recovery, errors}. Without content or an input for the
  // battle there is nothing more to check; otherwise no check stops the others.
  Task<Value> run();

 private:
  Task<Value> check_recovery(Value request);

  ContentDB content_;
  SaveService save_service_{DIAGNOSTIC_STORAGE_ROOT};
  RngService rng_;
  BattleSessionService session_;
};
