#include "services/profile/settlement.h"

#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/cycle_endings.h"
#include "services/campaign/run_ending.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/economy/balance_revision_rules.h"
#include "services/profile/profile_texts.h"
#include "services/saves/profile_save_service.h"
#include "services/stories/beggar_quest_rules.h"

using namespace profile_texts;

namespace {

// How many dungeons the run has cleared in the chapters that it has come to.
int64_t count_endpoints(const Value& run, int64_t days) {
  const Value dungeons = run["chapter1"]["dungeons"];
  int64_t count =
      dungeons.flag("goblin_endpoint_complete") + dungeons.flag("bone_endpoint_complete");
  for (const char* const dungeon : {"fortress", "abbey"}) {
    count += days > 7 && run["chapter2"][dungeon].flag("endpoint_complete");
  }
  for (const char* const dungeon : {"forge", "archive"}) {
    count += Chapter3State::safe_clear(run["chapter3"], dungeon);
  }
  return count;
}

// Puts the blessing aside that the run's beggars have for the next one.
Value queue_beggar_reward(Value& cycle, const Value& run) {
  const Value receipt = BeggarQuestRules::reward_receipt(run["chapter1"], run.text("run_id"));
  if (receipt.empty()) return ProfileChange::done();
  const Value queued =
      BeggarQuestRules::queue_entitlement(cycle["beggar_rights"].as_object(), receipt);
  if (queued.flag("ok")) cycle.set("beggar_rights", queued["rights"]);
  return queued;
}

}  // namespace

Value Settlement::choose(ProfileChange& change) {
  Value& cycle = change.cycle;
  // An advertisement may have changed what there is to choose.
  const Value run =
      MetaCycleRules::apply_entitlement(cycle["terminal_run"], Object{{"cycle", cycle}});
  const Value chosen = RunEnding::choose(change.content, run, change.arguments.text("choice_id"),
                                         change.arguments.text("selected_id"));
  if (!chosen.flag("ok")) return chosen;
  cycle.set("terminal_run", chosen["run"]);
  return change.done();
}

Value Settlement::settle(ProfileChange& change) {
  Value& cycle = change.cycle;
  const Value run = cycle["terminal_run"];
  const Value terminal = run["phase7_terminal"];
  if (!terminal.is_object()) return change.refuse("playback_pending", kBattleGoesOn);
  if (!terminal["choice"].empty()) return change.refuse("choices_pending", kChoicesLeft);
  const Value blessed = queue_beggar_reward(cycle, run);
  if (!blessed.flag("ok")) return blessed;
  const Value cleared = CycleEndings::queue_clear(cycle, run);
  if (!cleared.flag("ok")) return cleared;

  const Value rules = change.settings();
  const Value breakdown = BalanceRevisionRules::legacy_reward(run, rules);
  const int64_t reward = breakdown.integer("total");
  const int64_t balance = cycle.integer("balance");
  const std::string id = cycle.text("profile_id") + "/" + run.text("run_id") + "/settlement";
  if (!change.can_add(balance, reward)) return change.refuse("overflow", kTooMuchReward);
  if (cycle["settlements"].has(id)) return change.refuse("already_settled", kSettledBefore);
  const int64_t days = terminal.integer("days", 7);
  const Value settlement = Object{{"id", id},
                                  {"run_id", run["run_id"]},
                                  {"victory", terminal["victory"]},
                                  {"days", days},
                                  {"campaign_complete", terminal.flag("campaign_complete")},
                                  {"endpoints", count_endpoints(run, days)},
                                  {"base_reward", reward},
                                  {"base_credited", true},
                                  {"ad_status", "available"},
                                  {"rules", rules},
                                  {"breakdown", breakdown}};
  cycle.set("settlement", settlement);
  cycle.set("settlements", id, settlement);
  cycle.set("balance", balance + reward);
  cycle.set("lifecycle", "settlement");
  return change.done();
}

Value Settlement::leave(ProfileChange& change) {
  Value& cycle = change.cycle;
  if (cycle.text("lifecycle") == "active_run") {
    if (change.run.flag("ok")) {
      const Value blessed = queue_beggar_reward(cycle, change.run["document"]);
      if (!blessed.flag("ok")) return blessed;
    } else if (!ProfileSaveService::is_gone(
                   change.run.text_or("status", change.run.text("step")))) {
      return change.run;
    }
    // What the run was in the middle of ends with it.
    for (const char* const journal : {"campaign_transition", "final_challenge", "battle_revive"}) {
      cycle.erase(journal);
    }
  }
  cycle.set("lifecycle", "meta_ready");
  return change.done();
}

Value Settlement::decline_revive(ProfileChange& change) {
  if (!change.run.flag("ok")) return change.run;
  const Value run = change.run["document"];
  if (!BattleReviveRules::available(change.cycle, run)) {
    return change.refuse("revive_closed", kNoRevive);
  }
  change.cycle.set("revive_declined", BattleReviveRules::fingerprint(run));
  return change.done();
}
