/*
 * Turns a won chapter battle into a chain of choices kept in a journal. Preparing grants the
 * experience and opens the first choice; each further call takes one selection and opens the next.
 * Both work on the journal's working_run and collect in a progress object what the next step has
 * to know, then hand the two to CampaignTransition::advance. The given journal is not changed, so
 * a failure on the way leaves nothing half done. The chain is over when the choice is empty.
 */
#include "services/milestones/milestone_rewards.h"

#include <algorithm>

#include "core/failure.h"
#include "services/builds/level_up_service.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/level_up_groups.h"
#include "services/campaign/pursuer_traits.h"
#include "services/milestones/final_artifacts.h"

namespace {

// What goes wrong on each of the days, in words for the log.
struct Refusals {
  const char* wrong_day;
  const char* not_won;
  const char* not_pending;
  const char* not_offered;
  const char* unknown_type;
  const char* damaged_streams;
};
// One row for each of the days 7, 14 and 21, in that order, since refusals_of finds the row by
// number.
constexpr Refusals kRefusals[] = {
    {"Day7 reward path required", "frozen battle required before XP", "Day7 choice is not pending",
     "selected reward is outside frozen candidates", "unknown milestone choice type",
     "milestone RNG state invalid"},
    {"Day14 reward path required", "frozen Day14 victory required before XP",
     "Day14 choice is not pending", "selected reward is outside frozen candidates",
     "unknown Day14 choice type", "milestone RNG state invalid"},
    {"Day21 journal required", "frozen Day21 victory required", "Day21 choice is not pending",
     "reward outside frozen candidates", "unknown Day21 choice", "milestone RNG invalid"}};

const Refusals& refusals_of(int64_t day) {
  // Day 7 gives row 0, day 14 row 1 and day 21 row 2. The clamp keeps other days inside the table:
  // day 5 gives row 0 and day 30 row 2.
  return kRefusals[std::clamp<int64_t>(day / 7, 1, 3) - 1];
}

// Answers a repeated call with the journal as it stands, so that repeating it grants nothing more.
Value duplicate(const Value& journal) {
  return Object{{"ok", true}, {"duplicate", true}, {"journal", journal}};
}

// Notes that the pursuer of the day is beaten.
void beat_pursuer(Value& run, int64_t day) {
  run.set("battle_in_progress", nullptr);
  if (day == 7) run.set("chapter1", "day7_pursuer_state", "resolved");
  if (day == 14) run.set("chapter2", "pursuer", "state", "choices");
  if (day == 21) run.set("chapter3", "pursuer", "state", "rewards");
}

// Gives the prince one reward, and notes in the progress how many levels are left.
Value give(const ContentDB& content, Value& run, const Value& journal, const std::string& id,
           Value& progress) {
  const Value choice = journal["choice"];
  const std::string type = choice.text("type");
  if (type == "level_up") {
    const Value taken = LevelUpGroups::take(content, run, id);
    // Only a level-up changes the count. For the other rewards, progress keeps the number that
    // choose has copied from the journal.
    if (taken.flag("ok")) progress.set("remaining_groups", taken["remaining_groups"]);
    return taken;
  }
  const int64_t day = journal.integer("milestone_day");
  if (day == 7 && type == "pursuer_trait") {
    // The trait comes from the list kept in the journal, not from the current balance data.
    PursuerTraits::give(run, journal["trait_snapshots"], id);
    return Object{{"ok", true}};
  }
  if ((day == 14 && type == "chapter2_final_artifact") ||
      (day == 21 && type == "chapter3_final_artifact")) {
    return FinalArtifacts::take(content, run, choice, id);
  }
  // Reached also when a known type comes on the wrong day, such as a pursuer_trait on day 14.
  return failure(refusals_of(day).unknown_type);
}

}  // namespace

