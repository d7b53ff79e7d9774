/*
 * Plays runs against ProfileSaveService on files in memory and checks where a saved run ends up:
 * in the run file, in a journal within the profile's cycle, or nowhere. Each scenario starts with
 * play, which writes a profile and a run file through the plain SaveService, past the rules of the
 * service under test. The tests then save and load through the profile service and compare its
 * answers with cycle() and run_file(). A restart in between shows that an answer comes from the
 * files and not from memory.
 */
#include "services/saves/profile_save_service.h"

#include <algorithm>

#include "saves/save_case.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/campaign/legacy_progress.h"
#include "services/documents/meta_cycle_rules.h"

namespace {

class ProfileSaveServiceTest : public SaveCase {
 protected:
  Value load() { return finish(service.load("run")); }
  Value save(const Value& run, const std::string& injected_failure = "") {
    return finish(service.save("run", run, injected_failure));
  }
  Value cycle() { return finish(service.load("meta"))["document"]["cycle"]; }
  // Reads through the plain service, which doesn't ask the profile. It shows the run file itself
  // even while load() answers with a run from a journal.
  Value run_file() {
    SaveService plain("phase1");
    return finish(plain.load("run"));
  }

  // Begins with a profile that plays this run; members of its cycle may be others.
  void play(const Value& run, const Value& others = Object{}) {
    // Fresh files and a restart let a test call this several times, once for each case or day.
    world.files = MemoryFiles();
    restart();
    Value meta = played::profile_of(run);
    for (const auto& [name, value] : others.members()) meta.set("cycle", name, value);
    SaveService plain("phase1");
    const Value saved = finish(plain.save("meta", meta));
    ASSERT_TRUE(saved.flag("ok")) << saved.text("error");
    // The file gets a run with 1 gold and not the run of the profile, so a test can tell by the
    // gold whether the file was written since. It is the first generation, so the next write is
    // number 2.
    ASSERT_TRUE(finish(plain.save("run", new_run(1))).flag("ok"));
  }

