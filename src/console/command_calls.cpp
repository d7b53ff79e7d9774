/*
 * Makes the commands of five services callable as service name, dot and command name, and adds
 * three single functions.
 */
#include "console/calls.h"
#include "console/kept_commands.h"
#include "services/commands/campaign_milestone_service.h"
#include "services/commands/chapter1_service.h"
#include "services/commands/exploration_service.h"
#include "services/commands/final_challenge_service.h"
#include "services/commands/meta_cycle_service.h"

void add_command_calls(Console& console) {
  // Each entry keeps a reference into the service's `commands()`, so that list must outlive the
  // console.
  console.add_commands<Chapter1Service>("Chapter1Service");
  console.add_commands<ExplorationService>("ExplorationService");
  console.add_commands<MetaCycleService>("MetaCycleService");
  console.add_commands<CampaignMilestoneService>("CampaignMilestoneService");
  console.add_commands<FinalChallengeService>("FinalChallengeService");

  // Added after the commands, so these would replace commands of the same name.
  console.add("MetaCycleService.profile_root", &MetaCycleService::profile_root);
  console.add("MetaCycleService.speed_available", &MetaCycleService::speed_available);
  console.add("CampaignMilestoneService.day14_waiting_model",
              &CampaignMilestoneService::day14_waiting_model);
}
