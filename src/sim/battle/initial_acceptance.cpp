/*
 * Checks the snapshot of a unit's state at its entry, before anything is built from it.
 * accept_initial first asks for every field by name, then goes from the plain kinds through
 * passive state, timed records and cooldowns to the statuses. The helpers change nothing and
 * return the first failure with the path of the offending place, so their order decides which
 * error is reported.
 */
#include "sim/battle/initial_acceptance.h"

#include <algorithm>
#include <string>
#include <vector>

#include "sim/battle/bleeding.h"
#include "sim/battle/unit_acceptance.h"

namespace battles {
namespace {

constexpr const char* kFields[] = {"hp",
                                   "action_bar_bp",
                                   "phase",
                                   "alive",
                                   "cooldowns",
                                   "statuses",
                                   "defense_stances",
                                   "timed_damage_buffs",
                                   "intent",
                                   "phase_transitioned",
                                   "normal_actions_completed",
                                   "passive_state"};

// Checks the plain fields and the outer shape of the nested ones; the functions that follow look
// inside and rely on these shapes. Statuses must be an object, or an array where the caller
// permits a list.
Failure accept_kinds(const Value& initial, const Value& stats, const RulePath& path,
                     bool may_list_statuses) {
  constexpr char kInvalid[] = "initial snapshot contains an invalid field type";
  if (initial["hp"] != stats["hp"]) {
    return refuse({path, "hp"}, "initial hp must match stats.hp");
  }
  if (!is_count(initial["action_bar_bp"])) {
    return refuse({path, "action_bar_bp"}, "initial action bar must be non-negative");
  }
  const Value statuses = initial["statuses"];
  if (!initial["alive"].is_bool() || !initial["cooldowns"].is_object() ||
      !(statuses.is_object() || (may_list_statuses && statuses.is_array())) ||
      !initial["passive_state"].is_object()) {
    return refuse(path, kInvalid);
  }
  // Both ways are refused: a unit with 0 health marked alive, and one with health left marked
  // dead.
  if (initial.flag("alive") != (stats.integer("hp") > 0)) {
    return refuse({path, "alive"}, "initial alive must match hp");
  }
  if (!is_count(initial["phase"]) || !initial["defense_stances"].is_array() ||
      !initial["timed_damage_buffs"].is_array() || !initial["intent"].is_object() ||
      !initial["phase_transitioned"].is_bool() || !is_count(initial["normal_actions_completed"])) {
    return refuse(path, kInvalid);
  }
  return {};
}

// Entries must be named and hold a Boolean or a safe integer, the two kinds that the battle code
// reads back as flags and counters.
Failure accept_passive_state(const Value& state, const RulePath& path) {
  for (const auto& [name, value] : state.members()) {
    if (name.empty() || !(value.is_bool() || (value.is_int() && is_safe(value.as_int())))) {
      return refuse(path, "initial passive state values must be safe integers or Booleans");
    }
  }
  return {};
}

// The amounts are optional: a record passes without them, but one that is present must be a
// non-negative safe integer. Other fields are not looked at.
Failure accept_timed_records(const Value& records, const RulePath& path) {
  for (size_t i = 0; i < records.size(); ++i) {
    const RulePath place(path, i);
    const Value record = records[i];
    if (!record.is_object()) return refuse(place, "initial timed record must be an object");
    for (const char* field : {"reduction_bp", "fixed_reduction", "remaining_hits",
                              "counter_damage_bonus_bp", "bonus_bp", "remaining_actions"}) {
      if (record.has(field) && !is_count(record[field])) {
        return refuse({place, field},
                      "initial duration/amount must be a non-negative safe integer");
      }
    }
  }
  return {};
}

// Layers must be complete and must not share an id or an applied order with an earlier layer of
// the same list. An order of 0 is fine, whereas a layer needs at least 1 remaining action.
Failure accept_bleed(const Value& layers, const RulePath& path) {
  std::vector<std::string> ids;
  std::vector<Value> orders;
  for (size_t i = 0; i < layers.size(); ++i) {
    const RulePath place(path, i);
    const Value layer = layers[i];
    if (!layer.is_object()) return refuse(place, "bleed layer must be an object");
    // Missing fields are reported one by one before any value is judged, so the error names the
    // exact field.
    for (const char* field : {"layer_id", "source_unit", "owner_unit", "source_skill",
                              "snapshot_damage", "remaining_actions", "applied_order"}) {
      if (!layer.has(field)) {
        return refuse({place, field}, "complete bleed layer field is missing");
      }
    }
    // Ids are compared by their text, orders as values; both lists hold only layers that have
    // already passed.
    const std::string id = layer["layer_id"].to_text();
    const Value order = layer["applied_order"];
    if (id.empty() || !is_count(layer["snapshot_damage"]) ||
        !is_count(layer["remaining_actions"], 1) || !is_count(order) ||
        std::ranges::find(ids, id) != ids.end() ||
        std::ranges::find(orders, order) != orders.end()) {
      return refuse(place, "invalid or duplicate bleed layer");
    }
    ids.push_back(id);
    orders.push_back(order);
  }
  return {};
}

// Allows one shield per source, each with at least 1 left, and no more in total than the unit's
// maximum health. With max_hp 100, shields of 60 and 40 pass, while 60 and 41 are refused.
Failure accept_shields(const Value& shields, int64_t max_hp, const RulePath& path) {
  int64_t total = 0;
  for (size_t i = 0; i < shields.size(); ++i) {
    const Value shield = shields[i];
    bool valid = is_filled_text(shield["source_id"]) && is_count(shield["remaining"], 1);
    // Compares with the earlier shields only, which finds each pair once.
    for (size_t j = 0; j < i; ++j) {
      valid = valid && shields[j]["source_id"] != shield["source_id"];
    }
    if (!valid) return refuse({path, i}, "invalid or duplicate shield source");
    // The sum is checked for overflow at each step, so a huge list cannot wrap round to a total
    // that looks small.
    const Exact sum = add(total, shield.integer("remaining"));
    if (sum.error) return refuse(path, sum.error);
    total = sum.value;
  }
  if (total > max_hp) return refuse(path, "initial shield total cannot exceed max_hp");
  return {};
}

// Looks at the statuses of a reinforcement that lists them.
Failure accept_listed_statuses(const Value& statuses, const RulePath& path) {
  // Ids and orders need to be unique within the layers of one entry; they are not compared between
  // entries.
  for (size_t i = 0; i < statuses.size(); ++i) {
    const RulePath place(path, i);
    if (Failure failure = accept_bleed(statuses[i]["layers"], {place, "layers"})) return failure;
  }
  return {};
}

Failure accept_statuses(const Value& statuses, int64_t max_hp, const RulePath& path) {
  if (statuses.is_array()) return accept_listed_statuses(statuses, path);
  // An empty object means no statuses at all. As soon as it holds anything, all four fields below
  // must be there.
  if (statuses.empty()) return {};
  for (const char* field : {"weak_remaining_actions", "stun", "bleed", "shields"}) {
    if (!statuses.has(field)) {
      return refuse({path, field}, "complete status snapshot field is missing");
    }
  }
  const Value bleed = statuses["bleed"];
  if (!is_count(statuses["weak_remaining_actions"]) || !statuses["stun"].is_bool() ||
      !bleed.is_array() || bleed.size() > kMaxBleedLayers || !statuses["shields"].is_array()) {
    return refuse(path, "invalid initial status snapshot");
  }
  // Bleed is judged before shields, and its failure wins if both are wrong.
  Failure failure = accept_bleed(bleed, {path, "bleed"});
  return failure ? failure : accept_shields(statuses["shields"], max_hp, {path, "shields"});
}

}  // namespace

Failure accept_initial(const Value& unit, const RulePath& path, bool may_list_statuses) {
  const Value initial = unit["initial"];
  const Value stats = unit["stats"];
  // Comes first, so that a field left out is reported as missing and not as one of the wrong type.
  for (const char* field : kFields) {
    if (!initial.has(field)) {
      return refuse({path, field}, "complete initial snapshot field is missing");
    }
  }
  Failure failure = accept_kinds(initial, stats, path, may_list_statuses);
  if (!failure) {
    failure = accept_passive_state(initial["passive_state"], {path, "passive_state"});
  }
  // Once a failure is set the remaining checks are passed over, which keeps the earliest error.
  for (const char* field : {"defense_stances", "timed_damage_buffs"}) {
    if (!failure) failure = accept_timed_records(initial[field], {path, field});
  }
  if (failure) return failure;
  // A cooldown must belong to one of the unit's own skills; 0 is allowed and means that it is
  // ready.
  for (const auto& [skill_id, remaining] : initial["cooldowns"].members()) {
    if (!unit["skills"].has(skill_id) || !is_count(remaining)) {
      return refuse({path, "cooldowns"},
                    "initial cooldown must reference a skill and be non-negative");
    }
  }
  return accept_statuses(initial["statuses"], stats.integer("max_hp"), {path, "statuses"});
}

}  // namespace battles
