/*
 * Brings a finished run to its terminal state in `phase7_terminal` and leads the player through
 * the choices still open there. prepare_terminal records the decided battle, then
 * _next_terminal_choice offers the upgrades one by one and, after a victory, a trait; choose
 * applies an answer and asks for the next. An empty `choice` means that nothing is left to decide.
 * A completed campaign goes through prepare_completed_campaign_terminal instead, which offers no
 * choices.
 */
#include "services/campaign/run_ending.h"

#include "core/is.h"
#include "services/builds/level_up_service.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/cycle_endings.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/campaign/level_up_groups.h"
#include "services/campaign/pursuer_traits.h"
#include "services/documents/chapter_context.h"
#include "services/text/refusal.h"

namespace {

constexpr char kUndecided[] = "text_code_service_meta_cycle_service_43f921a7059c";
constexpr char kUnfinishedCampaign[] = "text_code_service_meta_cycle_service_62add7bd925c";
constexpr char kDamagedVictory[] = "text_code_service_meta_cycle_service_0d0457340332";
constexpr char kFinalBattleWaits[] = "text_code_service_meta_cycle_service_2250f4e81577";
constexpr char kDamagedRun[] = "text_code_service_meta_cycle_service_87544ee39302";
constexpr char kChoiceChanged[] = "text_code_service_meta_cycle_service_271b921de4fc";

constexpr char kFirstPursuer[] = "encounter_ch1_first_pursuer";

Value ended(const Value& run) {
  return Object{{"ok", true}, {"run", run}};
}

Value offer_level_up(const ContentDB& content, Value run) {
  RngService rng;
  // The draw must go on from the run's own random streams, so a state that cannot be read ends in
  // a refusal rather than a fresh start.
  if (rng.import_state(run["rng_streams"]) != RngService::Status::kOk) {
    return refusal("rng_invalid", kDamagedRun);
  }
  const Value offered = LevelUpGroups::offer(content, rng, run, "terminal/" + run.text("run_id"),
                                             run["phase7_terminal"].integer("remaining_groups"));
  if (!offered.flag("ok")) return offered;
  // The choice now stands in two places, here and in `world_level_up`; choose reads the latter
  // first.
  run.set("phase7_terminal", "choice", offered["choice"]);
  return ended(run);
}

}  // namespace

Value RunEnding::terminal_record(const ContentDB& content, const Value& receipt,
                                 const Value& result, int64_t days, bool campaign_complete) {
  // The settlement settings are written into the record, so the run carries those that held when
  // it ended.
  return Object{{"victory", result.text("code") == "victory"},
                {"battle_id", receipt.text("battle_id")},
                {"settlement_config", content.get_balance()["meta_cycle"].as_object()},
                {"result_hash", receipt.text("result_hash")},
                {"result", result},
                {"choice", Object{}},
                {"traits", Value::array()},
                {"trait_selected", ""},
                {"remaining_groups", 0},
                {"days", days},
                {"campaign_complete", campaign_complete}};
}

Value RunEnding::prepare_terminal(const ContentDB& content, const Value& run, const Value& record) {
  const Value result = record["result"];
  if (!Is::one_of(result["code"], {"victory", "defeat"})) {
    return refusal("terminal_result", kUndecided);
  }
  Value terminal =
      terminal_record(content, record, result, run["chapter1"].integer("day", 7), false);
  // Kept in the record, so the later question and the answer to it draw on the same list.
  terminal.set("traits", terminal["settlement_config"]["pursuer_traits"].as_array());
  Value next = run;
  next.erase("phase7_terminal_pending");
  // Only a victory brings experience. After a defeat no levels are left and no trait is offered,
  // so the choice is empty at once.
  if (terminal.flag("victory")) {
    const int64_t xp = content.get_definition("encounters", kFirstPursuer).integer("victory_xp");
    const Value grown = LevelUpService::grant_xp(run["chapter1"], xp);
    if (!grown.flag("ok")) return grown;
    next.set("chapter1", grown["chapter1"]);
    terminal.set("remaining_groups", grown["levels_gained"]);
    terminal.set("xp_granted", xp);
  }
  next.set("phase7_terminal", terminal);
  return _next_terminal_choice(content, next);
}

