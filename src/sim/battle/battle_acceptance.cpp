/*
 * Looks through the input of a battle and returns the first fault it meets with the path of the
 * field, or an empty Failure when there is none. The Battle constructor reads the same fields
 * without looking again, so this has to come first. accept_input goes from the versions to the
 * header, the teams and the blueprints, because later steps read what earlier ones have found to
 * be there. accept_reinforcement does the same for a single unit.
 */
#include "sim/battle/battle_acceptance.h"

#include <algorithm>
#include <string>
#include <vector>

#include "sim/battle/slot.h"
#include "sim/battle/unit_acceptance.h"

namespace battles {
namespace {

Failure refuse_field(std::string_view field, const char* error) {
  return {std::string(field), error};
}

Failure accept_versions(const Value& input) {
  // All three must be integers before any of them is compared, so a missing version is told apart
  // from one that isn't supported.
  for (const char* field :
       {"battle_input_schema_version", "battle_rules_version", "event_format_version"}) {
    if (!input[field].is_int()) return refuse_field(field, "version must be an integer");
  }
  if (input.integer("battle_input_schema_version") != 1) {
    return refuse_field("battle_input_schema_version", "unsupported battle input schema version");
  }
  const int64_t rules = input.integer("battle_rules_version");
  if (rules < 1 || rules > 5) {
    return refuse_field("battle_rules_version", "unsupported battle rules version");
  }
  // May be left out, and Battle then takes 1.
  if (input.has("build_effect_scope_version")) {
    const int64_t scope = input.integer("build_effect_scope_version");
    if (scope != 1 && scope != 2) {
      return refuse_field("build_effect_scope_version", "unsupported build effect scope version");
    }
  }
  if (input.integer("event_format_version") != 1) {
    return refuse_field("event_format_version", "unsupported event format version");
  }
  return {};
}

Failure accept_header(const Value& input) {
  for (const char* field : {"battle_id", "content_version", "content_hash"}) {
    if (!is_filled_text(input[field]))
      return refuse_field(field, "field must be a non-empty string");
  }
  if (input.integer("rng_rules_version") != 1) {
    return refuse_field("rng_rules_version", "rng_rules_version must be integer 1");
  }
  if (!input["flags"].is_object()) return refuse_field("flags", "flags must be an object");
  if (!input["summon_blueprints"].is_object()) {
    return refuse_field("summon_blueprints", "summon_blueprints must be an object");
  }
  if (input.has("phase_rules") && !input["phase_rules"].is_array()) {
    return refuse_field("phase_rules", "phase_rules must be an array");
  }
  if (!input["battle_rng_start"].is_object()) {
    return refuse_field("battle_rng_start", "battle_rng_start must be an object");
  }
  if (!input["teams"].is_object()) return refuse_field("teams", "teams must be an object");
  // A side without units would be beaten at the first look of Battle::check_victory.
  for (const Team team : {Team::kPlayer, Team::kEnemy}) {
    const std::string& name = name_of(team).as_text();
    const Value units = input["teams"][name];
    if (!units.is_array() || units.empty()) {
      return refuse_field("teams." + name, "team must be a non-empty array");
    }
  }
  return {};
}

// Looks at both teams. The dead hold their ids and cells too.
Failure accept_teams(const Value& teams, int64_t rules_version) {
  const RulePath root("teams");
  // Shared by both teams, since Battle::find searches them together and an id has to mean one
  // unit. The cells in taken start anew for each team, so a player and an enemy may hold the same
  // position.
  std::vector<std::string> ids;
  for (const Team team : {Team::kPlayer, Team::kEnemy}) {
    const std::string& name = name_of(team).as_text();
    const RulePath side(root, name);
    const Value units = teams[name];
    std::vector<Slot> taken;
    for (size_t i = 0; i < units.size(); ++i) {
      const RulePath path(side, i);
      const Value unit = units[i];
      // Has to come before the id and the position are used: what Slot::parse gives is
      // dereferenced without a test, so a position that doesn't parse must be refused here.
      Failure failure = accept_unit(unit, path, UnitForm::kMember, team, rules_version);
      if (failure) return failure;
      const std::string& id = unit.text("instance_id");
      if (std::ranges::find(ids, id) != ids.end()) {
        return refuse({path, "instance_id"}, "duplicate instance_id");
      }
      ids.push_back(id);
      const Slot slot = *Slot::parse(unit["position"]);
      if (std::ranges::find(taken, slot) != taken.end()) {
        return refuse({path, "position"}, "duplicate occupied position");
      }
      taken.push_back(slot);
    }
  }
  return {};
}

}  // namespace

Failure accept_input(const Value& input) {
  Failure failure = accept_versions(input);
  if (!failure) failure = accept_header(input);
  const int64_t rules_version = input.integer("battle_rules_version");
  if (!failure) failure = accept_teams(input["teams"], rules_version);
  if (failure) return failure;
  const RulePath blueprints("summon_blueprints");
  for (const auto& [id, blueprint] : input["summon_blueprints"].members()) {
    // Blueprints stand under their ids and not in a team, so all of them are looked at as the
    // player's.
    failure = accept_unit(blueprint, {blueprints, id}, UnitForm::kBlueprint, Team::kPlayer,
                          rules_version);
    if (failure) return failure;
  }
  return {};
}

// Fills up a copy and puts it through the same accept_unit as the other units. Only the Failure
// comes back, so the caller's unit stays without the fields that were filled in here.
Failure accept_reinforcement(const Value& unit, int64_t rules_version, std::string_view path) {
  // A reinforcement may leave out of its initial state whatever is nothing out of the ordinary.
  const Value hp = unit["stats"]["hp"];
  const Value ordinary = Object{{"action_bar_bp", 0},
                                {"phase", 0},
                                {"cooldowns", Object{}},
                                {"statuses", Object{}},
                                {"defense_stances", Value::array()},
                                {"timed_damage_buffs", Value::array()},
                                {"intent", Object{}},
                                {"phase_transitioned", false},
                                {"normal_actions_completed", 0},
                                {"passive_state", Object{}}};
  Value complete = unit;
  for (const auto& [field, value] : ordinary.members()) {
    // A field that is there keeps its value, also a wrong one, so that accept_unit gets to see it.
    if (!unit["initial"].has(field)) complete.set("initial", field, value);
  }
  // These two are replaced even when given, so the health in the stats is what counts. An hp of 80
  // makes alive true, and 0 makes it false.
  complete.set("initial", "hp", hp);
  complete.set("initial", "alive", hp.as_int() > 0);
  return accept_unit(complete, RulePath(path), UnitForm::kReinforcement, Team::kPlayer,
                     rules_version);
}

}  // namespace battles
