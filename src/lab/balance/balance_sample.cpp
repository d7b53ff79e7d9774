#include "lab/balance/balance_sample.h"

#include "core/json.h"
#include "core/sha256.h"
#include "core/text_format.h"
#include "lab/balance/build_summary.h"
#include "services/builds/battle_input_builder.h"
#include "sim/battle/battle_simulator.h"
#include "sim/battle/simulation_check.h"

using TextFormat::concat;

namespace {

constexpr int64_t kMissingStat = -999999;
constexpr const char* kHashes[] = {"input_hash", "event_hash", "final_state_hash", "result_hash"};

// The first unit of a team of whom a field says this; nothing when there is none.
Value find_unit(const Value& team, const char* field, const std::string& text) {
  for (const Value& unit : team) {
    if (unit.text(field) == text) return unit;
  }
  return {};
}

// Raises one of several counts.
void add(Value& counts, const std::string& name, int64_t amount) {
  counts.set(name, counts.integer(name) + amount);
}

// What every row begins with.
Value row_of(const Value& build, int64_t index, const std::string& seed, const std::string& error) {
  return Object{{"valid", error.empty()},
                {"error", error},
                {"build_id", build["build_id"]},
                {"build_version", build["build_version"]},
                {"sample_index", index},
                {"seed", seed},
                {"prepared", build.flag("first_pursuer_prepared")}};
}

// Adds up the events of one battle, those of both sides.
struct EventCounts {
  explicit EventCounts(const Value& audited_build) : build(audited_build) {}

  // Counts what an event tells; most tell nothing here.
  void add_event(const Value& event) {
    const std::string& type = event.text("type");
    if (type == "direct_damage" || type == "status_damage") {
      add_damage(event, type == "direct_damage");
    } else if (type == "unit_summoned") {
      if (!event.flag("reinforcement")) summoned.push(event["unit_id"]);
    } else if (type == "skill_started") {
      add(skills, event.text_or("skill_id", "unknown"), 1);
    } else if (type == "healed") {
      healing += event.integer("actual");
    } else if (type == "phase_changed") {
      phase_two = phase_two || (event.text("unit_id") == BalanceSample::CAPTAIN_INSTANCE_ID &&
                                event.integer("phase") == 2);
    } else if (type == "unit_died") {
      add(deaths,
          concat({event.text_or("source_unit", "unknown"), "|",
                  event.text_or("damage_kind", "unknown")}),
          1);
    }
  }

  // Counts a blow or a wound, with what a shield took of it.
  void add_damage(const Value& event, bool is_direct) {
    const int64_t absorbed = event.integer("shield_absorbed");
    const int64_t amount = event.integer("hp_damage") + absorbed;
    const std::string category = BalanceSample::_damage_category(event, build, summoned);
    if (category != "other") add(damage, category, amount);
    shield_absorbed += absorbed;
    if (is_direct) {
      defense += event.integer("effective_defense");
      reduction += event.integer("damage_reduction_bp");
    } else if (event.text("kind") == "bleed") {
      bleeding += amount;
    }
  }

  const Value& build;
  Value summoned = Value::array();
  Value damage = BuildSummary::no_damage();
  Value skills = Object{};
  Value deaths = Object{};
  int64_t healing = 0;
  int64_t shield_absorbed = 0;
  int64_t defense = 0;
  int64_t reduction = 0;
  int64_t bleeding = 0;
  bool phase_two = false;
};

}  // namespace

// Stops at the first doubt.
Value BalanceSample::_run_sample(const ContentDB& content, const Value& bundle, const Value& build,
                                 int64_t index, bool replay) {
  const std::string& build_id = build.text("build_id");
  const std::string seed = _derive_seed(bundle.text("test_suite_id"), build_id, index);
  const auto refuse = [&](const std::string& error) {
    Value row = row_of(build, index, seed, error);
    row.set("victory", false);
    row.set("outcome", "invalid");
    for (const char* hash : kHashes) row.set(hash, "");
    return row;
  };

  const Value request =
      Object{{"battle_id", TextFormat::fill("battle/phase-3/%s/%04d", {build_id, index})},
             {"encounter_id", bundle["encounter_id"]},
             {"player_units", build["player_units"]},
             {"flags", Object{{"first_pursuer_prepared", build.flag("first_pursuer_prepared")}}}};
  RngService rng(seed);
  const Value built = BattleInputBuilder::build(content, request, rng);
  if (!built.flag("ok")) {
    return refuse("input build failed: " + built.text_or("error", "unknown"));
  }
  const Value input = built["battle_input"];
  std::string error = _verify_input(input, build);
  if (!error.empty()) return refuse(error);

  const Value simulation = BattleSimulator::simulate(input);
  error = _verify_result(input, simulation);
  if (!error.empty()) return refuse(error);
  if (replay && !_same_result(simulation, BattleSimulator::simulate(input))) {
    return refuse("same seed/input produced different outputs");
  }

  Value row = row_of(build, index, seed, "");
  for (const auto& [name, figure] : _analyze_sample(build, simulation).members()) {
    row.set(name, figure);
  }
  return row;
}

