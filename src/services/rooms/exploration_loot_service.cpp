#include "services/rooms/exploration_loot_service.h"

#include "core/failure.h"
#include "services/builds/runtime_build_resolver.h"

Value ExplorationLootService::equip_instance(const ContentDB& content, const Value& chapter,
                                             const Value& exploration,
                                             const std::string& instance_id) {
  if (exploration["blocking_choice"].is_object() ||
      !exploration.text("active_battle_session_id").empty()) {
    return failure("equipment changes are blocked");
  }
  Value next = chapter;
  next.set("exploration", exploration);
  const Value instance = RuntimeBuildResolver::find_equipment_instance(next, instance_id);
  if (instance.empty()) return failure("equipment instance is unavailable");
  const Value definition = content.get_definition("equipment", instance.text("definition_id"));
  if (definition.empty()) return failure("equipment definition is unavailable");
  const std::string& slot = definition.text("equipment_slot");
  next.set("prince", "equipment", slot, definition["id"]);
  next.set("prince", "equipped_instance_ids", slot, instance_id);
  return RuntimeBuildResolver::apply_equipment_health_rule(content, next);
}
