/*
 * Decides whether a battle request is shaped well enough to build from, and answers with the first
 * fault found or with an ok result. The frame is examined first, because the later loops over
 * flags and player units rely on its proof that these are an object and a non-empty array. Enemy
 * strength, the flags and then each fighter in turn follow. Nested checks receive a path that
 * their caller has lengthened, so a fault names its exact place in the request. Nothing is changed
 * or kept between calls.
 */
#include "services/builds/battle_request_checks.h"

#include <algorithm>
#include <string>

#include "services/builds/combat_profile_checks.h"
#include "services/builds/frozen_records.h"
#include "services/builds/initial_statuses.h"
#include "services/documents/expedition_skill_rules.h"
#include "sim/battle/stats.h"
#include "sim/rng/rng_service.h"

using std::string_view;

namespace {

constexpr auto& fault_at = FrozenRecords::fault;

constexpr char kRequest[] = "request";
constexpr size_t kCells = 9;
constexpr int64_t kOldestRules = 3;
constexpr int64_t kNewestRules = 5;

// A unit that carries any other field is refused, so a new field has to be added here before a
// request can use it.
constexpr WordList REQUEST_UNIT_FIELDS = {"stable_instance_id",
                                          "unit_id",
                                          "position",
                                          "current_hp",
                                          "stat_overrides",
                                          "skill_ids",
                                          "initial_action_bar_bp",
                                          "owner_instance_id",
                                          "summoner_instance_id",
                                          "owner_unit_id",
                                          "summoner_unit_id",
                                          "combat_profile",
                                          "initial_statuses"};
// What an override can name beside the stats that every unit has.
constexpr WordList kOtherOverrides = {"current_hp", "crit_rate_bp", "physical_raw_damage"};
// Both the scales and the additions are held to these names.
constexpr WordList kEnemyStats = {"max_hp", "hp", "attack", "defense", "agility"};

// What a battle is asked to be, its fighters aside.
RuleResult check_head(const Value& request) {
  // The skill may be absent. Once the field is there, even with an empty text, it has to be one of
  // the listed ids.
  const Value skill = request["expedition_skill_id"];
  if (request.has("expedition_skill_id") &&
      std::ranges::count(ExpeditionSkillRules::SKILL_IDS, skill.as_text()) == 0) {
    return fault_at(kRequest, "expedition_skill_id", "Unknown expedition skill.");
  }
  // A request may leave the version out; only one that is named has to lie within the range.
  if (request.has("battle_rules_version") &&
      !FrozenRecords::is_whole(request["battle_rules_version"], kOldestRules, kNewestRules)) {
    return fault_at(kRequest, "battle_rules_version",
                    "New inputs support rules3 or rules4; old snapshots are restored directly.");
  }
  // Presence comes before content, so a missing field is told as missing and not as a malformed
  // value by the tests below.
  RuleResult fault =
      FrozenRecords::require_fields(request, {"battle_id", "encounter_id", "player_units", "flags"},
                                    kRequest, "Required battle request field is missing.");
  if (!fault.ok) return fault;
  if (!RngService::is_valid_context_id(request.text("battle_id"))) {
    return fault_at(kRequest, "battle_id", "Battle ID must be a canonical stable context ID.");
  }
  if (request.text("encounter_id").empty()) {
    return fault_at(kRequest, "encounter_id", "Encounter ID must be a non-empty string.");
  }
  const Value units = request["player_units"];
  if (!units.is_array() || units.empty()) {
    return fault_at(kRequest, "player_units", "At least one player unit is required.");
  }
  // Two units cannot share a cell, so a tenth one would find no place; nine still pass.
  if (units.size() > kCells) {
    return fault_at(kRequest, "player_units",
                    "A side cannot contain more than nine initial units.");
  }
  // An empty object is enough here. The names and values of the flags are examined later, in
  // _validate_request.
  if (!request["flags"].is_object()) {
    return fault_at(kRequest, "flags", "Flags must be an object.");
  }
  return {};
}

// How much stronger than authored the enemies are to be.
RuleResult check_enemy_strength(const Value& request) {
  // Both fields are optional and take the same shape, a stat name with an integer from 0 up. The
  // scales are in basis points, the additions are plain amounts.
  for (const string_view field : {"enemy_stat_scale_bp", "enemy_stat_add"}) {
    if (!request.has(field)) continue;
    const Value stats = request[field];
    if (!stats.is_object()) {
      return fault_at(kRequest, field, "Enemy scaling must be an object.");
    }
    for (const auto& [stat, value] : stats.members()) {
      // The fallback of -1 lets a value that is no integer fail the same test as a negative one.
      // Zero passes.
      if (kEnemyStats.contains(stat) && value.as_int(-1) >= 0) continue;
      // The inner fault is made only for its path, which leads to the scaling field, while the
      // stat becomes the faulty field.
      return fault_at(fault_at(kRequest, field, {}).path, stat,
                      "Enemy scaling fields must be supported non-negative integers.");
    }
  }
  constexpr char kOverride[] = "enemy_group_damage_bonus_per_other_bp_override";
  // Leaving the field out keeps the damage as authored: EnemyStrength then reads -1, a number that
  // cannot be given here because the range starts at 0.
  if (request.has(kOverride) &&
      !FrozenRecords::is_whole(request[kOverride], 0, RuleInterpreter::BASIS_POINTS)) {
    return fault_at(kRequest, kOverride,
                    "Enemy group-damage override must be an integer within 0..10000 basis points.");
  }
  return {};
}

// Stats that take the place of the authored ones.
RuleResult check_stat_overrides(const Value& overrides, string_view path) {
  if (!overrides.is_object()) return fault_at(path, {}, "Stat overrides must be an object.");
  for (const auto& [stat, value] : overrides.members()) {
    // A stat may be known from either list. Its value may be negative at this point, as long as it
    // is whole.
    const bool is_known =
        kOtherOverrides.contains(stat) || std::ranges::count(battles::Stats::kCanonical, stat) > 0;
    if (is_known && FrozenRecords::is_whole(value)) continue;
    return fault_at(path, stat, "Unknown or non-integer stat override.");
  }
  return {};
}

// One fighter of the player's side.
RuleResult check_unit(const Value& unit, string_view path) {
  if (!unit.is_object()) return fault_at(path, {}, "Player unit request must be an object.");
  for (const auto& [field, value] : unit.members()) {
    if (!REQUEST_UNIT_FIELDS.contains(field)) {
      return fault_at(path, field, "Unknown player unit request field.");
    }
  }
  for (const string_view field : {"stable_instance_id", "unit_id"}) {
    if (!unit.text(field).empty()) continue;
    return fault_at(path, field, "Stable instance and unit IDs are required.");
  }
  // Only the instance id has to be canonical; the unit id has merely been found non-empty.
  if (!RngService::is_valid_context_id(unit.text("stable_instance_id"))) {
    return fault_at(path, "stable_instance_id", "Stable instance ID is not canonical.");
  }
  if (unit.has("position") && !FrozenRecords::_is_position(unit["position"])) {
    return fault_at(path, "position", "Position is invalid.");
  }
  // A fighter cannot enter with 0 health, so the lower bound is 1, while the action bar below may
  // start at 0.
  if (unit.has("current_hp") && !FrozenRecords::is_whole(unit["current_hp"], 1)) {
    return fault_at(path, "current_hp", "Current HP must be a positive integer.");
  }
  if (unit.has("initial_action_bar_bp") &&
      !FrozenRecords::is_whole(unit["initial_action_bar_bp"], 0)) {
    return fault_at(path, "initial_action_bar_bp", "Initial action bar must be non-negative.");
  }
  // The list may be left out. Where it stands, its order is accepted as given and the same skill
  // twice is refused.
  if (const Value* skills = unit.find("skill_ids")) {
    if (!skills->is_array()) {
      return fault_at(path, "skill_ids", "Skill IDs must be an ordered array.");
    }
    if (!FrozenRecords::are_distinct_texts(*skills)) {
      return fault_at(path, "skill_ids", "Skill IDs must be unique non-empty strings.");
    }
  }
  // These parts are optional and are examined in this order, after the plain fields. The checks
  // share one signature, so a further part needs only another row.
  const std::pair<string_view, RuleResult (*)(const Value&, string_view)> parts[] = {
      {"stat_overrides", &check_stat_overrides},
      {"initial_statuses", &InitialStatuses::_validate_initial_statuses},
      {"combat_profile", &CombatProfileChecks::_validate_combat_profile}};
  for (const auto& [field, check] : parts) {
    if (!unit.has(field)) continue;
    RuleResult fault = check(unit[field], fault_at(path, field, {}).path);
    if (!fault.ok) return fault;
  }
  return {};
}

}  // namespace

// Looks at the frame first, then at the flags and at every fighter.
RuleResult BattleRequestChecks::_validate_request(const Value& request) {
  for (const auto check : {&check_head, &check_enemy_strength}) {
    if (RuleResult fault = check(request); !fault.ok) return fault;
  }
  // An empty object passes. A number such as 1 is no Boolean and is refused, as is a flag without
  // a name.
  for (const auto& [flag, value] : request["flags"].members()) {
    if (!flag.empty() && value.is_bool()) continue;
    return fault_at(kRequest, "flags",
                    "Battle flags must use non-empty string keys and Boolean values.");
  }
  size_t index = 0;
  for (const Value& unit : request["player_units"]) {
    // The index counts from 0, so a fault in the second fighter is placed at index 1.
    const std::string path = FrozenRecords::element_of(kRequest, "player_units", index++);
    if (RuleResult fault = check_unit(unit, path); !fault.ok) return fault;
  }
  return {};
}
