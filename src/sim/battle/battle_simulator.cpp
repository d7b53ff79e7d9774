#include "sim/battle/battle_simulator.h"

#include <string>

#include "core/canonical_json.h"
#include "core/text_format.h"
#include "sim/battle/battle.h"
#include "sim/battle/battle_acceptance.h"
#include "sim/battle/turns.h"

using battles::Battle;
using battles::Failure;
using battles::Outcome;
using battles::Team;

namespace {

// Hashes an input without the hash that it may carry, and compares the two.
Failure check_hash(const Value& input, std::string& hash) {
  Value content = input;
  content.erase("input_hash");
  hash = CanonicalJson::hash(content);
  if (hash.empty()) return {"input_hash", CanonicalJson::encode(content).text("error")};
  if (input.has("input_hash") && TextFormat::lowercase(input["input_hash"].to_text()) != hash) {
    return {"input_hash", "input hash mismatch"};
  }
  return {};
}

// Takes the battle's generator up where its document left it.
Failure restore_rng(const Value& start, Xoshiro128SS& rng) {
  const auto refuse = [](const char* error) { return Failure{"battle_rng_start", error}; };
  if (start["algorithm"].to_text() != Xoshiro128SS::ALGORITHM_ID) {
    return refuse("unsupported RNG algorithm");
  }
  const int64_t draws = start.integer("raw_draw_count", -1);
  if (draws < 0) return refuse("raw_draw_count must be non-negative");
  const Value state = start["state"];
  if (!state.is_array()) return refuse("state must be an array");
  const bool restored =
      state[0].is_text() ? rng.restore_state_hex(state, draws) : rng.restore_state(state, draws);
  return restored ? Failure{} : refuse("invalid xoshiro128** state");
}

// What is wrong with an input; when nothing is, the generator stands where the battle begins.
Failure check_input(const Value& input, std::string& hash, Xoshiro128SS& rng) {
  Failure failure = check_hash(input, hash);
  if (!failure) failure = battles::accept_input(input);
  return failure ? failure : restore_rng(input["battle_rng_start"], rng);
}

const char* name_of(Outcome outcome) {
  if (outcome == Outcome::kVictory) return "victory";
  return outcome == Outcome::kDefeat ? "defeat" : "simulation_failed";
}

Value write_result(const char* code, const Value& winner, const Failure& failure) {
  const std::string_view name = code;
  Value result = Object{{"code", code},
                        {"winner", winner},
                        {"error_path", failure.path},
                        {"error", failure.error},
                        {"restore_prebattle_snapshot", name != "victory" && name != "defeat"},
                        {"grant_rewards", name == "victory"}};
  if (name == "simulation_failed") result.set("apply_hp_penalty", false);
  return result;
}

Value write_state(const Value& battle_id, const char* result, const Value& winner,
                  const Value& flags, const Value& teams, int64_t action_opportunities) {
  return Object{{"battle_id", battle_id}, {"result", result},
                {"winner", winner},       {"flags", flags},
                {"teams", teams},         {"action_opportunities", action_opportunities}};
}

Value write_metrics(int64_t opportunities, int64_t without_change, size_t events, int64_t draws) {
  return Object{{"action_opportunities", opportunities},
                {"no_hp_change_opportunities", without_change},
                {"event_count", events},
                {"rng_draws_consumed", draws}};
}

Value write_teams(const Battle& battle) {
  Value teams = Object{};
  for (const Team team : {Team::kPlayer, Team::kEnemy}) {
    Value states = Value::array();
    for (const battles::Unit* unit : battle.roster(team)) states.push(unit->public_state());
    teams.set(battles::name_of(team).as_text(), states);
  }
  return teams;
}

// Adds the older names under which some readers know parts of an answer.
void add_aliases(Value& response) {
  Value summary = response["result"];
  for (const auto& [name, value] : response["metrics"].members()) summary.set(name, value);
  response.set("sequence", response["events"]);
  response.set("summary", summary);
  response.set("rng_end", response["battle_rng_end"]);
  response.set("input_sha256", response["input_hash"]);
  response.set("event_sha256", response["event_hash"]);
  response.set("final_sha256", response["final_state_hash"]);
  response.set("result_sha256", response["result_hash"]);
}

// The answer to an input that cannot be fought, or whose battle cannot be written down.
Value refuse(const Value& input, const Failure& failure, const std::string& input_hash) {
  const std::string battle_id = input["battle_id"].to_text();
  const Value teams = Object{{"player", Value::array()}, {"enemy", Value::array()}};
  const Value events = Value::array();
  const Value state = write_state(battle_id, "invalid_input", "", Object{}, teams, 0);
  const Value result = write_result("invalid_input", "", failure);
  Value response =
      Object{{"ok", false},
             {"error_path", failure.path},
             {"error", failure.error},
             {"battle_input_schema_version", input.integer("battle_input_schema_version")},
             {"battle_rules_version", input.integer("battle_rules_version")},
             {"event_format_version", input.integer("event_format_version")},
             {"battle_id", battle_id},
             {"content_version", input["content_version"].to_text()},
             {"content_hash", input["content_hash"].to_text()},
             {"events", events},
             {"final_state", state},
             {"result", result},
             {"battle_rng_end", Object{}},
             {"input_hash", input_hash},
             {"event_hash", CanonicalJson::hash(events)},
             {"final_state_hash", CanonicalJson::hash(state)},
             {"result_hash", CanonicalJson::hash(result)},
             {"metrics", write_metrics(0, 0, 0, 0)}};
  add_aliases(response);
  return response;
}

}  // namespace

Value BattleSimulator::simulate(const Value& input) {
  std::string input_hash;
  Xoshiro128SS rng;
  if (const Failure failure = check_input(input, input_hash, rng)) {
    return refuse(input, failure, input_hash);
  }

  Battle battle(input, rng);
  battles::run_battle(battle);

  const char* code = name_of(battle.outcome);
  const Value state = write_state(battle.id, code, battle.winner, battle.flags, write_teams(battle),
                                  battle.action_opportunities);
  const std::string event_hash = CanonicalJson::hash(battle.events);
  const std::string state_hash = CanonicalJson::hash(state);
  if (event_hash.empty() || state_hash.empty()) {
    return refuse(input, {"output_hash", "failed to hash battle output"}, input_hash);
  }
  const Value result = write_result(code, battle.winner, battle.failure);
  Value response = Object{
      {"ok", battle.outcome != Outcome::kFailed},
      {"battle_input_schema_version", BATTLE_INPUT_SCHEMA_VERSION},
      {"battle_rules_version", battle.rules_version},
      {"event_format_version", EVENT_FORMAT_VERSION},
      {"battle_id", battle.id},
      {"content_version", input["content_version"]},
      {"content_hash", battle.content_hash},
      {"events", battle.events},
      {"final_state", state},
      {"result", result},
      {"battle_rng_end", battle.rng.snapshot()},
      {"input_hash", input_hash},
      {"event_hash", event_hash},
      {"final_state_hash", state_hash},
      {"result_hash", CanonicalJson::hash(result)},
      {"metrics", write_metrics(battle.action_opportunities, battle.no_hp_change_opportunities,
                                battle.events.size(),
                                battle.rng.get_raw_draw_count() - rng.get_raw_draw_count())}};
  add_aliases(response);
  return response;
}

Value BattleSimulator::accept(const Value& input) {
  std::string hash;
  Xoshiro128SS rng;
  const Failure failure = check_input(input, hash, rng);
  if (!failure) return Object{{"ok", true}};
  return Object{{"ok", false}, {"path", failure.path}, {"error", failure.error}};
}
