/*
 * Moves a run across the ends of its chapters on days 7, 14 and 21. Each builder first checks that
 * the battle receipt, the rewards and the run agree, and returns a failure with the reason if they
 * do not. Only then does it change a copy of the run and hand that back, so the caller's run stays
 * as it was. Day 14 takes two steps: one closes the second chapter and stores its receipt, and a
 * later one reads that receipt to open the third.
 */
#include "services/milestones/chapter_checkpoints.h"

#include <algorithm>
#include <string>

#include "core/failure.h"
#include "core/is.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/chapter_progress.h"
#include "services/campaign/cycle_endings.h"
#include "services/content/word_list.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/economy/day_time_service.h"
#include "services/milestones/final_artifacts.h"

namespace {

// Written into the run as battle_rules_version when the second chapter begins.
constexpr int64_t kChapter2BattleRules = 4;
// The key in the second chapter's source_claims under which the claimed Day 14 artifact is
// recorded.
constexpr char kClaim14[] = "milestone/day14/reward";

// Quests of the second chapter with the states in which its last day ends them.
constexpr NamedWords kDeadlines[] = {{"karl", {"unmet", "accepted", "rescued"}},
                                     {"gray", {"available", "accepted", "released"}},
                                     {"magic", {"available", "accepted", "sample_brought_out"}},
                                     {"olivia", {"unmet", "helped"}}};

bool is_on_day(const Value& run, int64_t day) {
  // The division gives the chapter only for the milestone days: 7 is chapter 1, 14 is chapter 2
  // and 21 is chapter 3.
  return ChapterContext::is_campaign(run) && ChapterContext::active_chapter(run) == day / 7 &&
         run["chapter1"].integer("day") == day;
}

bool is_victory_of(const Value& receipt, const Value& run, int64_t day) {
  return receipt["run_id"] == run["run_id"] && receipt["milestone_day"] == day &&
         receipt.text("result") == "victory";
}

// Whether the receipt tells that all of the day's levels are chosen.
bool has_grown(const Value& receipt, const Value& run, int64_t day) {
  // Choosing all levels is not enough: the granted experience must also equal what the rules
  // compute for this run and day.
  return receipt["remaining_groups"] == 0 &&
         receipt["xp_granted"] == BattleReviveRules::milestone_xp(run, day);
}

bool owns(const Value& run, const std::string& artifact_id) {
  return !artifact_id.empty() && run["chapter1"]["inventory"]["artifact_ids"].contains(artifact_id);
}

// Whoever had all of them already has claimed none.
bool has_day14_reward(const Value& run, const Value& receipt) {
  const std::string& id = receipt.text("selected_artifact_id");
  // With an artifact selected, the inventory has to contain it; with none selected, the recorded
  // claim decides instead.
  return id.empty() ? run["chapter2"]["source_claims"][kClaim14] == "" : owns(run, id);
}

// The prince's first morning in a new chapter.
void begin_chapter(Value& run, int64_t day, const char* location) {
  // The daily reset and recovery run first, and the fields below are then set on their result, so
  // the new location and the inactive pursuer are what remains.
  Value chapter = DayTimeService::reset_and_recover_for_day(run["chapter1"], day);
  chapter.set_all({{"location_id", location},
                   {"day7_pursuer_state", "inactive"},
                   {"arrival_resolution_pending", false},
                   {"resolution_pending", false},
                   {"location_panel_open", false},
                   {"interaction_feedback", InteractionFeedback::empty()}});
  run.set("chapter1", chapter);
  // The given day is the first of the new chapter: 8 / 7 + 1 is 2, and 15 / 7 + 1 is 3.
  run.set("campaign", "active_chapter", day / 7 + 1);
  run.set("campaign", "transition", nullptr);
}

const char* available_if(bool is_available) {
  return is_available ? "available" : "unavailable";
}

// Why the run does not wait after the second chapter; null when it does.
Value obstacle_to_day15(const Value& run, const Value& cycle) {
  // The cycle must still be running and must name this very run, so an old or closed run cannot be
  // continued.
  if (cycle.text("lifecycle") != "active_run" || cycle["active_run_id"] != run["run_id"]) {
    return failure("only the current unclosed run can continue");
  }
  if (!is_on_day(run, 14)) return failure("the complete Day14 run is required");
  const Value campaign = run["campaign"];
  // A run that carries either terminal marker cannot go on. The Day 8 checkpoint erases both, so
  // one found here was set after that.
  if (!campaign.flag("chapter2_complete") || run.has("phase7_terminal") ||
      run.has("phase7_terminal_pending")) {
    return failure("settled or unfinished chapters cannot continue");
  }
  const Value journal = cycle["campaign_transition"];
  // The cycle's own journal must have reached "committed" for this run and day; the receipt inside
  // the run is not enough by itself.
  if (journal["milestone_day"] != 14 || journal.text("stage") != "committed" ||
      journal["run_id"] != run["run_id"]) {
    return failure("Day14 durable completion receipt required");
  }
  const Value receipt = campaign["milestones"]["day14"];
  if (!is_victory_of(receipt, run, 14) || !has_grown(receipt, run, 14)) {
    return failure("Day14 rewards must be completed before continuing");
  }
  // The same battle and the same result hash tie the receipt in the run to the journal in the
  // cycle.
  if (receipt["battle_id"] != journal["battle_id"] ||
      receipt["result_hash"] != journal["result_hash"]) {
    return failure("Day14 receipts do not match");
  }
  // Ownership alone does not do: the recorded claim must name the same artifact as the receipt, so
  // one gained elsewhere does not count.
  if (!has_day14_reward(run, receipt) ||
      run["chapter2"]["source_claims"][kClaim14] != receipt["selected_artifact_id"]) {
    return failure("Day14 reward ownership receipt missing");
  }
  const Value chapter = run["chapter1"];
  // A battle, level choice, exploration or event still under way would be carried into the new
  // chapter, so each of them blocks the step, as does a prince without health.
  const bool is_occupied = !run["battle_in_progress"].is_null() ||
                           !chapter["world_level_up"].is_null() ||
                           !chapter["exploration"].is_null() || !chapter["current_event"].is_null();
  return chapter["prince"].integer("current_hp") <= 0 || is_occupied
             ? failure("Day14 has an unresolved flow")
             : Value();
}

// Why the reward of the last chapter cannot be what the journal says; null when it can.
Value obstacle_to_reward(const Value& run, const Value& claim, const Value& reward) {
  // A reward that is no artifact can only be gold, and its amount must match what the rules
  // compute for this run on Day 21.
  if (claim.text("kind") != "artifact") {
    const bool is_sound = claim.text("kind") == "gold" &&
                          claim["amount"] == BattleReviveRules::reward_amount(run, 21, 80);
    return is_sound ? Value() : failure("invalid fallback receipt");
  }
  const std::string& id = claim.text("id");
  if (!owns(run, id)) return failure("reward ownership missing");
  // The claim stored in the run and the reward in the journal must name the same artifact and the
  // same source.
  if (reward["selected_id"] != id || reward["source_code"] != claim["source_code"]) {
    return failure("reward source mismatch");
  }
  if (claim.text("source_code") == "CH3_FINAL_S") {
    const Value chapter3 = run["chapter3"];
    // The S reward needs a safe clear of both the forge and the archive, and the artifact must
    // belong to the S pool. An A reward is checked only against its own pool.
    const bool both = Chapter3State::safe_clear(chapter3, "forge") &&
                      Chapter3State::safe_clear(chapter3, "archive");
    return both && FinalArtifacts::is_in_pool(id, "CH3_FINAL_S")
               ? Value()
               : failure("S reward needs both safe clears");
  }
  return claim.text("source_code") == "CH3_FINAL_A" && FinalArtifacts::is_in_pool(id, "CH3_FINAL_A")
             ? Value()
             : failure("invalid A reward source");
}

// Why the campaign is not over yet; null when it is.
Value obstacle_to_end(const Value& run, const Value& journal) {
  const Value battle_id = journal["battle_id"];
  // An empty battle id is refused outright, so two blank ids cannot pass as a match.
  if (journal["milestone_day"] != 21 || battle_id.as_text().empty() ||
      run["chapter3"]["pursuer"]["battle_id"] != battle_id) {
    return failure("Day21 battle receipt mismatch");
  }
  if (!is_on_day(run, 21) || run["run_id"] != journal["run_id"]) {
    return failure("active Day21 run required");
  }
  // A choice still held in the journal means the prince has not finished growing.
  if (!has_grown(journal, run, 21) || !journal["choice"].empty()) {
    return failure("Day21 growth is unfinished");
  }
  const Value claim = run["chapter3"]["source_claims"][FinalArtifacts::REWARD_SOURCE];
  if (!claim.is_object()) return failure("Day21 reward receipt required");
  // The journal may list other rewards as well. Just the two final kinds are collected, and there
  // must be exactly one, so neither a missing nor a doubled final reward gets through.
  Value finals = Value::array();
  for (const Value& reward : journal["selected_rewards"]) {
    if (Is::one_of(reward["type"], {"chapter3_final_artifact", "chapter3_final_gold"})) {
      finals.push(reward);
    }
  }
  if (finals.size() != 1) return failure("exactly one Day21 final reward required");
  return obstacle_to_reward(run, claim, finals[0]);
}

// The shape of success for the builders; on refusal they return a failure instead.
Value built(const Value& run) {
  return Object{{"ok", true}, {"run", run}};
}

}  // namespace

