#include "console/calls.h"
#include "console/kept_commands.h"
#include "services/commands/campaign_milestone_service.h"
#include "services/commands/chapter1_service.h"
#include "services/commands/exploration_service.h"
#include "services/commands/final_challenge_service.h"
#include "services/commands/meta_cycle_service.h"

void add_command_calls(Console& console) {
  console.add("Chapter1Service.snapshot", &Chapter1Service::snapshot);
  console.add("Chapter1Service.complete_intro", &Chapter1Service::complete_intro);
  console.add("Chapter1Service.acknowledge_guild_fee_notice",
              &Chapter1Service::acknowledge_guild_fee_notice);
  console.add("Chapter1Service.acknowledge_result", &Chapter1Service::acknowledge_result, {false});
  console.add("Chapter1Service.next_day", &Chapter1Service::next_day);
  console.add("Chapter1Service.choose_world_level_up", &Chapter1Service::choose_world_level_up);
  console.add("Chapter1Service.preview_move", &Chapter1Service::preview_move);
  console.add("Chapter1Service.move_to", &Chapter1Service::move_to);
  console.add("Chapter1Service.confirm_move", &Chapter1Service::confirm_move);
  console.add("Chapter1Service.open_location_panel", &Chapter1Service::open_location_panel);
  console.add("Chapter1Service.close_location_panel", &Chapter1Service::close_location_panel);
  console.add("Chapter1Service.start_side_quest", &Chapter1Service::start_side_quest);
  console.add("Chapter1Service.close_current_event", &Chapter1Service::close_current_event);
  console.add("Chapter1Service.choose_event_option", &Chapter1Service::choose_event_option);
  console.add("Chapter1Service.recover_pending_event_battle",
              &Chapter1Service::recover_pending_event_battle);
  console.add("Chapter1Service.retry_failed_battle", &Chapter1Service::retry_failed_battle);
  console.add("Chapter1Service.complete_event_battle", &Chapter1Service::complete_event_battle);
  console.add("Chapter1Service.open_dialogue", &Chapter1Service::open_dialogue);
  console.add("Chapter1Service.advance_dialogue", &Chapter1Service::advance_dialogue);
  console.add("Chapter1Service.open_chapter2_dialogue", &Chapter1Service::open_chapter2_dialogue);
  console.add("Chapter1Service.advance_chapter2_dialogue",
              &Chapter1Service::advance_chapter2_dialogue);
  console.add("Chapter1Service.donate_beggar", &Chapter1Service::donate_beggar);
  console.add("Chapter1Service.answer_dragon_help", &Chapter1Service::answer_dragon_help);
  console.add("Chapter1Service.enter_dragon_valley", &Chapter1Service::enter_dragon_valley);
  console.add("Chapter1Service.leave_dragon_valley", &Chapter1Service::leave_dragon_valley);
  console.add("Chapter1Service.offer_dragon_relics", &Chapter1Service::offer_dragon_relics);
  console.add("Chapter1Service.start_dragon_guardian", &Chapter1Service::start_dragon_guardian);
  console.add("Chapter1Service.start_day7_pursuer", &Chapter1Service::start_day7_pursuer);
  console.add("Chapter1Service.start_day14_pursuer", &Chapter1Service::start_day14_pursuer);
  console.add("Chapter1Service.start_day21_pursuer", &Chapter1Service::start_day21_pursuer);
  console.add("Chapter1Service.complete_day7_pursuer", &Chapter1Service::complete_day7_pursuer);
  console.add("Chapter1Service.complete_day14_pursuer", &Chapter1Service::complete_day14_pursuer);
  console.add("Chapter1Service.complete_day21_pursuer", &Chapter1Service::complete_day21_pursuer);
  console.add("Chapter1Service.end_completed_campaign", &Chapter1Service::end_completed_campaign);
  console.add("Chapter1Service.setup_diagnostic_event", &Chapter1Service::setup_diagnostic_event);
  console.add("Chapter1Service.setup_diagnostic_day7", &Chapter1Service::setup_diagnostic_day7);
  console.add("Chapter1Service.use_service", &Chapter1Service::use_service, {""});
  console.add("Chapter1Service.sell_equipment", &Chapter1Service::sell_equipment);
  console.add("Chapter1Service.sell_equipment_batch", &Chapter1Service::sell_equipment_batch);
  console.add("Chapter1Service.switch_partner", &Chapter1Service::switch_partner);
  console.add("Chapter1Service.save_default_formation", &Chapter1Service::save_default_formation);
  console.add("Chapter1Service.equip_item", &Chapter1Service::equip_item);
  console.add("Chapter1Service.set_equipped_skills", &Chapter1Service::set_equipped_skills);

  console.add("ExplorationService.snapshot", &ExplorationService::snapshot);
  console.add("ExplorationService.list_entries", &ExplorationService::list_entries);
  console.add("ExplorationService.enter", &ExplorationService::enter);
  console.add("ExplorationService.acknowledge_dungeon_stamina_intro",
              &ExplorationService::acknowledge_dungeon_stamina_intro);
  console.add("ExplorationService.acknowledge_strength_warning",
              &ExplorationService::acknowledge_strength_warning);
  console.add("ExplorationService.choose_survivor_boon", &ExplorationService::choose_survivor_boon);
  console.add("ExplorationService.preview_move", &ExplorationService::preview_move);
  console.add("ExplorationService.move_to", &ExplorationService::move_to);
  console.add("ExplorationService.open_current_room", &ExplorationService::open_current_room);
  console.add("ExplorationService.choose_room_option", &ExplorationService::choose_room_option);
  console.add("ExplorationService.search_current_room", &ExplorationService::search_current_room);
  console.add("ExplorationService.choose_hidden_passive",
              &ExplorationService::choose_hidden_passive);
  console.add("ExplorationService.start_room_battle", &ExplorationService::start_room_battle);
  console.add("ExplorationService.recover_battle", &ExplorationService::recover_battle);
  console.add("ExplorationService.complete_battle_playback",
              &ExplorationService::complete_battle_playback);
  console.add("ExplorationService.abandon_room_battle", &ExplorationService::abandon_room_battle);
  console.add("ExplorationService.choose_level_up", &ExplorationService::choose_level_up);
  console.add("ExplorationService.choose_endpoint_artifact",
              &ExplorationService::choose_endpoint_artifact);
  console.add("ExplorationService.choose_endpoint_passive",
              &ExplorationService::choose_endpoint_passive);
  console.add("ExplorationService.choose_demon_contract",
              &ExplorationService::choose_demon_contract);
  console.add("ExplorationService.finish_endpoint_room", &ExplorationService::finish_endpoint_room);
  console.add("ExplorationService.descend", &ExplorationService::descend);
  console.add("ExplorationService.withdraw", &ExplorationService::withdraw, {""});
  console.add("ExplorationService.defeat", &ExplorationService::defeat);
  console.add("ExplorationService.choose_desperate_satchel",
              &ExplorationService::choose_desperate_satchel);
  console.add("ExplorationService.set_equipped_skills", &ExplorationService::set_equipped_skills);
  console.add("ExplorationService.equip_item", &ExplorationService::equip_item);
  console.add("ExplorationService.prepare_expedition_skill",
              &ExplorationService::prepare_expedition_skill);
  console.add("ExplorationService.set_battle_formation", &ExplorationService::set_battle_formation,
              {false});
  console.add("ExplorationService.open_stamina_supply", &ExplorationService::open_stamina_supply);
  console.add("ExplorationService.choose_stamina_supply",
              &ExplorationService::choose_stamina_supply);
  console.add("ExplorationService.use_dry_ration", &ExplorationService::use_dry_ration);

  console.add("MetaCycleService.profile_root", &MetaCycleService::profile_root);
  console.add("MetaCycleService.initialize", &MetaCycleService::initialize, {"", 1, false});
  console.add("MetaCycleService.snapshot", &MetaCycleService::snapshot);
  console.add("MetaCycleService.recover", &MetaCycleService::recover);
  console.add("MetaCycleService.command", &MetaCycleService::command, {Object{}});
  console.add("MetaCycleService.speed_available", &MetaCycleService::speed_available);

  using Milestones = CampaignMilestoneService;
  console.add("CampaignMilestoneService.prepare_day7", &Milestones::prepare_day7);
  console.add("CampaignMilestoneService.prepare_day14", &Milestones::prepare_day14);
  console.add("CampaignMilestoneService.prepare_day21", &Milestones::prepare_day21);
  console.add("CampaignMilestoneService.choose_day7", &Milestones::choose_day7);
  console.add("CampaignMilestoneService.choose_day14", &Milestones::choose_day14);
  console.add("CampaignMilestoneService.choose_day21", &Milestones::choose_day21);
  console.add("CampaignMilestoneService.commit_day8", &Milestones::commit_day8);
  console.add("CampaignMilestoneService.commit_day14", &Milestones::commit_day14);
  console.add("CampaignMilestoneService.commit_day21", &Milestones::commit_day21);
  console.add("CampaignMilestoneService.continue_day15", &Milestones::continue_day15);
  console.add("CampaignMilestoneService.day14_waiting_model", &Milestones::day14_waiting_model);

  console.add("FinalChallengeService.snapshot", &FinalChallengeService::snapshot);
  console.add("FinalChallengeService.start", &FinalChallengeService::start);
  console.add("FinalChallengeService.recover", &FinalChallengeService::recover);
  console.add("FinalChallengeService.complete", &FinalChallengeService::complete);
}