  ProfileSaveService service{"phase1"};
};

TEST_F(ProfileSaveServiceTest, TheProfileDecidesWhetherARunMayBeSaved) {
  EXPECT_EQ(save(new_run()).text("status"), "missing");
  EXPECT_EQ(load().text("status"), "missing");
  const struct {
    Value others;
    const char* load;
    const char* save;
  } kCases[] = {
      {Object{}, "", ""},
      {Object{{"lifecycle", "meta_ready"}}, "lifecycle_route", "run_identity"},
      {Object{{"active_run_id", "run-2"}}, "run_identity", "run_identity"},
  };
  // An empty step stands for success. A profile without an active run refuses the load by its
  // lifecycle, while one that plays run-2 refuses both by the identity of the run.
  for (const auto& [others, expected_load, expected_save] : kCases) {
    play(new_run(), others);
    EXPECT_EQ(load().text("step"), expected_load);
    EXPECT_EQ(save(new_run(2)).text("step"), expected_save);
    // This holds for the accepted save too. Its run is on the same day as the one in the file, and
    // such a save succeeds without writing the file.
    EXPECT_EQ(gold_of(run_file()), 1);
  }
}

TEST_F(ProfileSaveServiceTest, AProfileThatChangedElsewhereIsNotWrittenOver) {
  play(new_run());
  Value meta = finish(service.load("meta"))["document"];
  // A profile must come with a revision one above the stored one. Unchanged, it is refused; raised
  // by one, it is written; the same document once more is then refused, as the store has caught up
  // with it.
  EXPECT_EQ(finish(service.save("meta", meta)).text("step"), "meta_conflict");
  meta.set("cycle", "revision", meta["cycle"].integer("revision") + 1);
  EXPECT_TRUE(finish(service.save("meta", meta)).flag("ok"));
  EXPECT_EQ(finish(service.save("meta", meta)).text("step"), "meta_conflict");
  meta.set("cycle", "revision", meta["cycle"].integer("revision") + 1);
  meta.set("cycle", "profile_id", "profile-of-another");
  // The revision is right this time, so it is the other profile_id that causes the conflict.
  EXPECT_EQ(finish(service.save("meta", meta)).text("step"), "meta_conflict");
}

TEST_F(ProfileSaveServiceTest, ARunThatBeginsIsWrittenAtAnyTime) {
  Value run = new_run(7);
  run.set("chapter1", "time_current", 3);
  play(run, Object{{"lifecycle", "activating"},
                   {"start_draft", Object{{"run_id", played::kRunId},
                                          {"candidate_count", 3},
                                          {"candidate_ids", Value::array({"a", "b", "c"})},
                                          {"selected_id", "a"}}}});
  // The injected failure comes back as the step, and the same run can be saved right afterwards.
  EXPECT_EQ(save(run, "temp_write").text("step"), "injected_temp_write");
  EXPECT_TRUE(save(run).flag("ok"));
  // The file had a run of the same day with 1 gold. A beginning run replaces it at once and leaves
  // no change waiting in memory.
  EXPECT_EQ(gold_of(run_file()), 7);
  EXPECT_FALSE(service.checkpoint_info().flag("dirty"));
}

// A won last battle of a chapter opens a journal; only its checkpoint may then be written.
TEST_F(ProfileSaveServiceTest, AWonChapterStandsInItsJournal) {
  for (const int64_t day : {7, 14, 21}) {
    SCOPED_TRACE(day);
    const Value won = played::with_pursuer("victory", day);
    play(won);
    const int64_t revision = cycle().integer("revision");
    const Value saved = save(won);
    ASSERT_TRUE(saved.flag("ok")) << saved.text("error");
    EXPECT_TRUE(saved.flag("durable"));
    // Locking the result is a write of the profile, which raises its revision by one. The run file
    // keeps its 1 gold.
    EXPECT_EQ(cycle().integer("revision"), revision + 1);
    EXPECT_EQ(gold_of(run_file()), 1);
    restart();
    EXPECT_EQ(load().text("campaign_stage"), "locked_result");
    EXPECT_EQ(load()["document"], saved["document"]);
    // The result is locked, so even the same won run can't be saved a second time.
    EXPECT_EQ(save(won).text("step"), "milestone_locked");

    Value meta = finish(service.load("meta"))["document"];
    Value target = new_run(55);
    // This has to come before the target is stored and hashed, so that the journal, the hash and
    // the run saved below agree.
    LegacyProgress::observe(target);
    // The save of the won run took the first step up from revision, so this write is the second.
    meta.set("cycle", "revision", revision + 2);
    meta.set("cycle", "campaign_transition", "target_run", target);
    meta.set("cycle", "campaign_transition", "target_generation", 2);
    meta.set("cycle", "campaign_transition", "target_hash",
             CampaignTransition::payload_hash(target));
    ASSERT_TRUE(finish(service.save("meta", meta)).flag("ok"));
    EXPECT_EQ(save(target).integer("generation"), 2);
    // Saving the target again answers with generation 2 and not 3, so a step that is repeated
    // after an interruption does no harm.
    EXPECT_EQ(save(target).integer("generation"), 2);
    EXPECT_EQ(run_file().integer("generation"), 2);
    EXPECT_EQ(gold_of(run_file()), 55);
  }
}

TEST_F(ProfileSaveServiceTest, ALostRunWaitsForItsLastChoices) {
  for (const int64_t day : {7, 14, 21}) {
    SCOPED_TRACE(day);
    const Value lost = played::with_pursuer("defeat", day);
    play(lost);
    const Value saved = save(lost);
    ASSERT_TRUE(saved.flag("ok")) << saved.text("error");
    EXPECT_TRUE(saved["document"].flag("phase7_terminal_pending"));
    EXPECT_EQ(cycle().text("lifecycle"), "terminal_choices");
    // The load answers with the lost run that the profile keeps, along with the pending flag that
    // the save has added.
    EXPECT_EQ(load()["document"], saved["document"]);
    EXPECT_EQ(save(new_run(2)).text("step"), "terminal_locked");

    // Built on the saved document, this is the same lost run with its choices added, so it may
    // replace terminal_run. The other run above may not.
    Value ended = saved["document"];
    ended.set("phase7_terminal", Object{{"victory", false}});
    EXPECT_TRUE(save(ended).flag("ok"));
    EXPECT_EQ(cycle()["terminal_run"], ended);
  }
}

TEST_F(ProfileSaveServiceTest, ABattleThatIsFoughtAgainStaysInItsJournalUntilItIsDecided) {
  const Value prepared = played::with_pursuer("", 7);
  play(prepared,
       Object{{"battle_revive",
               Object{{"stage", "retry"}, {"run_id", played::kRunId}, {"working_run", prepared}}}});
  // The run comes from the journal's working_run, as the file holds a run with 1 gold and no such
  // battle.
  EXPECT_EQ(load()["document"], prepared);
  EXPECT_EQ(save(new_run()).text("step"), "revive_locked");
  // A simulation that failed decides nothing, and the battle can be fought once more.
  for (const char* const undecided : {"", "simulation_failed"}) {
    Value run = played::with_pursuer(undecided, 7);
    run.set("chapter1", "gold", 12);
    EXPECT_TRUE(save(run).flag("ok"));
    EXPECT_EQ(cycle()["battle_revive"].text("stage"), "retry");
    restart();
    EXPECT_EQ(load()["document"], run);
  }
  // A victory moves the run from the revive journal into the campaign's journal. The first is
  // committed and loses its working_run, and the load then finds the locked result. The run file
  // is still untouched.
  EXPECT_TRUE(save(played::with_pursuer("victory", 7)).flag("ok"));
  EXPECT_EQ(cycle()["battle_revive"].text("stage"), "committed");
  EXPECT_FALSE(cycle()["battle_revive"].has("working_run"));
  EXPECT_EQ(load().text("campaign_stage"), "locked_result");
  EXPECT_EQ(gold_of(run_file()), 1);
}

TEST_F(ProfileSaveServiceTest, BeforeTheLastGateTheRunIsWrittenOnce) {
  Value run = new_run(9, 21);
  run.set("chapter1", "flags", "chapter3_action_lock", true);
  run.set("chapter3", "pursuer", Object{{"state", "prepared"}, {"battle_id", ""}});
  play(run);
  const Value saved = save(run);
  ASSERT_TRUE(saved.flag("ok")) << saved.text("error");
  EXPECT_EQ(saved.integer("generation"), 2);
  // Saving the returned document again changes nothing: the generation stays at 2, one above the
  // file that play wrote.
  EXPECT_EQ(save(saved["document"])["document"], saved["document"]);
  EXPECT_EQ(run_file().integer("generation"), 2);
}

// A finished chapter's journal remembers which run it has left behind.
TEST_F(ProfileSaveServiceTest, ARunFromBeforeAFinishedChapterIsRefused) {
  Value journal =
      CampaignTransition::lock_result(played::with_pursuer("victory", 14), 14)["journal"];
  for (const char* const name : {"locked_run", "working_run"}) journal.erase(name);
  journal.set("stage", "committed");
  journal.set("xp_granted", 200);
  journal.set("target_generation", 2);
  // The journal expects generation 2 and a receipt for day 14. The file that play writes is
  // generation 1 and has no receipt, so the load refuses it.
  play(new_run(), Object{{"campaign_transition", journal}});
  const Value refused = load();
  EXPECT_EQ(refused.text("step"), "checkpoint_receipt_mismatch");
  EXPECT_EQ(refused.text("error"), "text_code_service_profile_save_service_chapter_lost");

  Value run = new_run(1, 15);
  run.set("save_generation", 2);
  Value receipt = Object{};
  for (const char* const name :
       {"run_id", "battle_id", "input_hash", "event_hash", "result_hash"}) {
    receipt.set(name, journal[name]);
  }
  run.set("campaign", "milestones", "day14", receipt);
  EXPECT_TRUE(ProfileSaveService::_committed_checkpoint_matches(run, journal));
  // The receipt still fits, but generation 1 is below the target_generation of 2.
  run.set("save_generation", 1);
  EXPECT_FALSE(ProfileSaveService::_committed_checkpoint_matches(run, journal));

  // The right file is put back while the game runs.
  run.set("chapter1", "gold", 70);
  // The document says generation 1 here, which the check above refuses. The load succeeds because
  // the save numbers the file itself, 2 after the 1 from play.
  ASSERT_TRUE(finish(SaveService("phase1").save("run", run)).flag("ok"));
  EXPECT_EQ(gold_of(load()), 70);

  // Somebody puts the older one there again, and only the backup is as it should be.
  const std::string main = "phase1/run_save.json";
  // The last save moved the older run into the backup. It has to be read before the rename, which
  // puts the good file in its place.
  const Value older = world.files.read(main + ".bak").text;
  world.files.rename(main, main + ".bak");
  world.files.write(main, older);
  restart();
  EXPECT_EQ(gold_of(load()), 70);
  // The refused main file isn't lost: its exact text is kept under a name with ".corrupt." in it.
  EXPECT_TRUE(std::ranges::any_of(world.files.list("phase1"), [&](const std::string& name) {
    return name.find(".corrupt.") != name.npos && world.files.read("phase1/" + name).text == older;
  }));
}

TEST_F(ProfileSaveServiceTest, AFinalBattleStandsInItsJournal) {
  const std::string battle_id = std::string("battle/") + played::kRunId + "/final-boss";
  Value run = new_run(3, 21);
  run.set("cycle_number", 4);
  run.set("cycle_difficulty", CycleProgressionRules::difficulty_profile(4));
  run.set("chapter1", "flags", "chapter3_action_lock", true);
  run.set("campaign", "final_challenge",
          Object{{"schema_version", 1},
                 {"state", "preparation"},
                 {"cycle_number", 4},
                 {"map_id", CycleProgressionRules::FINAL_MAP_ID},
                 {"encounter_id", CycleProgressionRules::FINAL_ENCOUNTER_ID},
                 {"battle_id", battle_id},
                 {"receipt", Object{}}});
  play(run);
  const char* const encounter = CycleProgressionRules::FINAL_ENCOUNTER_ID;
  const Value fought = played::with_battle(run, battle_id, encounter, "simulation_failed");
  // A battle without a result is saved as "battle", one with a result as "resolved", even if that
  // result is a failed simulation.
  for (const auto& [next, state] :
       {std::pair(played::with_battle(run, battle_id, encounter), "battle"),
        std::pair(fought, "resolved")}) {
    const Value saved = save(next);
    ASSERT_TRUE(saved.flag("ok")) << saved.text("error");
    EXPECT_EQ(saved["document"]["campaign"]["final_challenge"].text("state"), state);
    restart();
    EXPECT_EQ(load()["document"], saved["document"]);
  }
  Value forged = fought;
  // Only the code of the result changes, so it no longer fits the hash that was made for the
  // battle.
  forged.set("battle_in_progress", "result", "code", "victory");
  EXPECT_EQ(save(forged).text("step"), "battle_hash_mismatch");
  EXPECT_EQ(save(played::with_battle(run, "battle/other", encounter)).text("step"),
            "final_identity");
}

// A better choice that was won counts as long as nothing else has changed.
TEST_F(ProfileSaveServiceTest, ALoadedRunHasWhatTheProfileHasWonForIt) {
  const Value offered = Object{{"type", "level_up"}, {"schema_version", 3}, {"choice_id", "a"}};
  const Value better = Object{{"type", "level_up"}, {"schema_version", 3}, {"choice_id", "b"}};
  Value run = new_run();
  run.set("chapter1", "intro_seen", false);
  run.set("chapter1", "world_level_up", Object{{"blocking_choice", offered}});
  Value meta = played::profile_of(run);
  meta.set("cycle", "intro_seen_run_id", played::kRunId);
  // The fingerprint is taken after apply_entitlement, which sets intro_seen from the profile.
  // Taken from the bare run, it would describe a state that the later calls don't compare with.
  const Value context =
      MetaCycleRules::upgrade_context(MetaCycleRules::apply_entitlement(run, meta));
  EXPECT_EQ(context["choice"], offered);
  meta.set("cycle", "ad_rights", played::kRunId, "advanced_upgrade",
           Object{{"fingerprint", context["fingerprint"]}, {"choice", better}});

  const auto choice = [&meta](const Value& run) {
    const Value entitled = MetaCycleRules::apply_entitlement(run, meta);
    EXPECT_TRUE(entitled["chapter1"].flag("intro_seen"));
    return entitled["chapter1"]["world_level_up"]["blocking_choice"];
  };
  EXPECT_EQ(choice(run), better);
  // An open panel isn't part of what the fingerprint covers, so the better choice stays. Gold is,
  // and with 1000 of it the run falls back to the choice it was offered.
  run.set("chapter1", "location_panel_open", true);
  EXPECT_EQ(choice(run), better);
  run.set("chapter1", "gold", 1000);
  EXPECT_EQ(choice(run), offered);
}

}  // namespace
