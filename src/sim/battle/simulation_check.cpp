/*
 * Recomputes the hashes of a simulation's parts to test those it states, and compares two
 * simulations by their hashes and the end of their random sequence.
 */
#include "sim/battle/simulation_check.h"

#include <algorithm>
#include <utility>

#include "core/canonical_json.h"

std::string SimulationCheck::wrong_hash(const Value& input, const Value& simulation) {
  Value content = input;
  // The hash can't cover the field that holds it, so that field is taken out of a copy first.
  content.erase("input_hash");
  const std::pair<const char*, Value> parts[] = {{"input_hash", content},
                                                 {"event_hash", simulation["events"]},
                                                 {"final_state_hash", simulation["final_state"]},
                                                 {"result_hash", simulation["result"]}};
  for (const auto& [name, part] : parts) {
    const std::string hash = CanonicalJson::hash(part);
    // A hash that the simulation doesn't state is looked up in the input. An empty computed hash
    // counts as wrong, even against an empty stated one.
    if (hash.empty() || hash != simulation.text_or(name, input.text(name))) return name;
  }
  return "";
}

bool SimulationCheck::agree(const Value& first, const Value& second) {
  constexpr const char* kOutcome[] = {"input_hash", "event_hash", "final_state_hash", "result_hash",
                                      "battle_rng_end"};
  return std::ranges::all_of(kOutcome,
                             [&](const char* part) { return first[part] == second[part]; });
}