// Condenses a battle journal into the receipt that the builders check and store. The result is
// written as "victory" whatever the journal says, so it is meant for battles that were won.
Value ChapterCheckpoints::receipt(const Value& journal) {
  const int64_t day = journal.integer("milestone_day");
  Value receipt = Object{{"run_id", journal["run_id"]},
                         {"milestone_day", day},
                         {"result", "victory"},
                         {"battle_id", journal["battle_id"]},
                         {"input_hash", journal["input_hash"]},
                         {"event_hash", journal["event_hash"]},
                         {"result_hash", journal["result_hash"]},
                         {"xp_granted", journal["xp_granted"]},
                         {"remaining_groups", journal.integer("remaining_groups")}};
  // Day 21 stops here, without a selected id; build_day21_checkpoint adds the reward from the
  // recorded claim.
  if (day == 21) return receipt;
  const char* const type = day == 7 ? "pursuer_trait" : "chapter2_final_artifact";
  Value reward = Object{};
  // The last reward of the wanted type wins, and without one the reward stays an empty object.
  for (const Value& selected : journal["selected_rewards"]) {
    if (selected.text("type") == type) reward = selected;
  }
  // _build_day14_checkpoint compares this source with the dungeons that were completed.
  if (day == 14) receipt.set("reward_source", reward.text("source_code"));
  receipt.set(day == 7 ? "selected_trait_id" : "selected_artifact_id", reward.text("selected_id"));
  return receipt;
}

