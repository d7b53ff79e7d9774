#pragma once

#include <functional>
#include <map>
#include <optional>
#include <string>

#include "services/commands/campaign_milestone_service.h"
#include "services/commands/chapter1_service.h"
#include "services/commands/exploration_service.h"
#include "services/commands/final_challenge_service.h"
#include "services/commands/meta_cycle_service.h"
#include "services/saves/profile_save_service.h"
#include "ui_dev/game_screen/game_services.h"

// The services that the game is played with. They share one store and one content.
class PlayedServices : public GameServices {
 public:
  // The folder of the profile; by itself the player's own, or that of a moment for tests that the
  // game was started with.
  explicit PlayedServices(const std::string& folder = folder_at_start());
  ~PlayedServices() override { end_tasks(); }

  Value open() override;
  const ContentDB& content() const override { return content_; }
  Task<Value> open_profile(bool session_only_confirmed) override;
  Task<Value> check_storage() override { return saves_.persistence_self_test(); }
  Task<Value> answer(Command command) override;
  // Whether a service has a row for that command.
  bool knows(const std::string& command) const { return calls_.contains(command); }
  Value project(const Value& run) const override;
  bool is_writing() const override { return saves_.is_checkpoint_writing(); }
  Value checkpoint() const override { return saves_.checkpoint_info(); }

 private:
  static std::string folder_at_start();
  template <class Service>
  void offer(const std::string& service_name, Service& service);

  const std::string folder_;
  ContentDB content_;
  ProfileSaveService saves_;
  Chapter1Service world_{&saves_, &content_};
  ExplorationService exploration_{&saves_, &content_};
  CampaignMilestoneService milestones_{&saves_, &content_};
  FinalChallengeService final_{&saves_, &content_};
  MetaCycleService profile_{&saves_, &content_};
  std::map<std::string, std::function<std::optional<Task<Value>>(const Value& arguments)>> calls_;
};
