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

template <class T>
T plain(const Value& value) {
  if constexpr (std::is_same_v<T, std::string>) {
    return value.as_text();
  } else if constexpr (std::is_same_v<T, bool>) {
    return value.as_bool();
  } else if constexpr (std::is_integral_v<T>) {
    return static_cast<T>(value.as_int());
  } else {
    return value;
  }
}

// Calls a service's function with plain values.
template <class Service, class... Parameters>
auto call_of(Service& service, Task<Value> (Service::*function)(Parameters...)) {
  return [&service, function](const std::vector<Value>& given) {
    return [&]<size_t... i>(std::index_sequence<i...>) {
      const auto argument = [&](size_t at) { return at < given.size() ? given[at] : Value(); };
      return (service.*function)(plain<std::remove_cvref_t<Parameters>>(argument(i))...);
    }
    (std::index_sequence_for<Parameters...>());
  };
}

}  // namespace

PlayedServices::PlayedServices()
    : saves_(MetaCycleService::profile_root(profile_base(), 1)), calls_(all_calls()) {}

// Every command that a page can send.
std::map<std::string, PlayedServices::Call> PlayedServices::all_calls() {
  std::map<std::string, Call> calls;
  const auto world = [&](const char* name, auto command) {
    calls[std::string("Chapter1Service.") + name] = call_of(world_, command);
  };
  const auto expedition = [&](const char* name, auto command) {
    calls[std::string("ExplorationService.") + name] = call_of(exploration_, command);
  };
  using World = Chapter1Service;
  world("snapshot", &World::snapshot);
  world("complete_intro", &World::complete_intro);
  world("acknowledge_guild_fee_notice", &World::acknowledge_guild_fee_notice);
  world("acknowledge_result", &World::acknowledge_result);
  world("next_day", &World::next_day);
  world("choose_world_level_up", &World::choose_world_level_up);
  world("confirm_move", &World::confirm_move);
  world("open_location_panel", &World::open_location_panel);
  world("close_location_panel", &World::close_location_panel);
  world("start_side_quest", &World::start_side_quest);
  world("choose_event_option", &World::choose_event_option);
  world("recover_pending_event_battle", &World::recover_pending_event_battle);
  world("retry_failed_battle", &World::retry_failed_battle);
  world("complete_event_battle", &World::complete_event_battle);
  world("open_dialogue", &World::open_dialogue);
  world("advance_dialogue", &World::advance_dialogue);
  world("open_chapter2_dialogue", &World::open_chapter2_dialogue);
  world("advance_chapter2_dialogue", &World::advance_chapter2_dialogue);
  world("donate_beggar", &World::donate_beggar);
  world("answer_dragon_help", &World::answer_dragon_help);
  world("enter_dragon_valley", &World::enter_dragon_valley);
  world("leave_dragon_valley", &World::leave_dragon_valley);
  world("offer_dragon_relics", &World::offer_dragon_relics);
  world("start_dragon_guardian", &World::start_dragon_guardian);
  world("start_day7_pursuer", &World::start_day7_pursuer);
  world("start_day14_pursuer", &World::start_day14_pursuer);
  world("start_day21_pursuer", &World::start_day21_pursuer);
  world("complete_day7_pursuer", &World::complete_day7_pursuer);
  world("complete_day14_pursuer", &World::complete_day14_pursuer);
  world("complete_day21_pursuer", &World::complete_day21_pursuer);
  world("end_completed_campaign", &World::end_completed_campaign);
  world("use_service", &World::use_service);
  world("sell_equipment", &World::sell_equipment);
  world("sell_equipment_batch", &World::sell_equipment_batch);
  world("switch_partner", &World::switch_partner);
  world("save_default_formation", &World::save_default_formation);
  world("equip_item", &World::equip_item);
  world("set_equipped_skills", &World::set_equipped_skills);

  using Exploration = ExplorationService;
  expedition("snapshot", &Exploration::snapshot);
  expedition("enter", &Exploration::enter);
  expedition("acknowledge_dungeon_stamina_intro", &Exploration::acknowledge_dungeon_stamina_intro);
  expedition("acknowledge_strength_warning", &Exploration::acknowledge_strength_warning);
  expedition("choose_survivor_boon", &Exploration::choose_survivor_boon);
  expedition("preview_move", &Exploration::preview_move);
  expedition("move_to", &Exploration::move_to);
  expedition("choose_room_option", &Exploration::choose_room_option);
  expedition("search_current_room", &Exploration::search_current_room);
  expedition("choose_hidden_passive", &Exploration::choose_hidden_passive);
  expedition("start_room_battle", &Exploration::start_room_battle);
  expedition("recover_battle", &Exploration::recover_battle);
  expedition("complete_battle_playback", &Exploration::complete_battle_playback);
  expedition("choose_level_up", &Exploration::choose_level_up);
  expedition("choose_endpoint_artifact", &Exploration::choose_endpoint_artifact);
  expedition("choose_endpoint_passive", &Exploration::choose_endpoint_passive);
  expedition("finish_endpoint_room", &Exploration::finish_endpoint_room);
  expedition("descend", &Exploration::descend);
  expedition("withdraw", &Exploration::withdraw);
  expedition("choose_desperate_satchel", &Exploration::choose_desperate_satchel);
  expedition("open_stamina_supply", &Exploration::open_stamina_supply);
  expedition("choose_stamina_supply", &Exploration::choose_stamina_supply);
  expedition("use_dry_ration", &Exploration::use_dry_ration);
  expedition("equip_item", &Exploration::equip_item);
  expedition("choose_demon_contract", &Exploration::choose_demon_contract);
  expedition("set_equipped_skills", &Exploration::set_equipped_skills);

  using Milestones = CampaignMilestoneService;
  const auto milestone = [&](const char* name, auto command) {
    calls[std::string("CampaignMilestoneService.") + name] = call_of(milestones_, command);
  };
  milestone("choose_day7", &Milestones::choose_day7);
  milestone("choose_day14", &Milestones::choose_day14);
  milestone("choose_day21", &Milestones::choose_day21);
  milestone("commit_day8", &Milestones::commit_day8);
  milestone("commit_day14", &Milestones::commit_day14);
  milestone("commit_day21", &Milestones::commit_day21);
  milestone("continue_day15", &Milestones::continue_day15);

  using Final = FinalChallengeService;
  calls["FinalChallengeService.start"] = call_of(final_, &Final::start);
  calls["FinalChallengeService.recover"] = call_of(final_, &Final::recover);
  calls["FinalChallengeService.complete"] = call_of(final_, &Final::complete);

  using Profile = MetaCycleService;
  calls["MetaCycleService.snapshot"] = call_of(profile_, &Profile::snapshot);
  calls["MetaCycleService.command"] = call_of(profile_, &Profile::command);
  calls["SaveService.abandon_corrupt_run"] =
      call_of<SaveService>(saves_, &SaveService::abandon_corrupt_run);
  calls["SaveService.confirm_reset_corrupt_meta"] =
      call_of<SaveService>(saves_, &SaveService::confirm_reset_corrupt_meta);
  return calls;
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
  co_return co_await call->second(command.arguments);
}

Value PlayedServices::project(const Value& run) const {
  return exploration_.project_saved_run(run);
}
