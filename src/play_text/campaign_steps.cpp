/*
 * Reads the profile and the run and appends to a StepList the commands that can follow at the end
 * of a chapter or between runs. `add_profile` picks its builder by the profile's lifecycle,
 * `add_chapter_end` by the flags, day and battle of the run. Profile actions pass through `offer`,
 * which leaves out what their own rule refuses; the other commands rest on the checks made here
 * alone. Nothing is carried out here: a step is a label, the name of a command and its arguments.
 */
#include "play_text/campaign_steps.h"

#include <algorithm>
#include <iterator>

#include "core/is.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/meta_cycle_rules.h"
#include "services/profile/growth_prices.h"
#include "services/profile/profile_action.h"
#include "services/text/display_locale.h"

namespace {

// The commands of the days on which a pursuer comes.
struct Milestone {
  int64_t day;
  // Listed by `add_chapter_end` while no battle is resolved or pending.
  const char* start;
  // Listed once the battle is resolved, and by `add_ending` for a run that has no terminal record
  // yet.
  const char* complete;
  const char* prepare;
  const char* choose;
  // Listed when the journal holds no choice. The first row names day 8 here, the others their own
  // day.
  const char* commit;
};
constexpr Milestone kMilestones[] = {
    {7, "Chapter1Service.start_day7_pursuer", "Chapter1Service.complete_day7_pursuer",
     "CampaignMilestoneService.prepare_day7", "CampaignMilestoneService.choose_day7",
     "CampaignMilestoneService.commit_day8"},
    {14, "Chapter1Service.start_day14_pursuer", "Chapter1Service.complete_day14_pursuer",
     "CampaignMilestoneService.prepare_day14", "CampaignMilestoneService.choose_day14",
     "CampaignMilestoneService.commit_day14"},
    {21, "Chapter1Service.start_day21_pursuer", "Chapter1Service.complete_day21_pursuer",
     "CampaignMilestoneService.prepare_day21", "CampaignMilestoneService.choose_day21",
     "CampaignMilestoneService.commit_day21"}};

// Day 14 gives the second row. A day without a row, such as 15, gives the row of day 7, so the
// answer means something only for the days in the table.
const Milestone& milestone_of(int64_t day) {
  const auto* const found = std::ranges::find(kMilestones, day, &Milestone::day);
  return found == std::end(kMilestones) ? kMilestones[0] : *found;
}

// No journal and a committed one both count as closed; any other stage keeps the profile waiting.
bool is_journal_open(const Value& cycle) {
  const Value journal = cycle["campaign_transition"];
  return !journal.empty() && journal.text("stage") != "committed";
}

// Offers something to do in the profile, if its own rule would do it now.
void offer(StepList& list, const Value& cycle, const std::string& text, const std::string& action,
           Value arguments = Object{}) {
  // `action` has to be a name from this table, because the result of the search is used without a
  // check.
  const std::vector<ProfileAction>& all = ProfileAction::all();
  const auto known = std::ranges::find(all, action, &ProfileAction::name);
  ProfileChange change{list.content, cycle, arguments,
                       Object{{"ok", true}, {"document", list.run}}};
  // The lifecycle is tested first, so the rule runs only in a state that the action allows. It
  // sees the arguments without the two fields added below.
  const auto& states = known->states;
  if (std::ranges::find(states, cycle.text("lifecycle")) == states.end() ||
      !known->rule(change).flag("ok")) {
    return;
  }
  // Profile "p1" at revision 4 gives "p1/settle/4" for "settle". The same step listed again at
  // that revision keeps its id, and a new revision brings a new one.
  arguments.set("operation_id",
                cycle.text("profile_id") + "/" + action + "/" + cycle["revision"].to_text());
  // Ties the command to the revision from which this list was made.
  arguments.set("expected_revision", cycle["revision"]);
  list.add(text, "MetaCycleService.command", Value::array({action, arguments}));
}

std::string with_price(const std::string& text, int64_t price) {
  return text + " (" + std::to_string(price) + " " + DisplayLocale::CURRENCY_NAME_EN + ")";
}

void add_growth(StepList& list, const Value& cycle) {
  const Value settings = list.content.get_balance()["meta_cycle"];
  list.begin_group("Grow");
  for (const std::string_view direction : MetaCycleRules::DIRECTIONS) {
    const std::string name(direction);
    // The price follows from the level reached in this direction, so it has to be worked out anew
    // for each list.
    const int64_t price = GrowthPrices::price(settings, name, cycle["levels"].integer(direction));
    offer(list, cycle, with_price(name, price), "purchase", Object{{"direction", name}});
  }
  list.begin_group("Begin");
  // Counts down, so the highest cycle comes first: 3 gives 3, 2, 1, and 0 gives no line.
  for (int64_t number = CycleProgressionRules::highest_listed(cycle); number >= 1; --number) {
    offer(list, cycle, "cycle " + std::to_string(number), "start",
          Object{{"difficulty", 1}, {"cycle_number", number}, {"forfeit_ad", true}});
  }
}

// Each pick and the reroll carry the draft's offer version, which tells the command which set of
// candidates the player saw.
void add_draft(StepList& list, const Value& cycle) {
  const Value draft = cycle["start_draft"];
  list.begin_group("Take along");
  for (const Value& id : draft["candidate_ids"]) {
    offer(list, cycle, list.name_of(id.as_text()), "select",
          Object{{"artifact_id", id}, {"offer_version", draft["offer_version"]}});
  }
  offer(list, cycle, with_price("(others)", draft["config"].integer("reroll_cost")), "reroll",
        Object{{"offer_version", draft["offer_version"]}});
}

// What a won pursuer brings, and the way on.
void add_rewards(StepList& list, const Value& journal) {
  const Milestone& milestone = milestone_of(journal.integer("milestone_day"));
  const Value choice = journal["choice"];
  if (journal.text("kind") == "chapter14_to15") {
    // As long as nobody has written it, there is no city to go on to.
    if (!list.content.get_definition("maps", "map_ch3_hideout").empty()) {
      list.add("Go on", "CampaignMilestoneService.continue_day15");
    }
  } else if (journal.text("stage") == "locked_result") {
    list.add("See what comes of it", milestone.prepare);
  } else if (choice.empty()) {
    // With a choice still open this line stays away, and the candidates below are the way on.
    list.add("Go on", milestone.commit);
  }
  list.begin_group("Choose");
  const Value choice_id = choice["choice_id"];
  for (const Value& id : choice["candidate_ids"]) {
    // The first argument names the choice and not the candidate: transaction "t9" and choice "c2"
    // give "t9/choice/c2" on each line.
    list.add(list.name_of(id.as_text()), milestone.choose,
             Value::array({journal.text("transaction_id") + "/choice/" + choice_id.as_text(),
                           journal["revision"], choice_id, id}));
  }
}

// The end of a run, from its last battle to its pay.
void add_ending(StepList& list, const Value& cycle) {
  const Value run = cycle["terminal_run"];
  const Value terminal = run["phase7_terminal"];
  // Without a terminal record the last battle has yet to be closed. A revive that is still
  // possible comes before both ways of completing, and here it can only be declined.
  if (!terminal.is_object()) {
    if (BattleReviveRules::available(cycle, run)) {
      offer(list, cycle, "Stay down", "revive_decline");
    } else if (CycleProgressionRules::is_final(run)) {
      list.add("See what comes of it", "FinalChallengeService.complete");
    } else {
      list.add("See what comes of it", milestone_of(run["chapter1"].integer("day")).complete);
    }
    return;
  }
  const Value choice = terminal["choice"];
  // Whether open choices hold back the pay is not tested here; that is left to the rule behind
  // `offer`.
  offer(list, cycle, "Be paid", "settle");
  list.begin_group("Choose");
  for (const Value& id : choice["candidate_ids"]) {
    offer(list, cycle, list.name_of(id.as_text()), "terminal_choice",
          Object{{"choice_id", choice["choice_id"]}, {"selected_id", id}});
  }
}

}  // namespace