Value MilestoneRewards::prepare(const ContentDB& content, const Value& journal, int64_t day) {
  const Refusals& refusals = refusals_of(day);
  if (journal["milestone_day"] != day) return failure(refusals.wrong_day);
  // The experience has been granted already. This has to come before the check for locked_result,
  // which would refuse the repeated call.
  if (journal.text("stage") == "choices_pending") return duplicate(journal);
  if (journal.text("stage") != "locked_result") return failure(refusals.not_won);

  Value run = journal["working_run"];
  const int64_t xp = BattleReviveRules::milestone_xp(run, day);
  const Value grown = LevelUpService::grant_xp(run["chapter1"], xp);
  if (!grown.flag("ok")) return grown;
  run.set("chapter1", grown["chapter1"]);
  beat_pursuer(run, day);
  // These keys are what choose later reads back from the journal. The levels gained become the
  // number of upgrades still to be chosen.
  Value progress = Object{{"xp_granted", xp},
                          {"remaining_groups", grown["levels_gained"]},
                          {"selected_rewards", Value::array()}};
  if (day == 7) {
    // Stored at this point so that the trait offered later and the trait given come from the same
    // list, even if there are upgrades to choose in between.
    progress.set("trait_snapshots",
                 content.get_balance()["meta_cycle"]["pursuer_traits"].as_array());
  }
  const Value opened = _next_choice(content, run, journal, progress);
  if (!opened.flag("ok")) return opened;
  return CampaignTransition::advance(journal, "day" + std::to_string(day) + "/xp",
                                     journal.integer("revision"), "choices_pending", run, progress);
}

Value MilestoneRewards::choose(const ContentDB& content, const Value& journal, int64_t day,
                               const std::string& operation_id, int64_t expected_revision,
                               const std::string& choice_id, const std::string& selected_id) {
  const Refusals& refusals = refusals_of(day);
  if (day == 21 && journal["milestone_day"] != day) return failure(refusals.wrong_day);
  // Comes before the checks of stage and choice. The journal has moved on since the operation was
  // first done, so its choice_id would no longer match and a harmless repeat would be refused.
  if (journal["operations"].has(operation_id)) return duplicate(journal);
  if (journal.text("stage") != "choices_pending" || journal["milestone_day"] != day) {
    return failure(refusals.not_pending);
  }
  const Value choice = journal["choice"];
  // An empty id is refused outright, so nothing can be taken from the empty choice that stands at
  // the end of the chain.
  if (choice_id.empty() || choice["choice_id"] != choice_id ||
      !choice["candidate_ids"].contains(selected_id)) {
    return failure(refusals.not_offered);
  }
  Value run = journal["working_run"];
  Value progress = Object{{"remaining_groups", journal["remaining_groups"]}};
  const Value given = give(content, run, journal, selected_id, progress);
  if (!given.flag("ok")) return given;

  Value reward =
      Object{{"choice_id", choice_id}, {"type", choice["type"]}, {"selected_id", selected_id}};
  if (day != 7) reward.set("source_code", choice.text("source_code"));
  Value rewards = journal["selected_rewards"];
  // The reward has to be in the list before _next_choice runs, because on day 7 that list tells
  // whether the trait has been taken. Otherwise the trait would be offered again.
  rewards.push(reward);
  progress.set("selected_rewards", rewards);
  const Value opened = _next_choice(content, run, journal, progress);
  if (!opened.flag("ok")) return opened;
  return CampaignTransition::advance(journal, operation_id, expected_revision, "choices_pending",
                                     run, progress);
}

// Upgrades come first, as long as any are left. After them day 7 offers one trait and the other
// days go to FinalArtifacts::offer. On day 7 with no upgrades left and no pursuer_trait among the
// selected rewards, the trait is offered; once it is listed, the count is 1 and the choice stays
// empty.
Value MilestoneRewards::_next_choice(const ContentDB& content, Value& run, const Value& journal,
                                     Value& progress) {
  const int64_t day = journal.integer("milestone_day");
  const std::string transaction = journal.text("transaction_id");
  const int64_t levels = progress.integer("remaining_groups");
  Value next = Object{{"ok", true}, {"choice", Object{}}};
  if (levels > 0) {
    RngService rng;
    if (rng.import_state(run["rng_streams"]) != RngService::Status::kOk) {
      return failure(refusals_of(day).damaged_streams);
    }
    next = LevelUpGroups::offer(content, rng, run, transaction, levels);
  } else if (day != 7) {
    next = FinalArtifacts::offer(content, run, journal);
  } else if (std::ranges::count(progress["selected_rewards"], "pursuer_trait",
                                [](const Value& reward) { return reward.text("type"); }) == 0) {
    const Value traits =
        progress.has("trait_snapshots") ? progress["trait_snapshots"] : journal["trait_snapshots"];
    next.set("choice", PursuerTraits::choice(traits, transaction + "/trait"));
  }
  if (!next.flag("ok")) return next;
  // A reward that came without a choice, such as the gold of day 21, is listed with the chosen
  // ones.
  if (next.has("given")) progress.push("selected_rewards", next["given"]);
  progress.set("choice", next["choice"]);
  progress.set("candidates", next["choice"]["candidate_ids"].as_array());
  return Object{{"ok", true}};
}
