/*
 * Gives the names by which the exploration commands can be called, with the member function behind
 * each name. An entry settles how a command is reached, not what it does. The table is kept in
 * step with the class by hand: a method without an entry, such as `project_saved_run`, cannot be
 * found by name in it.
 */
#include "services/commands/exploration_service.h"

// A default argument belongs to a function's declaration and is lost in a pointer to it. So
// `withdraw` lists {""} here once more, the default of its `offering_id` in the header, and the
// two must change together.
const std::vector<ServiceCommand<ExplorationService>>& ExplorationService::commands() {
  // Built at the first call and left on the heap without being destroyed, so that the table can
  // still be read while other static objects are torn down at exit.
  static const auto& kCommands = *new std::vector<ServiceCommand<ExplorationService>>{
      {"snapshot", &ExplorationService::snapshot},
      {"list_entries", &ExplorationService::list_entries},
      {"enter", &ExplorationService::enter},
      {"acknowledge_dungeon_stamina_intro", &ExplorationService::acknowledge_dungeon_stamina_intro},
      {"acknowledge_strength_warning", &ExplorationService::acknowledge_strength_warning},
      {"choose_survivor_boon", &ExplorationService::choose_survivor_boon},
      {"preview_move", &ExplorationService::preview_move},
      {"move_to", &ExplorationService::move_to},
      {"open_current_room", &ExplorationService::open_current_room},
      {"choose_room_option", &ExplorationService::choose_room_option},
      {"search_current_room", &ExplorationService::search_current_room},
      {"choose_hidden_passive", &ExplorationService::choose_hidden_passive},
      {"start_room_battle", &ExplorationService::start_room_battle},
      {"recover_battle", &ExplorationService::recover_battle},
      {"complete_battle_playback", &ExplorationService::complete_battle_playback},
      {"abandon_room_battle", &ExplorationService::abandon_room_battle},
      {"choose_level_up", &ExplorationService::choose_level_up},
      {"choose_endpoint_artifact", &ExplorationService::choose_endpoint_artifact},
      {"choose_endpoint_passive", &ExplorationService::choose_endpoint_passive},
      {"choose_demon_contract", &ExplorationService::choose_demon_contract},
      {"finish_endpoint_room", &ExplorationService::finish_endpoint_room},
      {"descend", &ExplorationService::descend},
      {"withdraw", &ExplorationService::withdraw, {""}},
      {"defeat", &ExplorationService::defeat},
      {"choose_desperate_satchel", &ExplorationService::choose_desperate_satchel},
      {"set_equipped_skills", &ExplorationService::set_equipped_skills},
      {"equip_item", &ExplorationService::equip_item},
      {"prepare_expedition_skill", &ExplorationService::prepare_expedition_skill},
      {"open_stamina_supply", &ExplorationService::open_stamina_supply},
      {"choose_stamina_supply", &ExplorationService::choose_stamina_supply},
      {"use_dry_ration", &ExplorationService::use_dry_ration},
  };
  return kCommands;
}