Value ChapterCheckpoints::build_day8_checkpoint(const Value& run, const Value& receipt) {
  if (!is_on_day(run, 7)) return failure("Day8 requires an active Day7 campaign");
  if (!is_victory_of(receipt, run, 7)) {
    return failure("matching frozen Day7 victory receipt required");
  }
  // A trait must have been chosen and all growth settled, since the chosen trait is part of the
  // victory.
  const Value trait = receipt["selected_trait_id"];
  if (trait.as_text().empty() || !has_grown(receipt, run, 7)) {
    return failure("milestone rewards must finish before Day8");
  }
  const Value chapter = run["chapter1"];
  if (!chapter["world_level_up"].is_null() || !run["battle_in_progress"].is_null() ||
      !chapter["current_event"].is_null()) {
    return failure("milestone flow still has unresolved work");
  }
  // The trait is only checked here, not granted: it must already be on the prince before the
  // chapter changes.
  if (!chapter["prince"]["pursuer_trait_ids"].contains(trait)) {
    return failure("selected trait has not been applied");
  }
  Value next = run;
  // From here on just the copy changes. The receipt is stored under day7 after the new morning has
  // been set up.
  begin_chapter(next, 8, "map_ch2_relay");
  next.set("campaign", "milestones", "day7", receipt);
  const Value series = chapter["series"];
  // The fortress opens for everyone, while two stories depend on the first chapter: gray is
  // available only if the gray_wolf series ended as "rescued", and magic only if magic_disaster
  // was "handed_to_guild".
  next.set("chapter2", "fortress", "unlocked", true);
  next.set("chapter2", "gray", "state",
           available_if(series["gray_wolf"].text("status") == "rescued"));
  next.set("chapter2", "magic", "state",
           available_if(series["magic_disaster"].text("status") == "handed_to_guild"));
  next.set("battle_rules_version", kChapter2BattleRules);
  // build_day15_checkpoint refuses a run that still has either key, so they must not survive into
  // the second chapter.
  next.erase("phase7_terminal");
  next.erase("phase7_terminal_pending");
  return built(next);
}