// A missing profile wants nothing. During an active run only an open journal does; in any other
// lifecycle the profile comes first.
bool campaign_steps::is_profile_due(const Value& cycle) {
  return !cycle.empty() && (cycle["lifecycle"] != "active_run" || is_journal_open(cycle));
}

// The lifecycle is read once, so at most one of these lines applies; a value not named here adds
// nothing.
void campaign_steps::add_profile(StepList& list, const Value& cycle) {
  const std::string lifecycle = cycle.text("lifecycle");
  if (lifecycle == "meta_ready") add_growth(list, cycle);
  if (lifecycle == "start_draft") add_draft(list, cycle);
  if (lifecycle == "activating") list.add("Go on", "MetaCycleService.recover");
  if (lifecycle == "active_run") add_rewards(list, cycle["campaign_transition"]);
  if (lifecycle == "terminal_choices") add_ending(list, cycle);
  if (lifecycle == "settlement") offer(list, cycle, "Go on", "prepare");
}

// The flag of chapter 2 counts only on day 14: on day 15 it no longer ends the chapter, even if it
// is still set.
bool campaign_steps::is_chapter_over(const Value& run) {
  const Value campaign = run["campaign"];
  return !ActionGateRules::milestone_reason(run["chapter1"]).empty() ||
         campaign.flag("chapter3_complete") ||
         (campaign.flag("chapter2_complete") && run["chapter1"]["day"] == 14);
}

// The order matters. The final challenge has its own commands, and a completed chapter is tested
// before `is_fought`, so a battle still marked as resolved does not bring its complete command
// back.
void campaign_steps::add_chapter_end(StepList& list) {
  const Value campaign = list.run["campaign"];
  const int64_t day = list.chapter.integer("day");
  const bool is_fought = list.run["battle_in_progress"].text("status") == "resolved";
  if (CycleProgressionRules::is_final(list.run)) {
    list.add(is_fought ? "See what comes of it" : "Fight the last battle",
             is_fought ? "FinalChallengeService.complete" : "FinalChallengeService.start");
  } else if (campaign.flag("chapter3_complete")) {
    list.add("End the journey", "Chapter1Service.end_completed_campaign");
  } else if (campaign.flag("chapter2_complete") && day == 14) {
    // As long as nobody has written it, there is no city to go on to.
    if (!list.content.get_definition("maps", "map_ch3_hideout").empty()) {
      list.add("Go on", "CampaignMilestoneService.continue_day15");
    }
    // Stands outside the test for the map, so there is a way out even without a next city.
    list.add("End the journey", "Chapter1Service.end_completed_campaign");
  } else if (is_fought) {
    list.add("See what comes of it", milestone_of(day).complete);
  } else if (ActionGateRules::milestone_state(list.run) == "battle") {
    // A battle already under way is taken up again, not started a second time.
    list.add("Fight", "Chapter1Service.recover_pending_event_battle");
  } else {
    list.add("Stand your pursuer", milestone_of(day).start);
  }
}
