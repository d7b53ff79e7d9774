/*
 * Makes the functions for chapters, days, places, talks, quests and exploration callable from the
 * console by name. add_world_calls only takes their addresses and runs none of them, so a name
 * leads straight to the function with no logic between. The names are plain text that the compiler
 * does not compare with the function beside them, and several deliberately name another class than
 * the one that does the work. A braced list gives defaults for the last parameters and has to keep
 * step with the signature.
 */
#include "console/calls.h"
#include "console/kept_content.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter1_state.h"
#include "services/documents/exploration_state.h"
#include "services/documents/interaction_feedback.h"
#include "services/documents/receipt_lines.h"
#include "services/documents/stamina_rules.h"
#include "services/economy/day_time_service.h"
#include "services/economy/equipment_shop.h"
#include "services/exploration/expedition_endings.h"
#include "services/exploration/exploration_archive_receipt.h"
#include "services/rooms/exploration_exit_rules.h"
#include "services/state_checks/chapter1_state_checks.h"
#include "services/state_checks/exploration_state_checks.h"
#include "services/stories/beggar_quest_rules.h"
#include "services/stories/dragon_quest_rules.h"
#include "services/world/chapter2_world_dialogue_runtime.h"
#include "services/world/cook_meal_rules.h"
#include "services/world/location_service.h"
#include "services/world/map_service.h"
#include "services/world/player_interaction_projection.h"
#include "services/world/tactics_table.h"

