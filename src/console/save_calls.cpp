/*
 * Makes the save, validation and storage functions callable from the console under texts such as
 * "SaveService.load". Registering runs none of them: add_save_calls hands their addresses, or
 * small lambdas, to the console, some with defaults for their last parameters. add_service_calls
 * does this once for each of three save services, so that they offer the same four functions under
 * their own names. The Argument specialisations, which turn enums into values, stand first because
 * the language wants a specialisation declared before its first use.
 */
#include "console/calls.h"
#include "console/kept_saves.h"
#include "core/is.h"
#include "platform/cloud_store.h"
#include "services/commands/run_bootstrap_service.h"
#include "services/saves/save_migrations.h"
#include "services/saves/state_factory.h"
#include "services/saves/wave2_run_state.h"
#include "services/saves/web_persistence_bridge.h"
#include "services/state_checks/state_validator.h"
#include "sim/rng/rng_service.h"

// A file's error is given by its number, 0 for none.
template <>
struct Argument<FileError> {
  // The enumerator's own number goes out, so renumbering FileError changes what callers have to
  // compare with.
  static Value write(FileError error) { return static_cast<int>(error); }
};

template <>
struct Argument<WebPersistenceBridge::PersistenceMode> {
  static Value write(WebPersistenceBridge::PersistenceMode mode) {
    // Indexed by the mode's number, so the order has to follow the enum: number 1 gives
    // "web_indexed_db". A new mode needs its name at the matching place, or the lookup reads past
    // the end.
    static constexpr const char* kNames[] = {"native_filesystem", "web_indexed_db",
                                             "web_session_only"};
    return kNames[static_cast<int>(mode)];
  }
};

namespace {

// Adds what every kind of save service can do.
template <class Service>
void add_service_calls(Console& console, const std::string& name) {
  // Joins the two names: "SaveService" and "load" become "SaveService.load". Calls that give no
  // defaults pass on an empty list.
  const auto add = [&](const char* function, auto call, std::vector<Value> defaults = {}) {
    console.add(name + "." + function, call, std::move(defaults));
  };
  // The plus turns the lambda into a plain function pointer with its parameter types written out.
  // That works only without captures, so the service has to come in as a parameter.
  add(
      "load", +[](Service& saves, std::string kind) { return saves.load(kind); });
  // The default belongs to the last parameter, injected_failure; kind and state have no default.
  add("save",
      +[](Service& saves, std::string kind, Value state, std::string injected_failure) {
        return saves.save(kind, state, injected_failure);
      },
      {""});
  // Unconfirmed unless the caller says otherwise, so that a confirmation is always given on
  // purpose.
  add("prepare_new_run_persistence",
      +[](Service& saves, bool confirmed) { return saves.prepare_new_run_persistence(confirmed); },
      {false});
  add(
      "inspect", +[](Service& saves, const std::string& kind) { return saves.inspect(kind); });
}

}  // namespace

