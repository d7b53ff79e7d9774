/*
 * Checks how a won battle moves the campaign on, how a lost one can be prepared again, and when a
 * campaign counts as completed. The transition tests lock a victory into a journal, then advance
 * that journal through the choices and the checkpoint to the commit, and check what is refused on
 * the way. The runs come from the `played` helpers, and tests alter copies of them to see which
 * parts of the record must agree.
 */
#include "services/campaign/campaign_transition.h"

#include <gtest/gtest.h>

#include "documents/errors_of.h"
#include "services/battles/battle_records.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/chapter3_state.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/saves/testing/played.h"

namespace {

// Gives "" for a success and the error otherwise, so that one comparison covers both the flag and
// the reason.
std::string refusal(const Value& result) {
  return result.flag("ok") ? "" : result.text("error");
}

TEST(CampaignTransition, LocksOnlyTheVictoryOfItsDay) {
  for (const int64_t day : {7, 14, 21}) {
    const Value won = played::with_pursuer("victory", day);
    EXPECT_EQ(refusal(CampaignTransition::lock_result(won, day)), "");
    // The victory of one day must not open another: day 7 is tried as 14, and both 14 and 21 are
    // tried as 7.
    EXPECT_NE(refusal(CampaignTransition::lock_result(won, day == 7 ? 14 : 7)), "");
    EXPECT_EQ(refusal(CampaignTransition::lock_result(played::with_pursuer("defeat", day), day)),
              "only a resolved victory can open a campaign milestone");
    // The code is no longer exactly "victory" although the final state says that he won, so the
    // flag alone must not open the milestone.
    Value forged = won;
    forged.set("battle_in_progress", "result", "code", "victory!");
    forged.set("battle_in_progress", "final_state", "flags", "won", true);
    EXPECT_NE(refusal(CampaignTransition::lock_result(forged, day)), "");
  }
  // Day 21 also needs the chapter's action lock. Without it the same won battle is refused.
  Value open = played::with_pursuer("victory", 21);
  open.set("chapter1", "flags", "chapter3_action_lock", false);
  EXPECT_EQ(refusal(CampaignTransition::lock_result(open, 21)),
            "Day21 battle does not match the locked pursuer transaction");
}

TEST(CampaignTransition, TakesOverWhoIsLeftStanding) {
  Value chapter = played::run_on_day(7)["chapter1"];
  chapter.set("party", "active_partner_id", "unit_ch1_partner_hearn");
  chapter.set("party", "hireling", Object{{"instance_id", "hire/archer/0001"}});
  const auto unit = [](const char* id, int64_t hp) {
    return Object{{"instance_id", id}, {"stats", Object{{"hp", hp}}}};
  };
  // The active partner fights as "player_partner_001" and is traced back through
  // active_partner_id, while the hireling is found by its own instance id. The wolf matches
  // neither.
  const Value team = Value::array({unit("player_prince_001", 0), unit("player_partner_001", 0),
                                   unit("hire/archer/0001", 9), unit("wolf", 3)});
  CampaignTransition::_sync_milestone_health(chapter, Object{{"teams", Object{{"player", team}}}});
  EXPECT_EQ(chapter["prince"]["current_hp"], 1) << "a won battle leaves the prince alive";
  const Value hearn = chapter["party"]["recruited_partners"]["unit_ch1_partner_hearn"];
  // Unlike the prince, whose 0 is raised to 1, a partner stays at 0 and is marked as down for the
  // day.
  EXPECT_EQ(hearn["current_hp"], 0);
  EXPECT_EQ(hearn["down_today"], true);
  EXPECT_EQ(chapter["party"]["hireling"]["current_hp"], 9);
}

TEST(CampaignTransition, AdvancesStepByStepAndOnce) {
  const Value won = played::with_pursuer("victory", 7);
  const Value locked = CampaignTransition::lock_result(won, 7)["journal"];
  const Value run = locked["working_run"];
  // Passes the journal's own revision and an unchanged run, so that a refusal comes from the id,
  // the stage or the progress. Stale revisions and changed runs are tried further down by calling
  // the service directly.
  const auto advance = [&](const Value& journal, const char* id, const char* stage,
                           const Value& progress) {
    return CampaignTransition::advance(journal, id, journal.integer("revision"), stage, run,
                                       progress);
  };
  const Value none = Object{};
  EXPECT_EQ(refusal(advance(locked, "", "locked_result", none)), "operation ID required");
  // The stages run from locked_result over choices_pending and checkpoint_written to committed.
  // This call leaves out the choices.
  EXPECT_EQ(refusal(advance(locked, "a", "checkpoint_written", none)),
            "milestone stage cannot rewind or skip");
  EXPECT_EQ(refusal(advance(locked, "a", "choices_pending", none)),
            "milestone choices require its single XP grant");
  // The grant for day 7 has to be 100: leaving it out is refused above, 200 is refused here, and
  // the next call passes with 100.
  EXPECT_EQ(refusal(advance(locked, "a", "choices_pending", Object{{"xp_granted", 200}})),
            "milestone XP receipt cannot regress or multiply");
  const Value stepped = advance(locked, "day7/xp", "choices_pending",
                                Object{{"xp_granted", 100}, {"remaining_groups", 2}});
  const Value choices = stepped["journal"];
  EXPECT_EQ(choices["revision"], 1);
  EXPECT_EQ(choices["remaining_groups"], 2);
  EXPECT_EQ(choices["operations"]["day7/xp"],
            (Object{{"revision", 1}, {"stage", "choices_pending"}}));

  // A known operation id is recognised before revision and stage are judged. Revision 0 is stale
  // by now and "committed" would skip a stage, yet the repeated "day7/xp" returns the journal
  // unchanged. So a step can be sent again without granting its XP twice.
  const Value again = CampaignTransition::advance(choices, "day7/xp", 0, "committed", run, none);
  EXPECT_TRUE(again.flag("duplicate"));
  EXPECT_EQ(again["journal"], choices);
  EXPECT_EQ(refusal(CampaignTransition::advance(choices, "b", 0, "choices_pending", run, none)),
            "stale milestone revision");
  Value other = run;
  other.set("run_seed", "x");
  // Revision 1 is the current one, so that nothing but the seed can be the reason for the refusal.
  EXPECT_EQ(refusal(CampaignTransition::advance(choices, "b", 1, "choices_pending", other, none)),
            "milestone seed cannot change");
  EXPECT_EQ(refusal(advance(choices, "b", "checkpoint_written", none)),
            "checkpoint receipt required before commit");
  // Generation and hash together are the receipt that the refused call above did not bring.
  const Value written = advance(choices, "b", "checkpoint_written",
                                Object{{"target_generation", 4}, {"target_hash", "h"}})["journal"];
  const Value committed = advance(written, "c", "committed", none)["journal"];
  EXPECT_EQ(committed["stage"], "committed");
  EXPECT_EQ(refusal(advance(committed, "d", "committed", none)),
            "milestone stage cannot rewind or skip");
}

TEST(CampaignTransition, KnowsARunByItsContent) {
  Value run = played::run_on_day(5);
  const std::string hash = CampaignTransition::payload_hash(run);
  // These fields and the generation below belong to the saving, not to the play. The hash leaves
  // them out, so the same progress saved again still counts as the same run.
  for (const char* saving : {"checksum", "timestamp"}) run.set(saving, "other");
  run.set("save_generation", 9);
  EXPECT_EQ(CampaignTransition::payload_hash(run), hash);
  run.set("chapter1", "prince", "xp", 1);
  EXPECT_NE(CampaignTransition::payload_hash(run), hash);
  // A fraction gives no hash at all but an empty text, which a caller has to tell apart from a
  // real hash.
  run.set("chapter1", "prince", "xp", 0.5);
  EXPECT_EQ(CampaignTransition::payload_hash(run), "");
}

TEST(BattleReviveRules, PrepareTheLostBattleAnew) {
  Value lost = played::with_pursuer("defeat", 7);
  ASSERT_TRUE(BattleRecords::_apply_rng_end_to_run(lost, lost["battle_in_progress"]));
  const Value cycle = played::profile_of(lost)["cycle"];
  EXPECT_TRUE(BattleReviveRules::available(cycle, lost));
  const Value prepared = BattleReviveRules::prepare(lost);
  ASSERT_TRUE(prepared.flag("ok")) << refusal(prepared);
  const Value run = prepared["run"];
  EXPECT_EQ(errors_of("run", run), "[]");
  const Value input = run["battle_in_progress"]["input_snapshot"];
  const Value prince = input["teams"]["player"][0];
  EXPECT_EQ(prince["stats"]["hp"], 80);
  const Value shield = Object{{"source_id", "battle_revive"}, {"remaining", 80}};
  EXPECT_EQ(prince["initial"]["statuses"], (Object{{"weak_remaining_actions", 0},
                                                   {"stun", false},
                                                   {"bleed", Value::array()},
                                                   {"shields", Value::array({shield})}}))
      << "the simulator asks for all of them";
  // The input holds the prince twice, in his team and in the list of units, and both places must
  // show him revived.
  EXPECT_EQ(input["units"][0], prince);
  EXPECT_NE(input["input_hash"], lost["battle_in_progress"]["input_hash"]);
  // Day 7 normally grants 100, so the revive has halved it. Day 14 is asked for as well, to see
  // that the halving stays with its own day.
  EXPECT_EQ(BattleReviveRules::milestone_xp(run, 7), 50);
  EXPECT_EQ(BattleReviveRules::milestone_xp(run, 14), 200);
  EXPECT_FALSE(BattleReviveRules::is_defeat(run));

  Value declined = cycle;
  // A refusal is bound to the fingerprint of this one lost battle, while a used revive is recorded
  // under the run's id. Either of them ends the offer.
  declined.set("revive_declined", BattleReviveRules::fingerprint(lost));
  EXPECT_FALSE(BattleReviveRules::available(declined, lost));
  Value used = cycle;
  used.set("ad_rights", played::kRunId, "battle_revive", Object{});
  EXPECT_FALSE(BattleReviveRules::available(used, lost));
  EXPECT_FALSE(BattleReviveRules::is_defeat(played::with_pursuer("victory", 7)));
}

// The last day's receipt, the pursuer and the reward must all tell the same story.
TEST(Chapter3State, BelievesOnlyAWholeCompletion) {
  const Value run = played::finished_campaign(1);
  EXPECT_TRUE(Chapter3State::valid_completion(run));
  EXPECT_EQ(errors_of("run", run), "[]");
  Value crowned = played::finished_campaign(4);
  EXPECT_EQ(errors_of("run", crowned), "[]");
  // The same id goes into the state of the final challenge and into the battle, since the run is
  // checked as a whole.
  const std::string final_id = std::string("battle/") + played::kRunId + "/final-boss";
  crowned.set("campaign", "final_challenge", "state", "battle");
  crowned.set("campaign", "final_challenge", "battle_id", final_id);
  crowned = played::with_battle(crowned, final_id, CycleProgressionRules::FINAL_ENCOUNTER_ID);
  EXPECT_EQ(errors_of("run", crowned), "[]");

  Value revived = run;
  revived.set("chapter1", "flags", "revived_milestone_day", 21);
  EXPECT_FALSE(Chapter3State::valid_completion(revived)) << "a revived prince is paid half";
  // A completed campaign has no open battle. Putting the battle of day 21 back undoes the
  // completion, even though it is a victory.
  Value fighting = run;
  fighting.set("battle_in_progress", played::with_pursuer("victory", 21)["battle_in_progress"]);
  EXPECT_FALSE(Chapter3State::valid_completion(fighting));
}

}  // namespace
