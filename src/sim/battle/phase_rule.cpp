/*
 * Reads one phase rule from its document and notes the first thing wrong with it. The constructor
 * does not refuse a faulty rule but keeps the fault, which apply_phase_rule returns before it uses
 * the other fields.
 */
#include "sim/battle/phase_rule.h"

namespace battles {
namespace {

// The first fault of a rule; what nobody relies on may be anything.
Failure find_fault(const Value& rule) {
  if (!rule.is_object()) return {"phase_rules", "phase rule must be an object"};
  for (const char* field : {"trigger_hp_lte_bp", "phase", "damage_bonus_bp", "speed_bonus_bp"}) {
    // A field may be missing, but one that is present must be an integer within the safe range, so
    // an explicit null is a fault.
    if (rule.has(field) && !(rule[field].is_int() && is_safe(rule.integer(field)))) {
      return {std::string("phase_rules.") + field, "phase rule field must be a safe integer"};
    }
  }
  if (rule.has("reinforcements") && !rule["reinforcements"].is_array()) {
    return {"phase_rules.reinforcements", "reinforcements must be an array"};
  }
  return {};
}

}  // namespace

PhaseRule::PhaseRule(const Value& document)
    : fault(find_fault(document)),
      source_instance_id(document.text("source_instance_id")),
      trigger_hp_lte_bp(document.integer("trigger_hp_lte_bp")),
      require_source_alive(document.flag("require_source_alive", true)),
      phase(document["phase"]),
      damage_bonus_bp(document.integer("damage_bonus_bp")),
      speed_bonus_bp(document.integer("speed_bonus_bp")),
      reinforcements(document["reinforcements"]) {}

}  // namespace battles