void add_save_calls(Console& console) {
  // The defaults fill the last four parameters in their order: an empty object, the game version,
  // 0 and another empty object. A parameter added at the end of create_run_state needs a default
  // here too, or these move on to the wrong ones.
  console.add("StateFactory.create_run_state", &StateFactory::create_run_state,
              {Object{}, StateFactory::DEFAULT_GAME_VERSION, 0, Object{}});
  console.add("StateFactory.create_meta_state", &StateFactory::create_meta_state,
              {StateFactory::DEFAULT_GAME_VERSION});
  console.add("Wave2RunState.initialize", &Wave2RunState::initialize);
  console.add("SaveMigrations.migrate", &SaveMigrations::migrate);

  // Starting list for the validators' last parameter. It is const because several registrations
  // below share it and none may move it away.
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
  // Callers know these two as parts of StateValidator, but RngService and Is do the work, so a
  // change there changes what these names answer.
  console.add("StateValidator._is_stable_id", &RngService::is_valid_context_id);
  console.add("StateValidator._is_lower_hex", &Is::lower_hex);

  add_service_calls<SaveService>(console, "SaveService");
  // Of the three services, only this one also registers commands through add_commands.
  console.add_commands<SaveService>("SaveService");
  console.add("SaveService.persistence_self_test", &SaveService::persistence_self_test);
  console.add("SaveService.seal_run_checkpoint", &SaveService::seal_run_checkpoint, {""});
  console.add("SaveService._classify_candidates", &SaveService::_classify_candidates);
  console.add("SaveService._resolve_persistence_sync", &SaveService::_resolve_persistence_sync);
  add_service_calls<DailyCheckpointSaveService>(console, "DailyCheckpointSaveService");
  console.add("DailyCheckpointSaveService.checkpoint_info",
              &DailyCheckpointSaveService::checkpoint_info);
  console.add("DailyCheckpointSaveService.is_checkpoint_writing",
              &DailyCheckpointSaveService::is_checkpoint_writing);
  console.add("DailyCheckpointSaveService._is_day_start",
              &DailyCheckpointSaveService::_is_day_start);
  add_service_calls<ProfileSaveService>(console, "ProfileSaveService");
  console.add("ProfileSaveService._committed_checkpoint_matches",
              &ProfileSaveService::_committed_checkpoint_matches);
  // create_and_persist wants a pointer to the service, so the lambda takes a reference, like the
  // other service calls, and passes its address. The defaults start at development_seed: with only
  // run_id, content_version and content_hash given, the rest is "", false, 0 and an empty object.
  console.add("RunBootstrapService.create_and_persist",
              +[](SaveService& saves, std::string run_id, std::string content_version,
                  std::string content_hash, std::string development_seed, bool confirmed,
                  int64_t time_level, Value attribute_levels) {
                return RunBootstrapService::create_and_persist(
                    &saves, run_id, content_version, content_hash, development_seed, confirmed,
                    time_level, attribute_levels);
              },
              {"", false, 0, Object{}});

  console.add("WebPersistenceBridge.get_mode", &WebPersistenceBridge::get_mode);
  console.add("WebPersistenceBridge.has_persistence_completion_acknowledgement",
              &WebPersistenceBridge::has_persistence_completion_acknowledgement);
  console.add("WebPersistenceBridge.request_sync", &WebPersistenceBridge::request_sync);
  console.add("WebPersistenceBridge.yield_for_auto_sync_dispatch",
              &WebPersistenceBridge::yield_for_auto_sync_dispatch);
  console.add("WebPersistenceBridge.describe", &WebPersistenceBridge::describe);
  console.add("WebPersistenceBridge.can_survive_restart",
              &WebPersistenceBridge::can_survive_restart);
  // Takes the bridge's own constant, so that a changed timeout there holds for this call as well.
  console.add("WebPersistenceBridge.wait_for_persistence",
              &WebPersistenceBridge::wait_for_persistence,
              {WebPersistenceBridge::WEB_SYNC_TIMEOUT_MSEC});
  console.add("CloudStore.enabled", &CloudStore::enabled);
  console.add("CloudStore.valid_path", &CloudStore::valid_path);
  console.add("CloudStore.manages", &CloudStore::manages);
  console.add("CloudStore.initialize", &CloudStore::initialize);
  console.add("CloudStore.access", &CloudStore::access);
  console.add("CloudStore.exists", &CloudStore::exists);
  console.add("CloudStore.read_text", &CloudStore::read_text);
  console.add("CloudStore.write_text", &CloudStore::write_text);
  console.add("CloudStore.remove", &CloudStore::remove);
  console.add("CloudStore.rename", &CloudStore::rename);
  console.add("CloudStore.sync", &CloudStore::sync);
  console.add("CloudStore.describe", &CloudStore::describe);
  console.add("CloudStore.encode_snapshot", &CloudStore::encode_snapshot);
  console.add("CloudStore.decode_snapshot", &CloudStore::decode_snapshot);
}
