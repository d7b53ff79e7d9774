/*
 * Makes the rules for entering and exploring dungeon floors callable by name from a line of JSON.
 * The prefixes often differ from the C++ classes: ExplorationService names are spread over
 * ExpeditionEntry, StoryRooms, FloorArrival and RoomBattles, and StaminaRules names lead to
 * StaminaSupplies. A function can thus move to another class without a change for callers, as long
 * as its text here stays the same.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "services/exploration/dungeon_admission_rules.h"
#include "services/exploration/expedition_entry.h"
#include "services/exploration/floor_arrival.h"
#include "services/exploration/kobold_room.h"
#include "services/exploration/room_battles.h"
#include "services/exploration/stamina_supplies.h"
#include "services/exploration/story_rooms.h"

void add_exploration_calls(Console& console) {
  console.add("DungeonAdmissionRules.preview", &DungeonAdmissionRules::preview);
  console.add("DungeonAdmissionRules.charge", &DungeonAdmissionRules::charge);
  console.add("DungeonAdmissionRules._collateral", &DungeonAdmissionRules::_collateral);
  // This name leads to KoboldRoom, while the other DragonExplorationBridge names, registered in
  // add_room_calls, lead to the class of that name.
  console.add("DragonExplorationBridge.install_floor", &KoboldRoom::install_floor);

  console.add("StaminaRules.supply_budget", &StaminaSupplies::supply_budget);
  console.add("StaminaRules.initialize_floor", &StaminaSupplies::initialize_floor);
  console.add("StaminaRules.available_supplies", &StaminaSupplies::available_supplies);
  console.add("StaminaRules.option_summary", &StaminaSupplies::option_summary);
  console.add("StaminaRules.loss_lines", &StaminaSupplies::loss_lines);

  // From here on one prefix covers four classes, so the class to edit is found in the pointer, not
  // in the name.
  console.add("ExplorationService._entry_gate", &ExpeditionEntry::_entry_gate);
  console.add("ExplorationService._plan_special_slots", &StoryRooms::_plan_special_slots);
  console.add("ExplorationService._plan_chapter3_objective", &StoryRooms::_plan_chapter3_objective);
  console.add("ExplorationService._special_overrides_for_floor",
              &StoryRooms::_special_overrides_for_floor);
  console.add("ExplorationService._reschedule_unentered_specials",
              &StoryRooms::_reschedule_unentered_specials);
  console.add("ExplorationService._count_graph_room_kinds", &FloorArrival::_count_graph_room_kinds);
  console.add("ExplorationService._battle_request", &RoomBattles::_battle_request);
  console.add("ExplorationService._sync_battle_health", &RoomBattles::_sync_battle_health);
  console.add("ExplorationService._restore_battle_rng_start",
              &RoomBattles::_restore_battle_rng_start);
}
