/*
 * Sets up a run that the player can begin, already stored. One task takes the steps in order: it
 * passes the gate of the save service, settles the seed, builds the state and saves it. A refusal
 * at one step ends the task before the next, so a caller that sees `ok` holds a run that the
 * service has accepted.
 */
#include "services/commands/run_bootstrap_service.h"

#include "core/failure.h"
#include "services/saves/state_factory.h"
#include "sim/rng/rng_service.h"

// Asks first, so that nothing is made that could not be kept.
Task<Value> RunBootstrapService::create_and_persist(
    SaveService* save_service, std::string run_id, std::string content_version,
    std::string content_hash, std::string development_seed, bool session_only_risk_confirmed,
    int64_t meta_time_level, Value meta_attribute_levels) {
  if (!save_service) co_return step_failure("bootstrap", "SaveService is required");
  const Value gate =
      co_await save_service->prepare_new_run_persistence(session_only_risk_confirmed);
  if (!gate.flag("ok")) co_return gate;
  // Without a development seed one is generated, and a given one is brought into canonical form.
  // An empty result of either way is refused below, before a state is built on it.
  const std::string seed = development_seed.empty()
                               ? RngService::generate_secure_run_seed()
                               : RngService::canonicalize_run_seed(development_seed);
  if (seed.empty()) co_return step_failure("seed", "could not create a canonical 128-bit run seed");

  const Value run = StateFactory::create_run_state(
      run_id, content_version, content_hash, seed, RngService::RNG_RULES_VERSION, Object{},
      StateFactory::DEFAULT_GAME_VERSION, meta_time_level, meta_attribute_levels);
  const Value saved = co_await save_service->save("run", run);
  if (!saved.flag("ok")) co_return saved;
  co_return Object{{"ok", true},
                   {"step", "persisted_before_use"},
                   {"run_seed", seed},
                   {"generation", saved.integer("generation")},
                   {"document", saved["document"]},
                   {"sync", saved["sync"].as_object()},
                   {"persistence_gate", gate}};
}