// Takes the first half of the hash.
std::string BalanceSample::_derive_seed(const std::string& suite_id, const std::string& build_id,
                                        int64_t index) {
  const std::string material = Json::write_canonical(Value::array({suite_id, build_id, index}));
  return RngService::canonicalize_run_seed(Sha256::hex(material).substr(0, 32));
}

// Compares every unit with what the audit has made of it.
std::string BalanceSample::_verify_input(const Value& input, const Value& build) {
  const Value fielded = input["teams"]["player"];
  if (fielded.size() != build["player_units"].size()) {
    return "builder/simulator input unit count mismatch";
  }
  for (const Value& wanted : build["player_units"]) {
    const std::string& id = wanted.text("stable_instance_id");
    const Value unit = find_unit(fielded, "instance_id", id);
    if (unit.is_null()) return "builder omitted " + id;
    if (unit["position"] != wanted["position"] ||
        (wanted.has("skill_ids") && unit["skill_priority"] != wanted["skill_ids"])) {
      return "builder changed formation or skills for " + id;
    }
    const Value stats = unit["stats"];
    for (const auto& [name, value] : wanted["combat_profile"]["final_stats"].members()) {
      if (stats.integer(name, kMissingStat) != value.as_int()) {
        return concat({"builder changed ", id, ".", name});
      }
    }
  }
  return "";
}

// Works out every hash again.
std::string BalanceSample::_verify_result(const Value& input, const Value& simulation) {
  const Value result = simulation["result"];
  if (!simulation.flag("ok")) {
    for (const Value& answer : {simulation, result}) {
      if (!answer.text("error").empty()) return answer.text("error");
    }
    return "simulation failed";
  }
  const std::string& code = result.text("code");
  if (code != "victory" && code != "defeat") return "battle did not reach victory or defeat";

  const std::string wrong = SimulationCheck::wrong_hash(input, simulation);
  return wrong.empty() ? "" : wrong + " mismatch";
}

// Two refusals are never the same result.
bool BalanceSample::_same_result(const Value& first, const Value& second) {
  return second.flag("ok") && SimulationCheck::agree(first, second);
}

// Puts what the events tell beside how the battle ended.
Value BalanceSample::_analyze_sample(const Value& build, const Value& simulation) {
  EventCounts counts(build);
  for (const Value& event : simulation["events"]) counts.add_event(event);
  int64_t all_damage = 0;
  for (const auto& [category, amount] : counts.damage.members()) all_damage += amount.as_int();

  const Value teams = simulation["final_state"]["teams"];
  Value prince = find_unit(teams["player"], "instance_id", PRINCE_INSTANCE_ID);
  if (prince.is_null()) prince = find_unit(teams["enemy"], "instance_id", PRINCE_INSTANCE_ID);
  const Value captain = find_unit(teams["enemy"], "definition_id", CAPTAIN_DEFINITION_ID);
  const Value result = simulation["result"];
  const Value metrics = simulation["metrics"];
  Value figures =
      Object{{"victory", result.text("code") == "victory" && result.text("winner") == "player"},
             {"outcome", result["code"]},
             {"action_opportunities", metrics.integer("action_opportunities")},
             {"event_count", metrics.integer("event_count")},
             {"rng_draws", metrics.integer("rng_draws_consumed")},
             {"prince_hp", prince["stats"].integer("hp")},
             {"captain_hp", captain["stats"].integer("hp")},
             {"healing", counts.healing},
             {"shield_absorbed", counts.shield_absorbed},
             {"defense_points_applied", counts.defense},
             {"defense_reduction_bp_sum", counts.reduction},
             {"bleed_damage", counts.bleeding},
             {"total_player_damage", all_damage},
             {"damage", counts.damage},
             {"skills", counts.skills},
             {"death_sources", counts.deaths},
             {"phase_two_entered", counts.phase_two}};
  for (const char* hash : kHashes) figures.set(hash, simulation[hash]);
  return figures;
}

// Counts a summon for itself, whoever called it.
std::string BalanceSample::_damage_category(const Value& event, const Value& build,
                                            const Value& summoned) {
  const std::string& source = event.text("source_unit");
  const std::string& owner = event.text("owner_unit");
  if (summoned.contains(event["source_unit"])) return "summon";
  if (owner == PRINCE_INSTANCE_ID || source == PRINCE_INSTANCE_ID) return "prince";
  for (const Value& unit : build["player_units"]) {
    const std::string& id = unit.text("stable_instance_id");
    if (id != source && id != owner) continue;
    for (const char* kind : {"partner", "hireling"}) {
      if (unit.text("unit_id").find(std::string(kind) + "_") != std::string::npos) return kind;
    }
  }
  return "other";
}
