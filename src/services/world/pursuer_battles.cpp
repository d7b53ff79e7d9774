/*
 * Moves a run through the battles with the pursuer on days 7, 14 and 21. start checks that the
 * battle can begin and marks it in the run, outcome judges the resolved record without changing
 * the run, and end_run closes a run whose outcome has been judged. end_completed_campaign is a
 * separate way out, for a campaign whose chapter is already complete. The state of day 7 lies in
 * the first chapter's document, that of the later days in the domain of the active chapter, while
 * the day itself is read from chapter1 throughout.
 */
#include "services/world/pursuer_battles.h"

#include <string>

#include "core/failure.h"
#include "core/is.h"
#include "services/battles/battle_records.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/chapter_progress.h"
#include "services/campaign/run_ending.h"
#include "services/documents/action_gate_rules.h"
#include "services/documents/chapter_context.h"
#include "services/documents/interaction_feedback.h"
#include "services/text/player_text.h"
#include "services/text/refusal.h"
#include "services/world/world_battles.h"

namespace {

// These keys are either turned into text with PlayerText::text or handed to refusal, while failure
// takes its messages in plain English.
constexpr char kFirst[] = "text_code_service_chapter1_service_10e40b1deae8";
constexpr char kSecond[] = "text_code_service_chapter1_service_1b32c44a1d83";
constexpr char kNotDue[] = "text_code_service_chapter1_service_ec0c7faeec5b";
constexpr char kNotNow[] = "text_code_service_chapter1_service_76624194e0fd";
constexpr char kFinishFirst[] = "text_code_service_chapter1_service_737555ac8100";
constexpr char kNeedsProfile[] = "text_code_service_chapter1_service_e9f047e0f3e0";
constexpr char kOver[] = "text_code_service_chapter1_service_590d449a258d";
constexpr char kHoltBeaten[] = "text_code_service_chapter1_service_5f0b66905068";
constexpr char kHoltWon[] = "text_code_service_chapter1_service_41c882953488";
constexpr char kNotFought[] = "text_code_service_chapter1_service_22e627c7fb28";
constexpr char kOtherBattle[] = "text_code_service_chapter1_service_9ab67132514e";
constexpr char kGateNeedsProfile[] = "text_code_service_chapter1_service_208f63cc2aea";
constexpr char kNoResult[] = "text_code_service_chapter1_service_b71c73b6b692";
constexpr char kNotComplete[] = "text_code_service_chapter1_service_821cc992a657";

constexpr char kFailedBattle[] =
    "simulation failed; retain the pursuer snapshot without resolving the run";

bool is_last_day(const Value& run, int64_t day) {
  // Seven days make a chapter, so day 14 needs chapter 14 / 7 = 2 to be active and day 21 needs
  // chapter 3. The day must match exactly, and a run outside a campaign has no such day.
  return ChapterContext::is_campaign(run) && ChapterContext::active_chapter(run) == day / 7 &&
         run["chapter1"].integer("day") == day;
}

bool has_receipt(const Value& run) {
  return !InteractionFeedback::pending(run["chapter1"]).empty();
}

bool is_occupied(const Value& run) {
  // These fields are read from chapter1 on the later days too. One of them being open is enough to
  // hold the battle back.
  const Value chapter = run["chapter1"];
  return !chapter["exploration"].is_null() || !chapter["world_level_up"].is_null() ||
         !chapter["current_event"].is_null() || has_receipt(run);
}

// Why the battle of a day cannot begin; null when it can.
Value obstacle_to_start(const Value& run, int64_t day) {
  const std::string state = ActionGateRules::milestone_state(run);
  const bool fights = !run["battle_in_progress"].is_null();
  // Day 7 asks only for its own state and that no other battle is running; it does not look at
  // open flows or at the campaign.
  if (day == 7) {
    const bool waits = run["chapter1"].text("day7_pursuer_state") == "preparation";
    return waits && !fights
               ? Value()
               : failure("pursuer_not_ready", "day 7 pursuer preparation is required", run);
  }
  if (day == 14) {
    if (!is_last_day(run, day)) {
      return failure("pursuer_not_ready", "the second pursuer requires Day14 of chapter two", run);
    }
    // The state is checked before the open flows, so "flow_blocked" means that the battle is due
    // and only something unfinished stands in its way.
    if (state != "preparation" || fights) {
      return failure("pursuer_not_ready", "Day14 pursuer preparation is required", run);
    }
    return is_occupied(run)
               ? failure("flow_blocked", "finish the current Day14 flow before the pursuer battle",
                         run)
               : Value();
  }
  // Days other than 7 and 14 are treated as day 21, which also needs the lock on actions to be
  // set.
  if (!is_last_day(run, day) || !run["chapter1"]["flags"].flag("chapter3_action_lock")) {
    return refusal("pursuer_not_ready", kNotDue, run);
  }
  // The last battle may begin from any of three states, not only after preparation.
  if (!Is::one_of(state, {"waiting", "noticed", "prepared"}) || fights) {
    return refusal("pursuer_not_ready", kNotNow, run);
  }
  // Only this day is also held back by an open dialogue.
  return is_occupied(run) || ChapterContext::has_open_dialogue(run)
             ? refusal("flow_blocked", kFinishFirst, run)
             : Value();
}

std::string battle_id(const Value& run, int64_t day) {
  // The id follows from the run and the day alone: run "r1" on day 14 gives
  // "battle/r1/day-14/second-pursuer". Starting the same battle again would therefore give the
  // same id.
  const char* const name = day == 7    ? "/day-07/first-pursuer"
                           : day == 14 ? "/day-14/second-pursuer"
                                       : "/day-21/third-pursuer";
  return "battle/" + run.text_or("run_id", "run") + name;
}

// Writes down how far the pursuer of a day has come.
void set_pursuer(Value& run, int64_t day, const char* state) {
  if (day == 7) {
    run.set("chapter1", "day7_pursuer_state", state);
  } else {
    // The key depends on the active chapter, so this has to be called while the run is still in
    // the chapter of that day.
    run.set(ChapterContext::domain_key(run), "pursuer", "state", state);
  }
}

bool is_battle_of(const Value& run, int64_t day) {
  const Value record = run["battle_in_progress"];
  // Both the id and the encounter must fit, so that the result of another battle cannot settle
  // this one.
  return record["battle_id"] == ActionGateRules::milestone_battle_id(run) &&
         record["input_snapshot"].text("encounter_id") == BattleReviveRules::encounter_of(day);
}

Value outcome_of_day7(const Value& run, bool in_profile) {
  const Value record = run["battle_in_progress"];
  if (run["chapter1"].text("day7_pursuer_state") != "battle" ||
      record.text("status") != "resolved") {
    return failure("pursuer_not_resolved", "resolved pursuer battle is required", run);
  }
  // Asked before the result is read, because a failed simulation must count neither as won nor as
  // lost.
  if (BattleRecords::has_failed(record)) return failure("sim_failed", kFailedBattle, run);
  // A victory counts as won only within a campaign. Outside one it gives won = false, and the run
  // can be closed as after a defeat.
  const bool won = ChapterContext::is_campaign(run) && record["result"].text("code") == "victory";
  // Only a victory needs the profile on this day; a defeat can be settled without it.
  if (won && !in_profile) return refusal("campaign_profile_required", kNeedsProfile, run);
  return Object{{"ok", true}, {"won", won}};
}

Value outcome_of_day14(const Value& run, bool in_profile) {
  const Value record = run["battle_in_progress"];
  if (!is_last_day(run, 14) || run["chapter2"]["pursuer"].text("state") != "battle" ||
      record.text("status") != "resolved") {
    return failure("pursuer_not_resolved", "resolved Day14 pursuer battle is required", run);
  }
  if (!is_battle_of(run, 14)) {
    return failure("pursuer_battle_mismatch", "the saved battle is not the Day14 pursuer", run);
  }
  if (BattleRecords::has_failed(record)) return failure("sim_failed", kFailedBattle, run);
  // Other results are refused instead of being taken for a defeat.
  if (!Is::one_of(record["result"]["code"], {"victory", "defeat"})) {
    return failure("pursuer_not_resolved", "Day14 pursuer result is unsupported", run);
  }
  // Unlike on day 7, a defeat needs the profile as well.
  if (!in_profile) {
    return failure("campaign_profile_required",
                   "Day14 completion requires the profile save coordinator", run);
  }
  return Object{{"ok", true}, {"won", record["result"].text("code") == "victory"}};
}

Value outcome_of_day21(const Value& run, bool in_profile) {
  const Value record = run["battle_in_progress"];
  if (!is_last_day(run, 21) || run["chapter3"]["pursuer"].text("state") != "battle" ||
      record.text("status") != "resolved") {
    return refusal("pursuer_not_resolved", kNotFought, run);
  }
  if (!is_battle_of(run, 21)) return refusal("pursuer_battle_mismatch", kOtherBattle, run);
  if (!in_profile) return refusal("campaign_profile_required", kGateNeedsProfile, run);
  // A result other than these two is reported as a failed simulation on this day, and only after
  // the profile has been asked for.
  if (!Is::one_of(record["result"]["code"], {"victory", "defeat"})) {
    return refusal("sim_failed", kNoResult, run);
  }
  return Object{{"ok", true}, {"won", record["result"].text("code") == "victory"}};
}

// Tells the player how the first pursuer has left him.
void tell_of_day7(Value& run, const std::string& result) {
  run.change("chapter1", [&](Value& chapter) {
    InteractionFeedback::begin(chapter, PlayerText::text(kFirst), "pursuer");
    // The text follows the raw result and not the won of the outcome, so a victory outside a
    // campaign is still told as one. Anything but "victory" gets the other text.
    InteractionFeedback::finish(
        chapter, "",
        PlayerText::text(kOver) + PlayerText::text(result == "victory" ? kHoltBeaten : kHoltWon));
    chapter.set("location_panel_open", false);
    chapter.set("diagnostic", "last_operation", "day7_pursuer_resolved_" + result);
  });
}

}  // namespace