Value ChapterCheckpoints::_build_day14_checkpoint(const Value& run, const Value& receipt) {
  if (!is_on_day(run, 14)) return failure("Day14 completion requires the active second chapter");
  if (!is_victory_of(receipt, run, 14)) {
    return failure("matching frozen Day14 victory receipt required");
  }
  if (!has_grown(receipt, run, 14)) {
    return failure("milestone rewards must finish before chapter completion");
  }
  // Both endpoints complete must go with CH2_FINAL_S. With one or none, the receipt has to say
  // CH2_FINAL_A, and any other pairing is refused.
  const bool both = run["chapter2"]["fortress"].flag("endpoint_complete") &&
                    run["chapter2"]["abbey"].flag("endpoint_complete");
  if (receipt.text("reward_source") != (both ? "CH2_FINAL_S" : "CH2_FINAL_A")) {
    return failure("Day14 reward branch does not match completed dungeons");
  }
  if (!has_day14_reward(run, receipt)) {
    return failure("Day14 reward has not been applied");
  }
  Value next = run;
  // Open quests expire before the chapter is copied into the receipt below.
  next.change("chapter2", [&](Value& chapter2) {
    _expire_chapter2_quests(chapter2);
    chapter2.set("pursuer", "state", "completed");
    chapter2.set("pursuer", "battle_id", receipt["battle_id"]);
  });
  next.set("campaign", "chapter2_complete", true);
  next.set("campaign", "transition", nullptr);
  next.set("battle_in_progress", nullptr);
  // The stored receipt is richer than the one passed in: it keeps the dungeon result and the
  // second chapter as it stood at its end, with expired quests already marked.
  Value kept = receipt;
  kept.set("both_dungeons_completed", both);
  kept.set("chapter2_progress", next["chapter2"]);
  next.set("campaign", "milestones", "day14", kept);
  return built(next);
}

Value ChapterCheckpoints::build_day15_checkpoint(const Value& run, const Value& cycle) {
  const Value obstacle = obstacle_to_day15(run, cycle);
  if (!obstacle.is_null()) return obstacle;
  Value next = run;
  begin_chapter(next, 15, "map_ch3_hideout");
  // Each story's start depends on a hook left by the second chapter, named after the person:
  // "gray_ch3" decides whether gray is available.
  const Value hooks = run["chapter2"]["hooks"];
  // The third chapter starts from a fresh state in which the forge is opened by hand; whatever the
  // run held under chapter3 is replaced.
  Value chapter3 = Chapter3State::create();
  chapter3.set("forge", "unlocked", true);
  for (const char* const person : {"gray", "magic", "olivia"}) {
    chapter3.set(person, "state", available_if(hooks.flag(std::string(person) + "_ch3")));
  }
  next.set("chapter3", chapter3);
  next.set("campaign", "available_through_day", 21);
  // The operation id is made from the run id alone, so repeating the step for the same run yields
  // the same id. The hash points back to the Day 14 result on which the step rests.
  next.set("campaign", "milestones", "day14_to15",
           Object{{"run_id", run["run_id"]},
                  {"operation_id", run.text("run_id") + "/milestone14_to15"},
                  {"source_result_hash", run["campaign"]["milestones"]["day14"]["result_hash"]},
                  {"ordinary_recovery_applied", true}});
  return built(next);
}

Value ChapterCheckpoints::build_day21_checkpoint(const Value& run, const Value& journal) {
  const Value obstacle = obstacle_to_end(run, journal);
  if (!obstacle.is_null()) return obstacle;
  Value next = run;
  // Quests still open are expired and a running world dialogue is dropped, so nothing of the
  // chapter stays half told.
  next.change("chapter3", [](Value& chapter3) {
    ChapterProgress::expire_quests(chapter3);
    chapter3.set("pursuer", "state", "completed");
    chapter3.set("world_dialogue", nullptr);
  });
  Value kept = receipt(journal);
  // obstacle_to_end has already made sure that this claim is an object and agrees with the
  // journal.
  kept.set("reward", run["chapter3"]["source_claims"][FinalArtifacts::REWARD_SOURCE]);
  next.set("campaign", "chapter3_complete", true);
  next.set("campaign", "transition", nullptr);
  next.set("campaign", "milestones", "day21", kept);
  next.set("battle_in_progress", nullptr);
  // The journal's main objective reads this flag too and then treats the prince as pursued instead
  // of planning an ordinary day.
  next.set("chapter1", "flags", "chapter3_action_lock", true);
  next.set("chapter1", "location_panel_open", false);
  // The ending is attached last, when the copy already holds the completed chapter, the receipt
  // and the reward.
  CycleEndings::attach_ending(next);
  return built(next);
}

void ChapterCheckpoints::_expire_chapter2_quests(Value& chapter2) {
  for (const auto& [quest, open_states] : kDeadlines) {
    // Only the listed states expire: magic at "sample_brought_out" becomes "expired", while a
    // quest in any state outside its list keeps it.
    if (Is::one_of(chapter2[quest]["state"], open_states)) chapter2.set(quest, "state", "expired");
  }
}
