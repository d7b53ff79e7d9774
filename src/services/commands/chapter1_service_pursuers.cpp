/*
 * Fights the pursuer on days 7, 14 and 21 and carries on from the outcome, and also ends a
 * finished campaign and sets up trial situations. Starting and completing are separate commands,
 * because the player watches the battle in between. A defeat ends the run through a rule, while a
 * victory is handed to CampaignMilestoneService.
 */
#include "services/commands/campaign_milestone_service.h"
#include "services/commands/chapter1_service.h"
#include "services/saves/profile_save_service.h"
#include "services/world/pursuer_battles.h"
#include "services/world/trial_setups.h"
#include "services/world/world_battles.h"

Task<Value> Chapter1Service::start_pursuer(int64_t day) {
  const Value begun =
      co_await take_step([=](Value& run) { return PursuerBattles::start(run, day); });
  if (!begun.flag("ok")) co_return begun;
  const Value run = begun["document"];
  // The start leaves its battle pending in the saved run, and from there it is fought like any
  // other event battle.
  co_return co_await _start_battle(run, WorldBattles::pending(run));
}

// A victory goes on in the profile, which has frozen it when the battle was saved.
Task<Value> Chapter1Service::complete_pursuer(int64_t day) {
  // True only if the save service is a ProfileSaveService, since the cast gives null for others.
  const bool in_profile = dynamic_cast<ProfileSaveService*>(save_service_);
  const Value loaded = co_await _load_run();
  if (!loaded.flag("ok")) co_return loaded;
  const Value run = loaded["document"];
  const Value outcome = PursuerBattles::outcome(run, day, in_profile);
  if (!outcome.flag("ok")) co_return outcome;
  if (!outcome.flag("won")) {
    co_return co_await change_run(
        [=, this](Value& run) { return PursuerBattles::end_run(*content_, run, day, in_profile); },
        run);
  }
  CampaignMilestoneService milestones(save_service_, content_);
  const Value prepared = co_await milestones.prepare(day);
  if (!prepared.flag("ok")) co_return prepared;
  // The milestone service works through the save service and not on the run held here, so the
  // answer needs a fresh load.
  const Value rewarded = co_await _load_run();
  if (!rewarded.flag("ok")) co_return rewarded;
  Value answer = _response(rewarded["document"]);
  answer.set("campaign_milestone", true);
  // Day 14 answers with campaign_milestone and milestone_day 14, while day 7 answers with
  // campaign_milestone alone.
  if (day != 7) answer.set("milestone_day", day);
  co_return answer;
}

Task<Value> Chapter1Service::end_completed_campaign() {
  return change_run(
      [this](Value& run) { return PursuerBattles::end_completed_campaign(*content_, run); });
}

Task<Value> Chapter1Service::setup_diagnostic_event(std::string event_id, int64_t day,
                                                    std::string location_id) {
  // Takes the run's own random streams, as the ordinary commands do.
  return change_run([=, this](Value& run, RngService& rng) {
    return TrialSetups::setup_diagnostic_event(*content_, rng, run, event_id, day, location_id);
  });
}

Task<Value> Chapter1Service::setup_diagnostic_day7() {
  return change_run(TrialSetups::setup_diagnostic_day7);
}
