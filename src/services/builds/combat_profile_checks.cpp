/*
 * Examines a finished combat profile and stops at the first fault. The profile as a whole is
 * tested for executable values and for its set of fields, and then each part goes to its own
 * check, with the statuses and the single modifiers handed to other validators. Within the stats,
 * kinds are tested before bounds, so the comparisons work on real integers. negative_stat can also
 * be asked on its own, since it needs no path and answers with a name instead of a fault.
 */
#include "services/builds/combat_profile_checks.h"

#include <algorithm>
#include <string>

#include "services/builds/frozen_records.h"
#include "services/builds/initial_statuses.h"
#include "services/builds/modifier_checks.h"
#include "sim/battle/stats.h"

using std::string_view;

namespace {

constexpr auto& fault_at = FrozenRecords::fault;

constexpr auto& kStats = battles::Stats::kCanonical;
constexpr int64_t kNewestRules = 5;
// The list serves twice, as the fields that are allowed and as the fields that are required, so a
// profile can leave none of them out.
constexpr WordList COMBAT_PROFILE_FIELDS = {"battle_rules_version",  "final_stats",
                                            "initial_statuses",      "initial_cooldowns",
                                            "initial_passive_state", "modifiers"};
// The stats that can be penalties.
constexpr WordList kSignedStats = {"extra_speed_bp", "damage_bonus_bp", "physical_damage_bonus_bp",
                                   "magic_damage_bonus_bp", "bleed_damage_bonus_bp"};

// The prince's stats, complete and within their bounds.
RuleResult check_stats(const Value& stats, string_view path) {
  if (!stats.is_object()) return fault_at(path, {}, "Final stats must be an object.");
  // The vector is built on the first call and used again by later ones.
  static const std::vector<string_view> known(kStats.begin(), kStats.end());
  RuleResult fault = FrozenRecords::_validate_exact_keys(stats, known, path);
  if (!fault.ok) return fault;
  // The walk goes over the canonical names and not over what was given, so a missing stat is found
  // here too.
  for (const string_view stat : kStats) {
    if (!stats[stat].is_int()) {
      return fault_at(path, stat, "Every canonical final stat must be an integer.");
    }
    if (!FrozenRecords::is_whole(stats[stat])) {
      return fault_at(path, stat, "Final stat exceeds the canonical safe integer range.");
    }
  }
  // By now each stat is known to be an integer, so a negative answer comes from a real value.
  const string_view negative = CombatProfileChecks::negative_stat(stats);
  if (!negative.empty()) return fault_at(path, negative, "Final stat cannot be negative.");
  // Health of 0 is refused, and so is 101 with a maximum of 100. It follows that max_hp is at
  // least 1.
  if (stats.integer("hp") < 1 || stats.integer("hp") > stats.integer("max_hp")) {
    return fault_at(path, "hp", "Final HP must be within 1..max_hp.");
  }
  return {};
}

// For how many actions each skill is not ready yet.
RuleResult check_cooldowns(const Value& cooldowns, string_view path) {
  if (!cooldowns.is_object()) return fault_at(path, {}, "Initial cooldowns must be an object.");
  for (const auto& [skill, remaining] : cooldowns.members()) {
    // Zero is allowed and means that the skill is ready at once.
    if (!skill.empty() && FrozenRecords::is_whole(remaining, 0)) continue;
    return fault_at(
        path, skill,
        "Initial cooldowns require non-empty skill IDs and non-negative integer values.");
  }
  return {};
}

// What his passives have counted so far.
RuleResult check_passive_state(const Value& state, string_view path) {
  if (!state.is_object()) return fault_at(path, {}, "Initial passive state must be an object.");
  for (const auto& [key, value] : state.members()) {
    // Texts and fractions are refused, as is a value without a name.
    if (key.empty() || !(value.is_int() || value.is_bool())) {
      return fault_at(path, key,
                      "Passive state values must be deterministic integers or Booleans.");
    }
    if (value.as_int() < 0) {
      return fault_at(path, key, "Passive state counters cannot be negative.");
    }
    // Booleans are left out of the range test, which is there for counters.
    if (value.is_int() && !FrozenRecords::is_whole(value)) {
      return fault_at(path, key, "Passive state counter exceeds the canonical safe integer range.");
    }
  }
  return {};
}

// All that his build does in battles.
RuleResult check_modifiers(const Value& modifiers, string_view path) {
  if (!modifiers.is_array()) return fault_at(path, {}, "Combat modifiers must be an array.");
  std::vector<string_view> ids;
  for (size_t i = 0; i < modifiers.size(); ++i) {
    const std::string place = FrozenRecords::element_of(path, {}, i);
    const Value& modifier = *modifiers.find_at(i);
    RuleResult fault = ModifierChecks::_validate_modifier(modifier, place);
    if (!fault.ok) return fault;
    const std::string& id = modifier.text("instance_id");
    // An id is compared with those of the modifiers before it, so of two equal ones the later is
    // told. The list holds views into the modifiers, which last for the whole call.
    if (std::ranges::count(ids, id) > 0) {
      return fault_at(place, "instance_id", "Combat modifier instance IDs must be unique.");
    }
    ids.push_back(id);
  }
  return {};
}

}  // namespace

// Examines the parts only once all of them are there.
RuleResult CombatProfileChecks::_validate_combat_profile(const Value& value, string_view path) {
  if (!value.is_object()) return fault_at(path, {}, "Combat profile must be an object.");
  // The test for executable values comes before the two tests of the fields, and each of these
  // runs only while no fault has been found.
  RuleResult fault = FrozenRecords::_validate_no_executable_value(value, path);
  if (fault.ok) fault = FrozenRecords::_validate_exact_keys(value, COMBAT_PROFILE_FIELDS, path);
  if (fault.ok) {
    fault = FrozenRecords::require_fields(value, COMBAT_PROFILE_FIELDS, path,
                                          "Required combat profile field is missing.");
  }
  if (!fault.ok) return fault;
  // The range begins lower than the one for requests, which starts at 3, so a profile may also
  // name version 1 or 2.
  if (!FrozenRecords::is_whole(value["battle_rules_version"], 1, kNewestRules)) {
    return fault_at(
        path, "battle_rules_version",
        "Combat profile must use a supported integer battle rules version (1, 2 or 3).");
  }
  // Unlike the optional parts of a unit request, these have been proved present, so none is
  // skipped.
  const std::pair<string_view, RuleResult (*)(const Value&, string_view)> parts[] = {
      {"final_stats", &check_stats},
      {"initial_statuses", &InitialStatuses::_validate_initial_statuses},
      {"initial_cooldowns", &check_cooldowns},
      {"initial_passive_state", &check_passive_state},
      {"modifiers", &check_modifiers}};
  for (const auto& [field, check] : parts) {
    fault = check(value[field], fault_at(path, field, {}).path);
    if (!fault.ok) return fault;
  }
  return {};
}

// Stats that can be penalties are passed over and the others are tried in canonical order. The
// answer is a name from that list, so it does not depend on the given stats staying alive.
string_view CombatProfileChecks::negative_stat(const Value& stats) {
  for (const string_view stat : kStats) {
    if (!kSignedStats.contains(stat) && stats.integer(stat) < 0) return stat;
  }
  return {};
}
