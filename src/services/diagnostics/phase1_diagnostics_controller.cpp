#include "services/diagnostics/phase1_diagnostics_controller.h"

#include "services/content/content_db.h"
#include "services/content_checks/content_loader.h"
#include "services/diagnostics/content_faults.h"
#include "services/saves/state_factory.h"
#include "sim/rng/rng_golden_vectors.h"
#include "sim/rng/rng_service.h"

namespace {

constexpr char kCounter[] = "diagnostic_boot_count";

// A run whose checkpoint holds every stream that there is.
Value fresh_run(const Value& content) {
  RngService rng(RngGoldenVectors::FIXED_SEED);
  for (const std::string& name : RngService::KNOWN_STREAM_NAMES) {
    rng.get_stream(name, Phase1DiagnosticsController::STREAM_CONTEXT);
  }
  return StateFactory::create_run_state(Phase1DiagnosticsController::RUN_ID,
                                        content.text("content_version"),
                                        content.text("content_hash"), rng.get_run_seed(),
                                        RngService::RNG_RULES_VERSION, rng.export_state());
}

// Counts one more start in a run or a profile.
void count_start(Value& document) {
  if (document.text("state_kind") == "run") {
    const int64_t starts = document["generated_results"].integer(kCounter);
    document.set("generated_results", kCounter, starts + 1);
  } else {
    const int64_t starts = document["permanent_state"]["values"].integer(kCounter);
    document.set("permanent_state", "values", kCounter, starts + 1);
  }
}

}  // namespace

Task<Value> Phase1DiagnosticsController::run() {
  ContentDB database;
  const Value content = ContentLoader::load_from_root(database);
  Value errors = content_faults(content);

  const Value golden = RngGoldenVectors::verify();
  if (!golden.flag("ok")) errors.push("RNG · frozen core or derivation golden mismatch");

  const Value storage = co_await save_service_.persistence_self_test();
  if (!storage.flag("ok")) {
    errors.push("PERSISTENCE · " + storage.text_or("error", "self-test failed"));
  }
  const Value run = co_await keep("run", fresh_run(content));
  if (!run.flag("ok")) errors.push("RUN SAVE · " + run.text_or("error", "save failed"));
  const Value meta = co_await keep("meta", StateFactory::create_meta_state());
  if (!meta.flag("ok")) errors.push("META SAVE · " + meta.text_or("error", "save failed"));

  co_return Object{{"status", errors.empty() ? "PASS" : "FAIL"},
                   {"content", content},
                   {"rng", golden},
                   {"run", save_service_.inspect("run")},
                   {"meta", save_service_.inspect("meta")},
                   {"persistence", storage},
                   {"errors", errors}};
}

// Saves the document of an earlier start again, or else a fresh one, with this start counted in it.
Task<Value> Phase1DiagnosticsController::keep(std::string kind, Value fresh) {
  const Value loaded = co_await save_service_.load(kind);
  Value document = loaded.flag("ok") ? loaded["document"] : fresh;
  count_start(document);
  co_return co_await save_service_.save(kind, document);
}
