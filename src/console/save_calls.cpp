#include "console/calls.h"
#include "core/is.h"
#include "services/saves/save_migrations.h"
#include "services/saves/state_factory.h"
#include "services/saves/state_validator.h"
#include "services/saves/wave2_run_state.h"
#include "sim/rng/rng_service.h"

void add_save_calls(Console& console) {
  console.add("StateFactory.create_run_state", &StateFactory::create_run_state,
              {Object{}, StateFactory::DEFAULT_GAME_VERSION, 0, Object{}});
  console.add("StateFactory.create_meta_state", &StateFactory::create_meta_state,
              {StateFactory::DEFAULT_GAME_VERSION});
  console.add("Wave2RunState.initialize", &Wave2RunState::initialize);
  console.add("SaveMigrations.migrate", &SaveMigrations::migrate);

  const std::vector<Value> no_errors = {Value::array()};
  console.add("StateValidator.validate", &StateValidator::validate);
  console.add("StateValidator._validate_run", &StateValidator::_validate_run, no_errors);
  console.add("StateValidator._validate_battle_record", &StateValidator::_validate_battle_record,
              no_errors);
  console.add("StateValidator._validate_rng_snapshot", &StateValidator::_validate_rng_snapshot,
              no_errors);
  console.add("StateValidator._validate_meta", &StateValidator::_validate_meta, no_errors);
  console.add("StateValidator._validate_cycle", &StateValidator::_validate_cycle, no_errors);
  console.add("StateValidator._validate_campaign_transition",
              &StateValidator::_validate_campaign_transition, no_errors);
  console.add("StateValidator._is_stable_id", &RngService::is_valid_context_id);
  console.add("StateValidator._is_lower_hex", &Is::lower_hex);
}
