/*
 * Makes the services for rooms, events, loot, hidden rooms and special rooms callable by name from
 * a line of JSON. Most functions are registered by their address; four go through a lambda because
 * they take the content or the random service by pointer. Chapter and exploration documents go in
 * as plain values, while the services come as references. The prefix is part of the call's name
 * and no sure sign of the class, since several families are spread over more than one class.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "services/documents/exploration_state.h"
#include "services/documents/hidden_room_rules.h"
#include "services/documents/special_room_runtime.h"
#include "services/floors/hidden_room_plan.h"
#include "services/floors/special_room_installation.h"
#include "services/rooms/chapter2_dialogue_runtime.h"
#include "services/rooms/demon_contract_rules.h"
#include "services/rooms/dragon_exploration_bridge.h"
#include "services/rooms/event_resolver.h"
#include "services/rooms/exploration_loot_service.h"
#include "services/rooms/hidden_rooms.h"
#include "services/rooms/room_effects.h"
#include "services/rooms/room_resolver.h"
#include "services/rooms/room_search_rules.h"
#include "services/rooms/special_room_contents.h"
#include "services/rooms/special_room_exchange.h"
#include "services/rooms/special_room_menu.h"
#include "services/rooms/special_room_rewards.h"
#include "services/rooms/special_room_rules.h"
#include "services/rooms/special_room_shop.h"

void add_room_calls(Console& console) {
  // The service takes the content by pointer and this call takes it by reference, so the lambda
  // passes the address on, which cannot be null. The random service is a non-const reference:
  // draws made during the check move on the very object that was passed in, not a copy.
  console.add(
      "EventResolver.perform_check",
      +[](RngService& rng, const Value& chapter, const Value& event_instance, const Value& option,
          const ContentDB& content) {
        return EventResolver::perform_check(rng, chapter, event_instance, option, &content);
      });
  console.add("EventResolver.apply_pre_event_systems", &EventResolver::apply_pre_event_systems);
  console.add("EventResolver.generate_arrival_interaction",
              &EventResolver::generate_arrival_interaction);
  console.add("EventResolver.list_available_side_quests",
              &EventResolver::list_available_side_quests);
  console.add("EventResolver.create_side_quest_instance",
              &EventResolver::create_side_quest_instance);
  console.add("EventResolver.create_diagnostic_instance",
              &EventResolver::create_diagnostic_instance);
  console.add("EventResolver.option_availability", &EventResolver::option_availability);
  // Not to be confused with RoomResolver._apply_effects further down, which leads to a separate
  // function in RoomEffects.
  console.add("EventResolver.apply_effects", &EventResolver::apply_effects);
  console.add("EventResolver.complete_event", &EventResolver::complete_event);
  console.add("EventResolver.find_option", &EventResolver::find_option);
  // begin and choose get an empty object for a last argument that is left out. The function then
  // sees a document without members, not null.
  console.add("Chapter2DialogueRuntime.begin", &Chapter2DialogueRuntime::begin, {Object{}});
  console.add("Chapter2DialogueRuntime.choose", &Chapter2DialogueRuntime::choose, {Object{}});
  console.add("Chapter2DialogueRuntime.complete_battle", &Chapter2DialogueRuntime::complete_battle);
  console.add("Chapter2DialogueRuntime._find_choice", &Chapter2DialogueRuntime::_find_choice);
  console.add("Chapter2DialogueRuntime._conditions_match",
              &Chapter2DialogueRuntime::_conditions_match);
  console.add("Chapter2DialogueRuntime._path_value", &Chapter2DialogueRuntime::_path_value);
  console.add("Chapter2DialogueRuntime._set_path", &Chapter2DialogueRuntime::_set_path);
  console.add("ExplorationLootService.generate_room_loot",
              &ExplorationLootService::generate_room_loot);
  // A call that leaves out the last argument asks for "common".
  console.add("ExplorationLootService.generate_fixed_equipment_candidate",
              &ExplorationLootService::generate_fixed_equipment_candidate, {"common"});
  // Only the content changes its form on the way, from a reference to a pointer; both documents
  // are passed on as they came, and the result of the service is the answer.
  console.add(
      "ExplorationLootService.commit_pending",
      +[](const Value& chapter, const Value& exploration, const ContentDB& content) {
        return ExplorationLootService::commit_pending(chapter, exploration, &content);
      });
  console.add("ExplorationLootService.equip_instance", &ExplorationLootService::equip_instance);
  console.add("DragonExplorationBridge.artifact_options",
              &DragonExplorationBridge::artifact_options);
  console.add("DragonExplorationBridge.complete_battle", &DragonExplorationBridge::complete_battle);

  // Here it is the random service that is taken by pointer, while the content stays a reference.
  // The parameters keep the order of RoomResolver::begin, so a parameter added there has to be
  // added in the same place here. The three empty objects fill in for documents that a call leaves
  // out.
  console.add("RoomResolver.begin",
              +[](const ContentDB& content, const Value& chapter, const Value& exploration,
                  const Value& chapter2, const Value& definitions, RngService& rng) {
                return RoomResolver::begin(content, chapter, exploration, chapter2, definitions,
                                           &rng);
              },
              {Object{}, Object{}, Object{}});
  // choose has two empty objects as defaults and apply_battle_outcome below has one. The number of
  // values in braces sets how many arguments a line may leave out, so it has to follow a change in
  // the parameters.
  console.add("RoomResolver.choose", &RoomResolver::choose, {Object{}, Object{}});
  console.add("RoomResolver.apply_battle_outcome", &RoomResolver::apply_battle_outcome, {Object{}});
  console.add("RoomResolver.apply_survivor_boon_recovery",
              &RoomResolver::apply_survivor_boon_recovery);
  // Without a last argument the room is marked with "resolved"; another text has to be given in
  // the call.
  console.add("RoomResolver.mark_current_resolved", &RoomResolver::mark_current_resolved,
              {"resolved"});
  console.add("RoomResolver._battle_resolution", &RoomResolver::_battle_resolution);
  console.add("RoomResolver._current_room", &RoomResolver::_current_room);
  console.add("RoomResolver._find_option", &RoomResolver::_find_option);
  console.add("RoomResolver._roll_encounter", &RoomResolver::_roll_encounter);
  console.add("RoomResolver._mark_consumption", &RoomResolver::_mark_consumption);
  // The five entries from here to _apply_series_state keep the RoomResolver prefix but lead to
  // RoomEffects. The RoomResolver entries above them lead to RoomResolver itself.
  console.add("RoomResolver._apply_effects", &RoomEffects::_apply_effects);
  console.add("RoomResolver._heal_record", &RoomEffects::_heal_record);
  console.add("RoomResolver._heal_active_party", &RoomEffects::_heal_active_party);
  console.add("RoomResolver._basis_points", &RoomEffects::_basis_points);
  console.add("RoomResolver._apply_series_state", &RoomEffects::_apply_series_state);
  console.add("RoomSearchRules.can_search", &RoomSearchRules::can_search);
  console.add("RoomSearchRules.floor_key", &RoomSearchRules::floor_key);
  console.add("RoomSearchRules.resolve", &RoomSearchRules::resolve);
  // HiddenRoomRules names lead to three classes: this one to HiddenRoomPlan, the next two to
  // HiddenRooms, and empty, migrate_chapter and validate, at the end of this function, to
  // HiddenRoomRules.
  console.add("HiddenRoomRules.initialize_floor", &HiddenRoomPlan::initialize_floor);
  console.add("HiddenRoomRules.reveal", &HiddenRooms::reveal);
  console.add("HiddenRoomRules.claim", &HiddenRooms::claim);

  // Here even the function has another name than the call: empty stands for no_special_rooms of
  // ExplorationState. The empty calls of SpecialRoomRuntime and HiddenRoomRules lead to an empty
  // in their own classes, so the three are separate functions.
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

  // SpecialRoomRuntime names are shared out among SpecialRoomRuntime, SpecialRoomInstallation,
  // SpecialRoomMenu and SpecialRoomContents. The last of the family, validate, is registered
  // further down.
  console.add("SpecialRoomRuntime.empty", &SpecialRoomRuntime::empty);
  console.add("SpecialRoomRuntime.migrate_chapter", &SpecialRoomRuntime::migrate_chapter);
  console.add("SpecialRoomRuntime.install_floor", &SpecialRoomInstallation::install_floor);
  console.add("SpecialRoomRuntime._annex_position", &SpecialRoomInstallation::_annex_position);
  console.add("SpecialRoomRuntime._well_feedback", &SpecialRoomMenu::_well_feedback);
  console.add("SpecialRoomRuntime._encounter", &SpecialRoomContents::_encounter);
  console.add("SpecialRoomRuntime.handles", &SpecialRoomMenu::handles);
  // Of the three menu steps begin, refresh and choose, only begin is wrapped, because it wants the
  // random service as a pointer. As the lambda passes on the address of the object it was given,
  // draws made in begin stay in that object.
  console.add(
      "SpecialRoomRuntime.begin", +[](const ContentDB& content, RngService& rng,
                                      const Value& chapter, const Value& exploration) {
        return SpecialRoomMenu::begin(content, &rng, chapter, exploration);
      });
  console.add("SpecialRoomRuntime.refresh", &SpecialRoomMenu::refresh);
  console.add("SpecialRoomRuntime.choose", &SpecialRoomMenu::choose);
  console.add("SpecialRoomRewards.equipment", &SpecialRoomRewards::equipment, {""});
  console.add("SpecialRoomRewards.artifact", &SpecialRoomRewards::artifact);
  console.add("SpecialRoomRewards.endpoint", &SpecialRoomRewards::endpoint);
  console.add("SpecialRoomRewards.label", &SpecialRoomRewards::label);
  console.add("SpecialRoomRewards.grant", &SpecialRoomRewards::grant);
  console.add("SpecialRoomRewards.passive_dependencies", &SpecialRoomRewards::passive_dependencies);
  console.add("SpecialRoomExchange.options", &SpecialRoomExchange::options);
  console.add("SpecialRoomExchange.apply", &SpecialRoomExchange::apply);
  console.add("SpecialRoomExchange._selected_equipment_names",
              &SpecialRoomExchange::_selected_equipment_names);
  console.add("SpecialRoomShop.is_open", &SpecialRoomShop::is_open);
  console.add("SpecialRoomShop.create", &SpecialRoomShop::create);
  console.add("SpecialRoomShop.snapshot", &SpecialRoomShop::snapshot);
  console.add("SpecialRoomShop.purchase", &SpecialRoomShop::purchase);
  console.add("SpecialRoomShop._service", &SpecialRoomShop::_service);
  console.add("DemonContractRules.prince_unhurt", &DemonContractRules::prince_unhurt);
  console.add("DemonContractRules.offer", &DemonContractRules::offer);
  console.add("DemonContractRules.accept", &DemonContractRules::accept);
  // The validate calls of SpecialRoomRules, SpecialRoomRuntime and HiddenRoomRules have the same
  // default, an empty array, but check through different functions. A result from one says nothing
  // about the other two.
  console.add("SpecialRoomRuntime.validate", &SpecialRoomRuntime::validate, {Value::array()});
  console.add("HiddenRoomRules.empty", &HiddenRoomRules::empty);
  console.add("HiddenRoomRules.migrate_chapter", &HiddenRoomRules::migrate_chapter);
  console.add("HiddenRoomRules.validate", &HiddenRoomRules::validate, {Value::array()});
}