void add_world_calls(Console& console) {
  // Shared default for the last parameter of the validators that start from a list of errors. It
  // has to be a list, not an empty object, and is const so that no registration can move it away.
  const std::vector<Value> no_errors = {Value::array()};
  // Two defaults fill the last two parameters in their order: 0, then an empty object. Swapping
  // them would give each parameter the other's kind of value.
  console.add("Chapter1State.create", &Chapter1State::create, {0, Object{}});
  console.add("Chapter1State.blocking_reason", &Chapter1State::blocking_reason);
  console.add("Chapter1State.has_unresolved_event", &Chapter1State::has_unresolved_event);
  console.add("Chapter1State.migrate_legacy", &Chapter1State::migrate_legacy);
  // The check lives in Chapter1StateChecks, apart from the state itself, but keeps the state's
  // name for callers. It has no default, so callers give every argument.
  console.add("Chapter1State.validate", &Chapter1StateChecks::validate);
  console.add("InteractionFeedback.empty", &InteractionFeedback::empty);
  console.add("InteractionFeedback.pending", &InteractionFeedback::pending);
  // The defaults differ within this group: begin can leave out a text and an object, finish a
  // text, seal and capture an object, while empty and pending have none. Each list follows its own
  // function, so one cannot be copied to its neighbour.
  console.add("InteractionFeedback.begin", &InteractionFeedback::begin, {"", Object{}});
  console.add("InteractionFeedback.finish", &InteractionFeedback::finish, {""});
  console.add("InteractionFeedback.seal", &InteractionFeedback::seal, {Object{}});
  console.add("InteractionFeedback.capture", &InteractionFeedback::capture, {Object{}});
  // From here on ReceiptLines does the work for four names of InteractionFeedback. Callers depend
  // on the text on the left, so a function can move to another class by changing only the address
  // on the right.
  console.add("InteractionFeedback.lines", &ReceiptLines::lines);
  console.add("InteractionFeedback.typed_lines", &ReceiptLines::typed_lines);
  console.add("InteractionFeedback.definition_name", &ReceiptLines::definition_name);
  console.add("InteractionFeedback.event_fallback", &ReceiptLines::event_fallback);
  console.add("ActionGateRules.milestone_state", &ActionGateRules::milestone_state);
  console.add("ActionGateRules.milestone_battle_id", &ActionGateRules::milestone_battle_id);
  console.add("ActionGateRules.sync_milestone_lock", &ActionGateRules::sync_milestone_lock);
  // Of the four milestone functions, only this one has a default, an empty object for its last
  // parameter.
  console.add("ActionGateRules.milestone_reason", &ActionGateRules::milestone_reason, {Object{}});
  console.add("DayTimeService.spend_time", &DayTimeService::spend_time);
  console.add("DayTimeService.request_next_day", &DayTimeService::request_next_day);
  console.add("DayTimeService.finalize_pending_day", &DayTimeService::finalize_pending_day);
  console.add("DayTimeService.force_end_day_after_event",
              &DayTimeService::force_end_day_after_event);
  console.add("DayTimeService.reset_and_recover_for_day",
              &DayTimeService::reset_and_recover_for_day);
  // These two start with an underscore but are registered like the others, so they have to stay
  // accessible from outside DayTimeService; making them private would stop this from compiling.
  console.add("DayTimeService._has_day_change_blocker", &DayTimeService::_has_day_change_blocker);
  console.add("DayTimeService._has_resolution_blocker", &DayTimeService::_has_resolution_blocker);
  console.add("MapService.preview_move", &MapService::preview_move);
  console.add("MapService.list_destinations", &MapService::list_destinations);
  console.add("MapService.graph_model", &MapService::graph_model);
  console.add("CookMealRules.preview", &CookMealRules::preview);
  // availability and apply share the same default, an empty object, so a caller can ask first and
  // then apply with the same short list of arguments. option_availability has no default and needs
  // its arguments in full.
  console.add("LocationService.availability", &LocationService::availability, {Object{}});
  console.add("LocationService.apply", &LocationService::apply, {Object{}});
  console.add("LocationService.option_availability", &LocationService::option_availability);
  // Three names of LocationService lead elsewhere: the two about equipment to EquipmentShop and
  // formation_draft to TacticsTable. Whoever looks for their code in LocationService by the
  // console's name has to follow the address instead.
  console.add("LocationService.daily_equipment_offers", &EquipmentShop::daily_equipment_offers);
  console.add("LocationService.equipment_offer_availability",
              &EquipmentShop::equipment_offer_availability);
  console.add("LocationService.formation_draft", &TacticsTable::formation_draft);
  using Projection = PlayerInteractionProjection;
  // The alias only shortens the addresses. Callers use the full class name in the text, so
  // renaming the alias changes nothing for them, while renaming the text does.
  console.add("PlayerInteractionProjection.objects", &Projection::objects, {Object{}});
  console.add("PlayerInteractionProjection.local_graph", &Projection::local_graph);
  console.add("PlayerInteractionProjection.room_name", &Projection::room_name);
  console.add("PlayerInteractionProjection.visible_room_name", &Projection::visible_room_name);
  console.add("PlayerInteractionProjection.npc_for_service", &Projection::npc_for_service);
  console.add("PlayerInteractionProjection.npc_for_event", &Projection::npc_for_event);
  console.add("PlayerInteractionProjection.portrait_for_actor", &Projection::portrait_for_actor);
  console.add("PlayerInteractionProjection.chapter2_dialogue_root",
              &Projection::chapter2_dialogue_root);
  using Talks = Chapter2WorldDialogueRuntime;
  // Talks, too, is a short form for this function alone; the registered names keep
  // Chapter2WorldDialogueRuntime.
  console.add("Chapter2WorldDialogueRuntime.trigger", &Talks::trigger);
  console.add("Chapter2WorldDialogueRuntime.open", &Talks::open);
  console.add("Chapter2WorldDialogueRuntime.choose", &Talks::choose);
  console.add("Chapter2WorldDialogueRuntime.apply_effects", &Talks::apply_effects);
  console.add("Chapter2WorldDialogueRuntime.opening_text", &Talks::opening_text);
  console.add("Chapter2WorldDialogueRuntime.conditions_match", &Talks::conditions_match);
  console.add("StaminaRules.enabled", &StaminaRules::enabled);
  console.add("StaminaRules.definition_id", &StaminaRules::definition_id);
  // recover works with false for its last parameter unless the caller says otherwise, so the other
  // way has to be asked for.
  console.add("StaminaRules.recover", &StaminaRules::recover, {false});
  console.add("StaminaRules.empty", &StaminaRules::empty);
  console.add("StaminaRules.migrate_chapter", &StaminaRules::migrate_chapter);
  // Unlike Chapter1State.validate, this one can be called without a list of errors and then starts
  // from the empty one above.
  console.add("StaminaRules.validate", &StaminaRules::validate, no_errors);

  console.add("BeggarQuestRules.world_locations", &BeggarQuestRules::world_locations);
  // Only initialize has a default among the BeggarQuestRules functions; the others, the
  // underscored checks included, take all their arguments from the caller.
  console.add("BeggarQuestRules.initialize", &BeggarQuestRules::initialize, {Object{}});
  console.add("BeggarQuestRules.validate_progress", &BeggarQuestRules::validate_progress);
  console.add("BeggarQuestRules.preview", &BeggarQuestRules::preview);
  console.add("BeggarQuestRules.donate", &BeggarQuestRules::donate);
  console.add("BeggarQuestRules.reward_receipt", &BeggarQuestRules::reward_receipt);
  console.add("BeggarQuestRules.queue_entitlement", &BeggarQuestRules::queue_entitlement);
  console.add("BeggarQuestRules.apply_next_run", &BeggarQuestRules::apply_next_run);
  console.add("BeggarQuestRules.appearance_day", &BeggarQuestRules::appearance_day);
  console.add("BeggarQuestRules.blessing_summon", &BeggarQuestRules::blessing_summon);
  console.add("BeggarQuestRules.summon_stats", &BeggarQuestRules::summon_stats);
  console.add("BeggarQuestRules._rights", &BeggarQuestRules::_rights);
  console.add("BeggarQuestRules._valid_receipt", &BeggarQuestRules::_valid_receipt);
  console.add("BeggarQuestRules._valid_blessing", &BeggarQuestRules::_valid_blessing);

  // None of the DragonQuestRules functions has a default here, so a parameter added to one of them
  // has to be given by every console caller, unless a default is registered with it.
  console.add("DragonQuestRules.preview", &DragonQuestRules::preview);
  console.add("DragonQuestRules.replace_artifact_option",
              &DragonQuestRules::replace_artifact_option);
  console.add("DragonQuestRules.arrival", &DragonQuestRules::arrival);
  console.add("DragonQuestRules.answer_help", &DragonQuestRules::answer_help);
  console.add("DragonQuestRules.plan_kobold", &DragonQuestRules::plan_kobold);
  console.add("DragonQuestRules.record_kobold_result", &DragonQuestRules::record_kobold_result);
  console.add("DragonQuestRules.guardian_request", &DragonQuestRules::guardian_request);
  console.add("DragonQuestRules.record_guardian_result", &DragonQuestRules::record_guardian_result);
  console.add("DragonQuestRules.offer_relics", &DragonQuestRules::offer_relics);

  console.add("ExplorationState.create", &ExplorationState::create);
  console.add("ExplorationState.empty_pending_loot", &ExplorationState::empty_pending_loot);
  console.add("ExplorationState.blocking_reason", &ExplorationState::blocking_reason);
  console.add("ExplorationState.current_room_is_safe", &ExplorationState::current_room_is_safe);
  console.add("ExplorationState.migrate_legacy", &ExplorationState::migrate_legacy);
  // As with Chapter1State, the check comes from a class of its own, ExplorationStateChecks, under
  // the name of the state.
  console.add("ExplorationState.validate", &ExplorationStateChecks::validate);
  // The empty value comes from ExplorationState, although the name says ExplorationExitRules; the
  // functions after it do belong to ExplorationExitRules.
  console.add("ExplorationExitRules.empty", &ExplorationState::no_exits);
  console.add("ExplorationExitRules.initialize_floor", &ExplorationExitRules::initialize_floor);
  console.add("ExplorationExitRules.summaries", &ExplorationExitRules::summaries);
  console.add("ExplorationExitRules.current_exit", &ExplorationExitRules::current_exit);
  // pay and _restore_formal_equipment both take "" for a last parameter that is left out. A
  // parameter added after it would receive this "" instead, so the list has to grow with the
  // signature.
  console.add("ExplorationExitRules.pay", &ExplorationExitRules::pay, {""});
  console.add("ExplorationExitRules._cost_text", &ExplorationExitRules::_cost_text);
  console.add("ExplorationExitRules._restore_formal_equipment",
              &ExplorationExitRules::_restore_formal_equipment, {""});
  console.add("ExplorationExitRules.migrate_chapter", &ExplorationExitRules::migrate_chapter);
  // Starts from the shared empty list if none is given, whereas ExplorationState.validate has no
  // such default.
  console.add("ExplorationExitRules.validate", &ExplorationExitRules::validate, no_errors);
  // The only name of ExplorationService in this function; ExpeditionEndings does the work.
  console.add("ExplorationService.rescue_description", &ExpeditionEndings::rescue_description);
  console.add("ExplorationArchiveReceipt.from_exploration",
              &ExplorationArchiveReceipt::from_exploration);
  console.add("ExplorationArchiveReceipt.floor_receipt", &ExplorationArchiveReceipt::floor_receipt);
  console.add("ExplorationArchiveReceipt.receipt", &ExplorationArchiveReceipt::receipt);
  console.add("ExplorationArchiveReceipt.compact_run", &ExplorationArchiveReceipt::compact_run);
}
