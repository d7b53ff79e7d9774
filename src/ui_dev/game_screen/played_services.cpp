#include "ui_dev/game_screen/played_services.h"

#include <utility>

#include "core/failure.h"
#include "core/log.h"
#include "services/content_checks/content_loader.h"
#include "services/test_entries/chapter2_test_entry.h"
#include "services/test_entries/chapter3_test_entry.h"
#include "services/test_entries/hidden_room_observation_fixture.h"

namespace {

constexpr char kOlderFolder[] = "phase5_diagnostics";

}  // namespace

std::string PlayedServices::folder_at_start() {
  return Chapter3TestEntry::enabled()   ? Chapter3TestEntry::ROOT
         : Chapter2TestEntry::enabled() ? Chapter2TestEntry::ROOT
                                        : kOlderFolder;
}

PlayedServices::PlayedServices(const std::string& folder)
    : folder_(folder), saves_(MetaCycleService::profile_root(folder, 1)) {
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
  const bool is_players = folder_ == kOlderFolder;
  const Value opened =
      co_await profile_.initialize(is_players ? kOlderFolder : "", 1, session_only_confirmed);
  const bool is_chapter3 = folder_ == Chapter3TestEntry::ROOT;
  if (!opened.flag("ok") || (!is_chapter3 && folder_ != Chapter2TestEntry::ROOT)) co_return opened;
  const Value installed = co_await (is_chapter3 ? Chapter3TestEntry::install(saves_, content_)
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
  const Value answer = co_await std::move(*task);
  co_await HiddenRoomObservationFixture::keep(saves_, answer["document"]);
  co_return answer;
}

Value PlayedServices::project(const Value& run) const {
  return exploration_.project_saved_run(run);
}
