#include "console/calls.h"
#include "console/kept_commands.h"
#include "services/commands/chapter1_service.h"
#include "services/commands/exploration_service.h"

void add_command_calls(Console& console) {
  console.add("Chapter1Service.acknowledge_result", &Chapter1Service::acknowledge_result, {false});

  console.add("ExplorationService.snapshot", &ExplorationService::snapshot);
  console.add("ExplorationService.choose_hidden_passive",
              &ExplorationService::choose_hidden_passive);
  console.add("ExplorationService.set_equipped_skills", &ExplorationService::set_equipped_skills);
}