Value PursuerBattles::start(Value& run, int64_t day) {
  // Nothing is written before this check has passed, so a refused start leaves the run as it was.
  const Value obstacle = obstacle_to_start(run, day);
  if (!obstacle.is_null()) return obstacle;
  const std::string id = battle_id(run, day);
  // outcome accepts a battle only in this state. The record in battle_in_progress is not made
  // here.
  set_pursuer(run, day, "battle");
  if (day == 7) {
    run.set("chapter1", "day7_pursuer_battle_id", id);
  } else {
    run.set(ChapterContext::domain_key(run), "pursuer", "battle_id", id);
  }
  run.change("chapter1", [&](Value& chapter) {
    // Day 21 begins no receipt, but the panel of the place is closed on each of the days.
    if (day != 21) {
      InteractionFeedback::begin(chapter, PlayerText::text(day == 7 ? kFirst : kSecond), "pursuer");
    }
    chapter.set("location_panel_open", false);
  });
  return Object{{"ok", true}};
}

Value PursuerBattles::outcome(const Value& run, int64_t day, bool in_profile) {
  // As in start, a day other than 7 and 14 is judged by the rules of day 21.
  return day == 7    ? outcome_of_day7(run, in_profile)
         : day == 14 ? outcome_of_day14(run, in_profile)
                     : outcome_of_day21(run, in_profile);
}

