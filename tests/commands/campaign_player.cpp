/*
 * Plays a campaign one service call or stretch of days at a time. Before each step the profile's
 * cycle is read again, and what to do follows from it: the lifecycle is asked first, then the
 * journal between two chapters, and otherwise the run itself is played. Control goes back to the
 * loop after each step, so a battle or a chapter's end takes several rounds. Where something is to
 * be chosen here, the first candidate is taken.
 */
#include "commands/campaign_player.h"

#include <utility>

#include "core/finish.h"
#include "core/host.h"
#include "core/testing/fixed_random.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/documents/action_gate_rules.h"

Value CampaignPlayer::cycle() {
  return finish(profile.snapshot())["cycle"];
}

// The operation id is made of profile, action and revision, such as "p/prepare/7", so it stays the
// same until the revision moves on. A caller may bring an id of his own, but the expected revision
// is always the one just read.
Value CampaignPlayer::act(const std::string& action, Value arguments) {
  const Value seen = cycle();
  const std::string revision = std::to_string(seen.integer("revision"));
  if (!arguments.has("operation_id")) {
    arguments.set("operation_id", seen.text("profile_id") + "/" + action + "/" + revision);
  }
  arguments.set("expected_revision", seen["revision"]);
  return finish(profile.command(action, arguments));
}

// The moment is tested before each step, so nothing is done if it has already come. A refusal is
// returned as it is, and callers have to tell it from a cycle. The limit of 100 turns an endless
// round into a failure.
Value CampaignPlayer::play_until(const Moment& moment) {
  for (int tries = 0; tries < 100; ++tries) {
    const Value seen = cycle();
    if (moment(seen)) return seen;
    const Value answer = step(seen);
    if (!answer.flag("ok")) return answer;
  }
  return failure("the player goes round in circles");
}

Value CampaignPlayer::step(const Value& cycle) {
  const std::string lifecycle = cycle.text("lifecycle");
  if (lifecycle == "meta_ready") return start_run(cycle);
  if (lifecycle == "start_draft") {
    const Value draft = cycle["start_draft"];
    // The version of the offer goes along with the artifact, both from the same draft.
    return act("select", Object{{"artifact_id", draft["candidate_ids"][0]},
                                {"offer_version", draft["offer_version"]}});
  }
  if (lifecycle == "activating") return finish(profile.recover());
  if (lifecycle == "settlement") return act("prepare");
  if (lifecycle == "terminal_choices") return end_run(cycle["terminal_run"]);
  const Value journal = cycle["campaign_transition"];
  // A committed journal is over and no longer stands in the way of the run.
  return journal.is_object() && journal.text("stage") != "committed" ? end_chapter(journal)
                                                                     : play_run();
}

// Every run has a seed of its own, and the same one when it is begun again.
Value CampaignPlayer::start_run(const Value& cycle) {
  // The first byte follows the number of runs: a count of 0 gives 1, 2, 3 and a count of 1 gives
  // 2, 2, 3.
  FixedRandom seed({static_cast<uint8_t>(1 + cycle.integer("run_count")), 2, 3});
  // The seed lives on this stack, so the host must have its own source back before the function
  // returns. `act` finishes the command before that.
  SecureRandom* const machine = std::exchange(host().random, &seed);
  const Value started = act("start", Object{{"forfeit_ad", true}});
  host().random = machine;
  return started;
}

Value CampaignPlayer::play_run() {
  // Day 22 lies past the last pursuer on day 21, so the goal itself doesn't end the play too
  // early.
  const Value world = days.play_to(22);
  if (!world.flag("ok")) return world;
  const Value run = world["document"];
  const Value campaign = run["campaign"];
  if (CycleProgressionRules::is_final(run)) {
    // Start and completion are two steps. The next round finds the battle resolved and completes
    // it.
    return finish(run["battle_in_progress"].text("status") == "resolved" ? final_battle.complete()
                                                                         : final_battle.start());
  }
  if (campaign.flag("chapter3_complete")) return finish(days.service.end_completed_campaign());
  // The flag alone is not enough: the step to day 15 is due only while the day is still 14.
  if (campaign.flag("chapter2_complete") && run["chapter1"]["day"] == 14) {
    return finish(milestones.continue_day15());
  }
  return fight(run);
}

// Each call makes one move: a resolved battle is completed, one that has begun is recovered, and
// otherwise the pursuer's battle is started. A day other than 7 or 14 is taken for 21.
Value CampaignPlayer::fight(const Value& run) {
  Chapter1Service& world = days.service;
  const int64_t day = run["chapter1"].integer("day");
  if (run["battle_in_progress"].text("status") == "resolved") {
    return finish(day == 7    ? world.complete_day7_pursuer()
                  : day == 14 ? world.complete_day14_pursuer()
                              : world.complete_day21_pursuer());
  }
  if (ActionGateRules::milestone_state(run) == "battle") {
    return finish(world.recover_pending_event_battle());
  }
  return finish(day == 7    ? world.start_day7_pursuer()
                : day == 14 ? world.start_day14_pursuer()
                            : world.start_day21_pursuer());
}

// The way from day 14 to 15 has a kind of its own and is asked first, whatever its stage. Then a
// locked result is prepared, a journal without a choice is committed, and a choice is answered.
Value CampaignPlayer::end_chapter(const Value& journal) {
  const int64_t day = journal.integer("milestone_day");
  if (journal.text("kind") == "chapter14_to15") return finish(milestones.continue_day15());
  if (journal.text("stage") == "locked_result") return finish(milestones.prepare(day));
  const Value choice = journal["choice"];
  if (choice.empty()) {
    return finish(day == 7    ? milestones.commit_day8()
                  : day == 14 ? milestones.commit_day14()
                              : milestones.commit_day21());
  }
  const std::string choice_id = choice.text("choice_id");
  // Made of transaction and choice, as in "t/choice/c", so each choice of a journal has its own
  // id. The revision sent with it is the journal's, not the cycle's.
  const std::string operation = journal.text("transaction_id") + "/choice/" + choice_id;
  const std::string id = choice["candidate_ids"][0].as_text();
  const int64_t revision = journal.integer("revision");
  return finish(day == 7    ? milestones.choose_day7(operation, revision, choice_id, id)
                : day == 14 ? milestones.choose_day14(operation, revision, choice_id, id)
                            : milestones.choose_day21(operation, revision, choice_id, id));
}

// Without a terminal record the lost or won battle has to be brought to its end first, and a
// revival, if there is one, is declined before that. With a record, choices come before settling.
Value CampaignPlayer::end_run(const Value& run) {
  const Value terminal = run["phase7_terminal"];
  if (!terminal.is_object()) {
    if (BattleReviveRules::available(cycle(), run)) return act("revive_decline");
    return CycleProgressionRules::is_final(run) ? finish(final_battle.complete()) : fight(run);
  }
  const Value choice = terminal["choice"];
  return choice.empty()
             ? act("settle")
             : act("terminal_choice", Object{{"choice_id", choice["choice_id"]},
                                             {"selected_id", choice["candidate_ids"][0]}});
}
