/*
 * Translates an event from the log of a battle into what the screen needs to play it. Each field
 * comes from a helper of its own: a table gives the kind of effect by the type of the event, and
 * chains of rules, in which the first fit wins, give the targets, the number and the movement.
 * Only the movement needs the scene, since it depends on the acting unit and its skill.
 */
#include "services/battles/visual_event.h"

#include <algorithm>
#include <string>
#include <string_view>
#include <unordered_map>

#include "core/text_format.h"

namespace {

// Whoever has one of these in his name, or in that of his skill, strikes from afar.
constexpr std::string_view RANGED_ID_TOKENS[] = {
    "arrow", "shot", "bolt", "crossbow", "archer", "hunter_knife", "partner_hearn"};

// Which effect an event calls for.
const char* kind_of(const std::string& type) {
  // Built once, at the first call. The keys are views of string literals, which last as long as
  // the program. A type that is not listed here becomes "system".
  static const std::unordered_map<std::string_view, const char*> kKinds = {
      {"skill_started", "action"},
      {"direct_damage", "damage"},
      {"status_damage", "damage"},
      {"shared_damage", "damage"},
      {"healed", "healing"},
      {"death_prevented", "healing"},
      {"unit_revived", "healing"},
      {"shield_added", "shield"},
      {"shield_absorbed", "shield"},
      {"status_applied", "status"},
      {"status_removed", "status"},
      {"bleed_layer_added", "status"},
      {"bleed_layer_reapplied", "status"},
      {"bleed_layer_discarded", "status"},
      {"bleed_layer_rediscarded", "status"},
      {"bleed_layer_expired", "status"},
      {"bleed_removed", "status"},
      {"bleed_refreshed", "status"},
      {"bleed_transferred", "status"},
      {"status_resisted", "resist"},
      {"status_immune", "resist"},
      {"status_ignored", "resist"},
      {"unit_died", "death"},
      {"unit_summoned", "summon"},
      {"summon_resolved", "summon"},
      {"summon_forced_removed", "forced_disappear"},
      {"phase_changed", "boss_phase"},
      {"battle_finished", "outcome"},
      {"simulation_failed", "outcome"},
      {"intent_generated", "intent"},
      {"intent_updated", "intent"},
      {"defense_intent_broken", "intent"}};
  const auto kind = kKinds.find(type);
  return kind == kKinds.end() ? "system" : kind->second;
}

// Whom the effect is shown on.
Value targets_of(const Value& event) {
  // A list of targets wins even when it is empty; the single target and the unit itself are then
  // not asked.
  if (event["target_ids"].is_array()) return event["target_ids"];
  if (!event.text("target_unit").empty()) return Value::array({event["target_unit"]});
  // These happen to the unit itself.
  for (const char* type :
       {"unit_died", "summon_forced_removed", "unit_revived", "death_prevented"}) {
    if (event.text("type") == type && !event.text("unit_id").empty()) {
      return Value::array({event["unit_id"]});
    }
  }
  return Value::array();
}

// The number that floats up, from the most telling field that there is.
int64_t amount_of(const Value& event) {
  // The first field that holds an integer wins, even a zero: hp_damage 0 with shield_absorbed 15
  // shows 0, while shield_absorbed 15 alone shows 15.
  for (const char* field : {"actual", "hp_damage", "amount", "shield_absorbed", "requested"}) {
    if (event[field].is_int()) return event.integer(field);
  }
  return 0;
}

// How the acting unit moves.
const char* motion_of(const Value& event, const std::string& source_id, const BattleScene& scene) {
  const std::string& type = event.text("type");
  const std::string& skill_id = event.text("skill_id");
  const Value source = scene.unit_in_input(source_id);
  // The normal attack has a field of its own in the unit; other skills are found by their id under
  // `skills`.
  const Value skill =
      skill_id == "normal_attack" ? source["normal_attack"] : source["skills"][skill_id];

  const std::string& told = event.text("damage_type");
  // What the event itself tells goes before the skill, whose damage type only fills the gap.
  const std::string damage = TextFormat::lowercase(told.empty() ? skill.text("damage_type") : told);
  // This comes before the type of the skill, so a healing skill with magic damage moves as
  // "magic", not as "healing".
  if (damage == "magic" || damage == "magical") return "magic";
  const std::string& skill_type = skill.text("type");
  if (skill_type == "heal") return "healing";
  if (skill_type == "defense") return "defense";
  if (skill_type == "summon") return "summon";
  // Both names are searched at once. The bar between them keeps a token from arising at the seam:
  // "...sh" and "ot..." would otherwise read as "shot".
  const std::string names =
      TextFormat::lowercase(skill_id + "|" + scene.unit(source_id).text("definition_id"));
  if (std::ranges::any_of(RANGED_ID_TOKENS, [&](std::string_view token) {
        return names.find(token) != std::string::npos;
      })) {
    return "ranged";
  }
  // Reached only when no rule above fits. An event that is no blow, such as "healed", then leaves
  // the unit standing.
  const bool strikes =
      type == "skill_started" || type == "direct_damage" || type == "status_damage";
  return strikes ? "melee" : "none";
}

}  // namespace

Value VisualEvent::of(const Value& event, const BattleScene& scene) {
  // The unit that the event happened to stands in as the source when no source_unit is named.
  const std::string& source = event.text(event.has("source_unit") ? "source_unit" : "unit_id");
  return Object{{"event_index", event.integer("index", -1)},
                {"event_type", event.text("type")},
                {"visual_kind", kind_of(event.text("type"))},
                {"motion_type", motion_of(event, source, scene)},
                {"source_unit_id", source},
                {"target_unit_ids", targets_of(event)},
                {"skill_id", event.text("skill_id")},
                {"amount", amount_of(event)},
                {"critical", event.flag("critical")}};
}
