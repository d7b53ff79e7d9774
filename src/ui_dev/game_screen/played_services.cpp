#include "ui_dev/game_screen/played_services.h"

#include <utility>

#include "core/failure.h"
#include "core/log.h"
#include "services/content_checks/content_loader.h"
#include "services/test_entries/chapter2_test_entry.h"
#include "services/test_entries/chapter3_test_entry.h"

namespace {

constexpr char kOlderFolder[] = "phase5_diagnostics";

// Whoever begins at a moment for tests plays in a profile of its own.
std::string profile_base() {
  return Chapter3TestEntry::enabled()   ? Chapter3TestEntry::ROOT
         : Chapter2TestEntry::enabled() ? Chapter2TestEntry::ROOT
                                        : kOlderFolder;
}

}  // namespace

PlayedServices::PlayedServices() : saves_(MetaCycleService::profile_root(profile_base(), 1)) {
  offer("Chapter1Service", world_);
  offer("ExplorationService", exploration_);
  offer("CampaignMilestoneService", milestones_);
  offer("FinalChallengeService", final_);
  offer("MetaCycleService", profile_);
  offer<SaveService>("SaveService", saves_);
}

// Lets pages send every command of a service.
template <class Service>
void PlayedServices::offer(const std::string& service_name, Service& service) {
  for (const ServiceCommand<Service>& command : Service::commands()) {
    calls_[service_name + "." + command.name] = [&](const Value& arguments) {
      return command.begin(service, arguments);
    };
  }
}

Value PlayedServices::open() {
  return ContentLoader::load_from_root(content_);
}

Task<Value> PlayedServices::open_profile(bool session_only_confirmed) {
  const bool is_test = Chapter3TestEntry::enabled() || Chapter2TestEntry::enabled();
  const Value opened =
      co_await profile_.initialize(is_test ? "" : kOlderFolder, 1, session_only_confirmed);
  if (!is_test || !opened.flag("ok")) co_return opened;
  const Value installed =
      co_await (Chapter3TestEntry::enabled() ? Chapter3TestEntry::install(saves_, content_)
                                             : Chapter2TestEntry::install(saves_, content_));
  if (!installed.flag("ok")) co_return installed;
  co_return co_await profile_.recover();
}

Task<Value> PlayedServices::answer(Command command) {
  const auto call = calls_.find(command.name);
  if (call == calls_.end()) {
    Log::error("No service knows " + command.name);
    co_return failure("unknown_command", command.name);
  }
  std::optional<Task<Value>> task = call->second(Value::array(command.arguments));
  if (!task) {
    Log::error("The arguments do not fit " + command.name);
    co_return failure("unfit_arguments", command.name);
  }
  co_return co_await std::move(*task);
}

Value PlayedServices::project(const Value& run) const {
  return exploration_.project_saved_run(run);
}
