#include <memory>

#include "console/calls.h"
#include "console/kept_content.h"
#include "console/kept_saves.h"
#include "services/battles/battle_playback_model.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/commands/battle_session_service.h"
#include "services/documents/expedition_skill_rules.h"

// The replay that all calls watch.
template <>
struct KeptObject<BattlePlaybackModel> {
  static BattlePlaybackModel& get() {
    static BattlePlaybackModel model;
    return model;
  }
};

namespace {

// Works in a session of its own, with the random streams where the run left them.
Task<Value> start_battle(SaveService& saves, const ContentDB& content, Value request, Value run) {
  if (run.empty()) run = (co_await saves.load("run"))["document"];
  RngService rng;
  rng.import_state(run["rng_streams"]);
  const auto session = std::make_unique<BattleSessionService>(&saves, &content, &rng);
  co_return co_await session->start_battle(request, run);
}

Task<Value> recover(SaveService& saves, Value run) {
  const auto session = std::make_unique<BattleSessionService>(&saves);
  co_return co_await session->recover(run);
}

Task<Value> acknowledge(SaveService& saves, std::string expected_battle_id) {
  const auto session = std::make_unique<BattleSessionService>(&saves);
  co_return co_await session->acknowledge(expected_battle_id);
}

void add_session_calls(Console& console) {
  console.add("BattleSessionService.start_battle", start_battle, {Object{}});
  console.add("BattleSessionService.recover", recover, {Object{}});
  console.add("BattleSessionService.acknowledge", acknowledge, {""});
  console.add("BattleSessionService._make_prepared_record", &BattleRecords::_make_prepared_record);
  console.add("BattleSessionService._make_resolved_record", &BattleRecords::_make_resolved_record);
  console.add("BattleSessionService._verify_resolved_record",
              &BattleRecords::_verify_resolved_record);
  console.add("BattleSessionService._normalize_battle_input",
              &BattleRecords::_normalize_battle_input);
  console.add("BattleSessionService._validate_input_snapshot",
              &BattleRecords::_validate_input_snapshot);
  console.add(
      "BattleSessionService._apply_rng_end_to_run", +[](Value& run, const Value& record) {
        return BattleRecords::_apply_rng_end_to_run(run, record);
      });
  console.add("BattleSessionService.apply_passive_charge_usage",
              &BattleRecords::apply_passive_charge_usage);
  console.add("BattleSessionService.archive_receipt", &BattleRecords::archive_receipt);
  console.add("BattleSessionService.compact_archive", &BattleRecords::compact_archive);
}

void add_playback_calls(Console& console) {
  using Model = BattlePlaybackModel;
  console.add("BattlePlaybackModel.load_resolved_record", &Model::load_resolved_record, {false});
  console.add("BattlePlaybackModel.restart", &Model::restart);
  console.add("BattlePlaybackModel.set_speed", &Model::set_speed);
  console.add("BattlePlaybackModel.get_speed", &Model::get_speed);
  console.add("BattlePlaybackModel.set_paused", &Model::set_paused);
  console.add("BattlePlaybackModel.toggle_paused", &Model::toggle_paused);
  console.add("BattlePlaybackModel.is_paused", &Model::is_paused);
  console.add("BattlePlaybackModel.is_complete", &Model::is_complete);
  console.add("BattlePlaybackModel.get_cursor", &Model::get_cursor);
  console.add("BattlePlaybackModel.unit_snapshot", &Model::unit_snapshot);
  console.add("BattlePlaybackModel.advance", &Model::advance, {true});
  console.add("BattlePlaybackModel.snapshot", &Model::snapshot);
  console.add("BattlePlaybackModel.presentation_snapshot", &Model::presentation_snapshot);
  console.add("BattlePlaybackModel.deterministic_snapshot", &Model::deterministic_snapshot);
  console.add("BattlePlaybackModel.playback_status", &Model::playback_status);
  console.add("BattlePlaybackModel.deterministic_hash", &Model::deterministic_hash);
  console.add("BattlePlaybackModel.processed_event_hash", &Model::processed_event_hash);
  console.add("BattlePlaybackModel.saved_final_state", &Model::saved_final_state);
  console.add("BattlePlaybackModel.saved_rng_end", &Model::saved_rng_end);
  console.add("BattlePlaybackModel.saved_hashes", &Model::saved_hashes);
  console.add("BattlePlaybackModel.classify_event", &Model::classify_event);
}

void add_rule_calls(Console& console) {
  console.add("BattleReviveRules.reward_amount", &BattleReviveRules::reward_amount);
  console.add("BattleReviveRules.milestone_xp", &BattleReviveRules::milestone_xp);
  console.add("BattleReviveRules.is_defeat", &BattleReviveRules::is_defeat);
  console.add("BattleReviveRules.fingerprint", &BattleReviveRules::fingerprint);
  console.add("BattleReviveRules.available", &BattleReviveRules::available);
  console.add("BattleReviveRules.prepare", &BattleReviveRules::prepare);

  console.add("ExpeditionSkillRules.empty", &ExpeditionSkillRules::empty);
  console.add(
      "ExpeditionSkillRules.initialize",
      +[](const ContentDB&, const RngService&, Value& exploration) {
        return ExpeditionSkillRules::initialize(exploration);
      });
  console.add("ExpeditionSkillRules.prepare", &ExpeditionSkillRules::prepare);
  console.add("ExpeditionSkillRules.prepared_id", &ExpeditionSkillRules::prepared_id);
  console.add("ExpeditionSkillRules.decorate_request", &ExpeditionSkillRules::decorate_request);
  console.add("ExpeditionSkillRules.consume", &ExpeditionSkillRules::consume);
  console.add("ExpeditionSkillRules.validate", &ExpeditionSkillRules::validate, {Value::array()});
}

}  // namespace

void add_battle_calls(Console& console) {
  console.add("BattleSimulator.simulate", &BattleSimulator::simulate);
  console.add("BattleSimulator.accept", &BattleSimulator::accept);
  add_session_calls(console);
  add_playback_calls(console);
  add_rule_calls(console);
}
