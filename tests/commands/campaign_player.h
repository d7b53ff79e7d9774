#pragma once

#include <functional>
#include <string>

#include "commands/day_player.h"
#include "services/commands/campaign_milestone_service.h"
#include "services/commands/final_challenge_service.h"
#include "services/commands/meta_cycle_service.h"

// Plays whole campaigns in a profile as the game's screen leads through them. All that it does
// follows from the profile and its run, so it goes on from wherever it finds them.
class CampaignPlayer {
 public:
  explicit CampaignPlayer(TestGame& game)
      : profile(&game.saves(), &game.content()),
        milestones(&game.saves(), &game.content()),
        final_battle(&game.saves(), &game.content()),
        days(game) {
    days.is_idle = true;
  }

  using Moment = std::function<bool(const Value& cycle)>;
  // Does one thing after the other until the profile has come to that moment. Answers the profile's
  // cycle then, or the first refusal.
  Value play_until(const Moment& moment);
  // Does something in the profile, as the screen asks for it.
  Value act(const std::string& action, Value arguments = Object{});

  Value cycle();

  MetaCycleService profile;
  CampaignMilestoneService milestones;
  FinalChallengeService final_battle;
  DayPlayer days;

 private:
  Value step(const Value& cycle);
  Value start_run(const Value& cycle);
  Value play_run();
  Value fight(const Value& run);
  Value end_chapter(const Value& journal);
  Value end_run(const Value& run);
};