Value RunEnding::prepare_completed_campaign_terminal(const ContentDB& content, const Value& run) {
  const int64_t day = run["chapter1"].integer("day");
  const Value campaign = run["campaign"];
  // The day and the chapter must fit together: 14 with the second chapter, 21 with the third.
  const bool is_complete = (day == 14 && campaign.flag("chapter2_complete")) ||
                           (day == 21 && campaign.flag("chapter3_complete"));
  if (!ChapterContext::is_campaign(run) || !is_complete) {
    return refusal("campaign_not_complete", kUnfinishedCampaign);
  }
  Value next = run;
  Value receipt = campaign["milestones"]["day" + std::to_string(day)];
  if (day == 21) {
    if (!Chapter3State::valid_completion(run)) {
      return refusal("campaign_receipt_invalid", kDamagedVictory);
    }
    const Value challenge = campaign["final_challenge"];
    const bool has_final =
        CycleProgressionRules::number(run) >= CycleProgressionRules::FIRST_FINAL_CYCLE;
    // From the fourth cycle on, completing the chapter is not enough: the final battle must be won
    // too.
    if (has_final && challenge.text("state") != "completed") {
      return refusal("final_battle_required", kFinalBattleWaits);
    }
    // Earlier cycles get their ending here unless the run has one already, which is then kept.
    if (!has_final && !campaign.has("cycle_ending")) CycleEndings::attach_ending(next);
    // The record should name the battle that ended the run, which here is the final one and not
    // the milestone of day 21.
    if (CycleProgressionRules::is_final(run)) receipt = challenge["receipt"];
  }
  Value terminal = terminal_record(content, receipt, Object{{"code", "victory"}}, day, true);
  terminal.set("xp_granted", 0);
  next.set("phase7_terminal", terminal);
  return ended(next);
}

Value RunEnding::_next_terminal_choice(const ContentDB& content, const Value& run) {
  const Value terminal = run["phase7_terminal"];
  // Upgrades come before the trait. A victory with two levels asks for two upgrades, then the
  // trait, and then leaves the choice empty.
  if (terminal.integer("remaining_groups") > 0) return offer_level_up(content, run);
  const bool has_traits = terminal.flag("victory") && terminal.text("trait_selected").empty();
  Value next = run;
  next.set("phase7_terminal", "choice",
           has_traits ? PursuerTraits::choice(terminal["traits"], "trait/" + run.text("run_id"))
                      : Object{});
  return ended(next);
}

Value RunEnding::choose(const ContentDB& content, const Value& run, const std::string& choice_id,
                        const std::string& selected_id) {
  const Value holder = run["chapter1"]["world_level_up"];
  const Value choice =
      holder.is_object() ? holder["blocking_choice"] : run["phase7_terminal"]["choice"];
  // The answer must name the open choice and one of its candidates. An answer sent twice fails the
  // second time if the choice has moved on.
  if (choice_id.empty() || choice["choice_id"] != choice_id ||
      !choice["candidate_ids"].contains(selected_id)) {
    return refusal("choice_changed", kChoiceChanged);
  }
  Value next = run;
  if (choice.text("type") == "level_up") {
    const Value taken = LevelUpGroups::take(content, next, selected_id);
    if (!taken.flag("ok")) return taken;
    next.set("phase7_terminal", "remaining_groups", taken["remaining_groups"]);
  } else {
    next.set("phase7_terminal", "trait_selected", selected_id);
    // `trait_selected` keeps _next_terminal_choice from asking again, while this is what gives the
    // prince the trait.
    PursuerTraits::give(next, run["phase7_terminal"]["traits"], selected_id);
  }
  return _next_terminal_choice(content, next);
}
