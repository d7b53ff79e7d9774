#include "console/calls.h"
#include "console/kept_content.h"
#include "services/documents/exploration_state.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/special_room_runtime.h"
#include "services/rooms/special_room_rules.h"

void add_room_calls(Console& console) {
  console.add("SpecialRoomRules.empty", &ExplorationState::no_special_rooms);
  console.add("SpecialRoomRules.migrate_chapter", &SpecialRoomRules::migrate_chapter);
  console.add("SpecialRoomRules.needs_floor_snapshot", &SpecialRoomRules::needs_floor_snapshot);
  console.add("SpecialRoomRules.ensure_floor", &SpecialRoomRules::ensure_floor);
  console.add("SpecialRoomRules.generate_schedule", &SpecialRoomRules::generate_schedule);
  console.add("SpecialRoomRules.extra_source", &SpecialRoomRules::extra_source);
  console.add("SpecialRoomRules.resolve_floor_budget", &SpecialRoomRules::resolve_floor_budget);
  console.add("SpecialRoomRules.is_optional_reward", &SpecialRoomRules::is_optional_reward);
  console.add("SpecialRoomRules.current_record", &SpecialRoomRules::current_record);
  console.add("SpecialRoomRules.validate", &SpecialRoomRules::validate, {Value::array()});

  console.add("SpecialRoomRuntime.empty", &SpecialRoomRuntime::empty);
  console.add("SpecialRoomRuntime.migrate_chapter", &SpecialRoomRuntime::migrate_chapter);
  console.add("SpecialRoomRuntime.validate", &SpecialRoomRuntime::validate, {Value::array()});
  console.add("HiddenRoomRules.empty", &HiddenRoomRules::empty);
  console.add("HiddenRoomRules.migrate_chapter", &HiddenRoomRules::migrate_chapter);
  console.add("HiddenRoomRules.validate", &HiddenRoomRules::validate, {Value::array()});
}