Value PursuerBattles::end_run(const ContentDB& content, Value& run, int64_t day, bool in_profile) {
  // Held by value, because the run may be replaced below and its battle is cleared at the end.
  const Value record = run["battle_in_progress"];
  if (day == 7) tell_of_day7(run, record["result"].text("code"));
  // The result is not looked at here, so outcome must have been asked first. Day 7 ends as
  // "resolved" whoever won.
  set_pursuer(run, day, day == 7 ? "resolved" : "defeated");
  if (day == 21) run.change("chapter3", ChapterProgress::expire_quests);
  if (in_profile) {
    // The health left after the battle is written back first, so that the ending is prepared from
    // the run as the battle left it.
    run.change("chapter1", [&](Value& chapter) {
      WorldBattles::_sync_battle_health(chapter, record["final_state"], "pursuer", 1);
    });
    const Value ended = RunEnding::prepare_terminal(content, run, record);
    // This answer comes after the receipt, the pursuer's state and the health were written into
    // the run, and the battle is still in progress then.
    if (!ended.flag("ok")) return ended;
    run = ended["run"];
  }
  // Cleared last, since the assignment above replaces the whole run. Outside a profile this is
  // what ends the battle, and no ending is prepared.
  run.set("battle_in_progress", nullptr);
  return Object{{"ok", true}};
}

Value PursuerBattles::end_completed_campaign(const ContentDB& content, Value& run) {
  const Value campaign = run["campaign"];
  const int64_t day = run["chapter1"].integer("day");
  // The day and the flag must belong together: chapter2_complete counts on day 14 but no longer on
  // day 15.
  const bool is_complete = (day == 14 && campaign.flag("chapter2_complete")) ||
                           (day == 21 && campaign.flag("chapter3_complete"));
  if (!ChapterContext::is_campaign(run) || !is_complete) {
    return refusal("campaign_not_complete", kNotComplete, run);
  }
  // A running battle or exploration must be finished first, even when the campaign is complete.
  if (!run["battle_in_progress"].is_null() || !run["chapter1"]["exploration"].is_null()) {
    return refusal("campaign_flow_blocked", kFinishFirst, run);
  }
  const Value ended = RunEnding::prepare_completed_campaign_terminal(content, run);
  if (!ended.flag("ok")) return ended;
  // The run is replaced only once the ending has been prepared.
  run = ended["run"];
  return Object{{"ok", true}};
}
