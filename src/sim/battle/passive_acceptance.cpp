/*
 * Checks the passives of a unit before they are used and reports one fault at most.
 * accept_passives walks the map from id to passive, and accept_passive sorts each entry by its
 * type: build effects go to BuildEffectSchema, modifiers to accept_modifier with their row of
 * ModifierSchema, and native traits pass by name. An empty Failure means that the entry is
 * accepted.
 */
#include "sim/battle/passive_acceptance.h"

#include <algorithm>
#include <iterator>
#include <string>
#include <string_view>

#include "sim/battle/build_effect_schema.h"
#include "sim/battle/modifier_acceptance.h"
#include "sim/battle/unit_acceptance.h"

namespace battles {
namespace {

// Traits that units have by their kind; each reads what it needs and takes a default for the rest.
constexpr std::string_view kNativePassiveTypes[] = {"pack_speed",
                                                    "low_health_damage",
                                                    "group_damage",
                                                    "low_health_damage_speed",
                                                    "threshold_defense_stance",
                                                    "low_health_defense",
                                                    "bleed_immunity",
                                                    "boss_status_resistance"};

Failure accept_build_effect(const std::string& id, const Value& effect, const RulePath& path,
                            int64_t rules_version) {
  // The version is tested first, so older battles refuse a build effect whatever it holds.
  if (rules_version < 3) return refuse(path, "build effects require rules 3");
  const Value checked = BuildEffectSchema::validate(effect, path.text());
  if (!checked.flag("ok")) return {checked.text("path"), checked.text("error")};
  // The id is written twice, as the key of the map and inside the effect, and both must agree.
  if (effect["instance_id"].to_text() != id) {
    return refuse(path, "build effect instance id mismatch");
  }
  return {};
}

Failure accept_passive(const std::string& id, const Value& passive, const RulePath& path,
                       int64_t rules_version) {
  if (id.empty() || !passive.is_object()) {
    return refuse(path, "passives must map stable string ids to objects");
  }
  const std::string& name = passive.text("type");
  // Build effects are asked for first, so a name known there never reaches the modifier table.
  if (BuildEffectSchema::supports(name)) {
    return accept_build_effect(id, passive, path, rules_version);
  }
  const ModifierSchema::Type* type = ModifierSchema::find(name);
  // The row can be dereferenced without a null test because the table has an entry named
  // skill_effect_bonus; renaming or removing that entry would break this line.
  if (name == "skill_effect_bonus" && !is_legal_specialty(passive, *type, rules_version)) {
    return refuse(path, "skill specialty requires rules v2 and a legal skill/scope");
  }
  const RulePath place(path, id);
  if (type) return accept_modifier(id, passive, place, *type, rules_version);
  if (std::ranges::find(kNativePassiveTypes, name) != std::end(kNativePassiveTypes)) return {};
  return refuse({place, "type"}, "unknown passive type");
}

}  // namespace

Failure accept_passives(const Value& passives, const RulePath& path, int64_t rules_version) {
  // The fault of the smallest id is the one that is told.
  Failure first;
  const std::string* place = nullptr;
  for (const auto& [id, passive] : passives.members()) {
    // The members need not come in order of id. With faults at b, then a, the fault of a replaces
    // that of b; a later c is skipped without being checked, since it could not win.
    if (place && id > *place) continue;
    if (Failure failure = accept_passive(id, passive, path, rules_version)) {
      first = failure;
      // Points at the key inside the map, which must therefore stay unchanged during the walk.
      place = &id;
    }
  }
  return first;
}

}  // namespace battles
