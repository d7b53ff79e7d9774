/*
 * Fights battles through the session service and checks that a run's save holds enough to finish,
 * repeat or refuse each of them. A test makes a run and a request, hands both to start(), and
 * compares the answer with what saved_run() or recover() then finds. Every such call makes a new
 * session, so what one passes to the next goes through the save root or the document. That root
 * outlives the sessions, which is why a change of the host's user files has to be followed by
 * restart().
 */
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <filesystem>
#include <set>

#include "builds/build_fixture.h"
#include "core/disk_files.h"
#include "core/finish.h"
#include "core/testing/failing_files.h"
#include "core/testing/test_host.h"
#include "services/campaign/battle_revive_rules.h"
#include "services/campaign/cycle_progression_rules.h"
#include "services/commands/battle_session_service.h"
#include "services/saves/profile_save_service.h"
#include "services/saves/save_root.h"
#include "services/saves/testing/played.h"

namespace {

// A run about to meet a goblin patrol, and the service that keeps it.
class BattleSessionTest : public BuildFixture {
 protected:
  // By now the TestHost exists, so the resources remembered from before it are put into the
  // current host. Only then is the save root emptied.
  BattleSessionTest() {
    host().resources = content_files;
    restart();
  }

  // The game is closed and started again: only the files are left.
  static void restart() { SaveRoot::of(host().user_files->absolute("phase1")) = SaveRoot(); }

  // The prince takes his equipped skills from the chapter of the build fixture, while the rest
  // comes from a run on its first day.
  static Value new_run() {
    Value run = played::run_on_day(1);
    run.set("chapter1", "prince", "equipped_skill_ids", chapter()["prince"]["equipped_skill_ids"]);
    return run;
  }
  // Only the chapter goes into the request. Whatever else the run decides, such as its cycle, has
  // to be added by the session itself.
  static Value patrol(const Value& run) { return request("encounter_ch1_patrol", run["chapter1"]); }

  // Each command has a session of its own, as in the game.
  template <class Saves = SaveService>
  static Value start(const Value& run, const Value& request,
                     BattleSessionService::Builder builder = BattleInputBuilder::build,
                     BattleSessionService::Simulator simulator = BattleSimulator::simulate) {
    Saves saves("phase1");
    RngService rng;
    // The dice start from the streams of the run, so the same run and request give the same battle
    // in every call. A failed import is reported, but does not stop the helper.
    EXPECT_EQ(rng.import_state(run["rng_streams"]), RngService::Status::kOk);
    BattleSessionService session(&saves, &content(), &rng, builder, simulator);
    return finish(session.start_battle(request, run));
  }
  template <class Saves = SaveService>
  static Value recover() {
    // The session gets neither a run nor dice nor a builder here: it has to find the battle
    // through the saves.
    Saves saves("phase1");
    BattleSessionService session(&saves);
    return finish(session.recover());
  }
  // This service is made without a folder, yet has to read what start() saved under "phase1". The
  // comparisons of saved documents below depend on that.
  static Value saved_run() {
    SaveService saves;
    return finish(saves.load("run"))["document"];
  }

  // Has to stay above world: members are initialised in the order of their declaration, and the
  // resources must be read before the TestHost is made.
  const Files* const content_files = host().resources;
  TestHost world;
};

// Compares two fights by their events, final state and result, and leaves out fields such as
// "recovered" that may differ between equal battles.
Value hashes_of(const Value& answer) {
  return Value::array({answer["event_hash"], answer["final_state_hash"], answer["result_hash"]});
}

TEST_F(BattleSessionTest, KeepsABattleInTheRunUntilItIsAcknowledged) {
  Value run = new_run();
  run.set("chapter1", "gold", 123);  // changed since it was saved
  const Value fought = start(run, patrol(run));
  ASSERT_EQ(fought.text("status"), "resolved") << fought.text("error");
  EXPECT_FALSE(fought.flag("recovered", true));
  EXPECT_GT(fought["events"].size(), 10u);

  const Value saved = saved_run();
  // The caller gets the very document that was saved, and can go on with it without loading.
  EXPECT_EQ(saved, fought["document"]);
  EXPECT_EQ(saved["chapter1"]["gold"], 123);
  const Value record = saved["battle_in_progress"];
  const std::string& battle_id = record.text("battle_id");
  // The same record stands in two places: as the battle in progress, and among the results under
  // its id. Acknowledging empties only the first.
  EXPECT_EQ(saved["generated_results"]["battles"][battle_id], record);
  EXPECT_EQ(record["input_snapshot"]["rules"], content().get_balance());
  // The battle's stream stands where the battle has left it.
  RngService rng;
  EXPECT_EQ(rng.import_state(saved["rng_streams"]), RngService::Status::kOk);
  EXPECT_EQ(rng.get_stream("battle", battle_id)->snapshot(), record["battle_rng_end"]);

  const Value again = recover();
  EXPECT_TRUE(again.flag("recovered"));
  EXPECT_EQ(hashes_of(again), hashes_of(fought));

  SaveService saves;
  BattleSessionService session(&saves);
  // A wrong id is refused and leaves the battle waiting, or the right id on the next line would
  // find nothing to acknowledge.
  EXPECT_EQ(finish(session.acknowledge("battle/other")).text("step"), "battle_id_mismatch");
  EXPECT_EQ(finish(session.acknowledge(battle_id)).text("status"), "acknowledged");
  EXPECT_EQ(saved_run()["generated_results"]["battles"][battle_id], record);
  // Without an id and without a waiting battle there is nothing to do, which is no error.
  // recover() then answers with the saved run as it is.
  EXPECT_EQ(finish(session.acknowledge()).text("status"), "idle");
  EXPECT_EQ(recover()["document"], saved_run());

  // The next battle leaves only a receipt of this one.
  Value next = patrol(run);
  // Results are kept by battle id, so the second battle needs an id of its own to leave the first
  // record in its place.
  next.set("battle_id", "battle/run-a1/0002");
  EXPECT_TRUE(start(saved_run(), next).flag("ok"));
  EXPECT_EQ(saved_run()["generated_results"]["battles"][battle_id],
            BattleSessionService::archive_receipt(record));
}

// What saves the prince twice in a run does not save him in the next battle again, and the record
// of the battle that ends the run stays whole for its last choices.
TEST_F(BattleSessionTest, RemembersWhatHasToLastForTheWholeRun) {
  Value run = new_run();
  run.set("chapter1", "inventory", "artifact_ids", Value::array({"artifact_ch1_heart"}));
  const std::string& last = "battle/run-a1/last";
  // The pursuer of chapter 3 still points to this battle. That sets its record apart from the ones
  // that shrink to a receipt when the next battle starts.
  run.set("chapter3", "pursuer", Object{{"state", "battle"}, {"battle_id", last}});
  run.set("generated_results", "battles", last, Object{{"battle_id", last}});
  // The numbers are the deaths prevented in each battle: two in the first, and none in the second,
  // which begins with the document the first has left.
  for (const int saved : {2, 0}) {
    Value request = patrol(run);
    request.set("battle_id", "battle/run-a1/saved-" + std::to_string(saved));
    // With 1 health, the prince meets death early in both battles.
    request.set("player_units", 0, "current_hp", 1);
    const Value fought = start(run, request);
    ASSERT_TRUE(fought.flag("ok")) << fought.text("error");
    EXPECT_EQ(std::ranges::count(fought["events"], "death_prevented",
                                 [](const Value& event) { return event.text("type"); }),
              saved);
    run = fought["document"];
    // Empties the place by hand instead of calling acknowledge(), so that the next start finds no
    // battle in progress.
    run.set("battle_in_progress", nullptr);
  }
  // The stub was made without a status, so finding one would show that the record had been
  // rewritten.
  EXPECT_FALSE(run["generated_results"]["battles"][last].has("status"));
}

// The cycle of a run makes its enemies as strong as they are.
TEST_F(BattleSessionTest, FightsAsStrongEnemiesAsTheCycleHas) {
  Value run = new_run();
  run.set("cycle_number", 3);
  run.set("cycle_difficulty", CycleProgressionRules::difficulty_profile(3));
  // The request does not mention the cycle, so the greater health below can only come from the run
  // given to start().
  const Value fought = start(run, patrol(run));
  const Value input = fought["document"]["battle_in_progress"]["input_snapshot"];
  EXPECT_EQ(unit(input, "goblin_1")["stats"]["max_hp"], 146);  // 101 in content
}

// A revived prince has all his health, and a shield of the same size, in an otherwise equal battle.
TEST_F(BattleSessionTest, FightsALostMilestoneAgain) {
  ASSERT_EQ(ChosenContent::use("content", true), Value::array());
  Value run = played::with_pursuer("", 7);
  run.set("battle_in_progress", nullptr);
  Value pursuer = request("encounter_ch1_first_pursuer", run["chapter1"]);
  pursuer.set("battle_id", run["chapter1"]["day7_pursuer_battle_id"]);
  // Health of 5 makes sure that the first fight is lost.
  pursuer.set("player_units", 0, "current_hp", 5);
  const Value lost = start(run, pursuer);
  ASSERT_EQ(lost["result"]["code"], "defeat") << lost.text("error");

  const Value retry = BattleReviveRules::prepare(lost["document"]);
  ASSERT_TRUE(retry.flag("ok")) << retry.text("error");
  SaveService saves;
  // prepare() only returns the changed run. It must be saved before recover(), which fights what
  // it finds in the save.
  ASSERT_TRUE(finish(saves.save("run", retry["run"])).flag("ok"));
  const Value fought = recover();
  ASSERT_EQ(fought.text("status"), "resolved") << fought.text("error");
  const Value before = lost["document"]["battle_in_progress"];
  const Value after = fought["document"]["battle_in_progress"];
  // The dice start at the same place, and only the input differs, by the health and the shield. So
  // the longer battle below is owed to these two.
  EXPECT_EQ(after["battle_rng_start"], before["battle_rng_start"]);
  EXPECT_NE(after["input_hash"], before["input_hash"]);
  const Value prince = unit(after["input_snapshot"], "player_prince_001");
  EXPECT_EQ(prince["initial"]["hp"], prince["stats"]["max_hp"]);
  EXPECT_EQ(prince["initial"]["statuses"]["shields"][0]["remaining"], prince["stats"]["max_hp"]);
  EXPECT_GT(fought["events"].size(), lost["events"].size());
  EXPECT_EQ(BattleReviveRules::milestone_xp(fought["document"], 7), 50);
}

TEST_F(BattleSessionTest, IsFinishedAfterTheGameWasKilledAnywhere) {
  // The process id keeps test processes that run at the same time out of each other's folder,
  // which is emptied in every round.
  const std::string folder = "/dev/shm/battle_session_" + std::to_string(getpid());
  DiskFiles disk(folder);
  FailingFiles files(disk);
  const Value run = new_run();
  // Fought on the files of the test host, before any fault is set, as the measure for all rounds.
  const Value expected = hashes_of(start(run, patrol(run)));
  std::set<std::string> found;
  bool killed = true;
  // Each round ends the process one file operation later. The first child that gets through
  // without being ended stops the loop; 200 is only a bound, and reaching it fails the check after
  // the loop.
  for (int operation = 1; killed && operation < 200; ++operation) {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    host().user_files = &disk;
    restart();
    SaveService saves;
    // Saved on the plain disk, so that the fault can strike only in the child's own work.
    ASSERT_TRUE(finish(saves.save("run", run)).flag("ok"));

    host().user_files = &files;
    restart();
    files.fail_at(operation, FailingFiles::Fault::kProcessEnd);
    // The fault ends the whole process, so a child has to suffer it. What the child had in memory
    // is lost with it, and the parent sees only the files.
    const pid_t child = fork();
    // _Exit leaves without destructors or exit handlers, so the child does not clean up or report
    // on behalf of the parent's test.
    if (child == 0) std::_Exit(start(saved_run(), patrol(run)).flag("ok") ? 0 : 1);
    int status = 0;
    waitpid(child, &status, 0);
    killed = WEXITSTATUS(status) == FailingFiles::kEndStatus;
    EXPECT_TRUE(killed || WEXITSTATUS(status) == 0);

    host().user_files = &disk;
    restart();
    Value answer = recover();
    // "idle" means that the end came before the battle was saved, "resolved" that recover() had to
    // fight it, and "resolved, recovered" that its result was already there.
    found.insert(answer.text("status") + (answer.flag("recovered") ? ", recovered" : ""));
    // Nothing of the battle was kept, so it is started once more from the saved run.
    if (answer.text("status") == "idle") answer = start(saved_run(), patrol(run));
    EXPECT_EQ(hashes_of(answer), expected) << operation << answer.text("error");
  }
  EXPECT_FALSE(killed);
  // All three must have occurred, or the faults would have missed a stage of saving.
  EXPECT_EQ(found, (std::set<std::string>{"idle", "resolved", "resolved, recovered"}));
  std::filesystem::remove_all(folder);
}

// The game's own saves last from morning to morning, so a restart brings the same battle again.
TEST_F(BattleSessionTest, IsFoughtAgainTheSameWhenTheDayIsPlayedAgain) {
  const Value run = new_run();
  ProfileSaveService saves("phase1");
  ASSERT_TRUE(finish(saves.save("meta", played::profile_of(run))).flag("ok"));
  ASSERT_TRUE(finish(saves.save("run", run)).flag("ok"));
  const Value fought = start<ProfileSaveService>(run, patrol(run));
  ASSERT_EQ(fought.text("status"), "resolved") << fought.text("error");
  // Before the restart the battle is still found, although it has not yet reached a morning's
  // save.
  EXPECT_EQ(hashes_of(recover<ProfileSaveService>()), hashes_of(fought));
  restart();
  const Value morning = recover<ProfileSaveService>();
  EXPECT_EQ(morning.text("status"), "idle");
  // The morning's document also brings back the streams as they were, so the same request meets
  // the same dice.
  const Value again = start<ProfileSaveService>(morning["document"], patrol(run));
  EXPECT_EQ(hashes_of(again), hashes_of(fought));
}

TEST_F(BattleSessionTest, TellsWhichStepFailedAndWhatIsSavedThen) {
  using Builder = BattleSessionService::Builder;
  using Simulator = BattleSessionService::Simulator;
  // Makes a simulator that ignores its input. The answer is captured by copy, as the argument is
  // gone when the simulator runs.
  const auto answering = [](const Value& answer) {
    return [answer](const Value&) { return answer; };
  };
  // Builds the battle, and then something is wrong with it.
  const auto building = [](const char* field, const Value& value) -> Builder {
    return [=](const ContentDB& content, const Value& request, RngService& rng) {
      Value built = BattleInputBuilder::build(content, request, rng);
      built.set("battle_input", field, value);
      // Seals the changed input again. Otherwise its hash would no longer fit, and the case could
      // fail for that instead of the field it is about.
      built.set("battle_input", "input_hash",
                BattleSessionService::_input_hash(built["battle_input"]));
      return built;
    };
  };
  const Builder build = BattleInputBuilder::build;
  const Simulator simulate = BattleSimulator::simulate;
  const Value unsafe = Object{{"code", "simulation_failed"},
                              {"restore_prebattle_snapshot", true},
                              {"error", "no living unit can advance the action bar"}};
  const struct {
    Builder builder;
    Simulator simulator;
    const char* step;
    const char* error;
    const char* left;  // the status of the saved battle
  } kCases[] = {
      {nullptr, simulate, "builder_unavailable", "BattleInputBuilder.build is unavailable", ""},
      {[](const ContentDB&, const Value&, RngService&) {
         return Object{{"ok", true}};
       },
       simulate, "input_build", "BattleInputBuilder did not return battle_input", ""},
      {[](const ContentDB&, const Value&, RngService&) { return Value(); }, simulate, "input_build",
       "battle input build failed", ""},
      {building("run_seed", "other"), simulate, "invalid_input",
       "battle input seed does not match RunState", ""},
      // What cannot be fought is refused before it is saved.
      {building("teams", Object{}), simulate, "simulation", "team must be a non-empty array", ""},
      {build, nullptr, "simulator_unavailable",
       "BattleSimulator.simulate is unavailable; prepared battle remains saved", "prepared"},
      {build, answering(nullptr), "simulation", "battle simulator did not return a result object",
       "prepared"},
      {build, answering(Object{{"ok", false}, {"result", unsafe}}), "simulation",
       "no living unit can advance the action bar", "prepared"},
      {build, answering(Object{{"ok", true}}), "invalid_simulation_result",
       "simulation result must contain an event array", "prepared"}};
  const Value run = new_run();
  for (const auto& test : kCases) {
    SCOPED_TRACE(test.error);
    SaveService saves;
    // Saving the plain run also clears away the battle that the case before may have left
    // prepared.
    ASSERT_TRUE(finish(saves.save("run", run)).flag("ok"));
    const Value answer = start(run, patrol(run), test.builder, test.simulator);
    EXPECT_EQ(answer.text("step"), test.step);
    EXPECT_EQ(answer.text("error"), test.error);
    EXPECT_EQ(saved_run()["battle_in_progress"].text("status"), test.left);
    if (test.left != std::string("prepared")) continue;
    // A prepared battle can be neither acknowledged nor replaced by a new one; only recover()
    // leads on. The temporary session lives until the end of the expression, so finish() can still
    // run its command.
    EXPECT_EQ(finish(BattleSessionService(&saves).acknowledge()).text("step"),
              "battle_not_resolved");
    EXPECT_EQ(start(saved_run(), patrol(run)).text("step"), "battle_already_in_progress");
    // This uses the real simulator, so the battle that the case's own simulator could not finish
    // is now fought from the saved input.
    EXPECT_EQ(recover().text("status"), "resolved");
  }
}

TEST_F(BattleSessionTest, KeepsABattleThatFailedSafely) {
  const Value run = new_run();
  const Value failed = Object{{"code", "simulation_failed"},
                              {"restore_prebattle_snapshot", true},
                              {"grant_rewards", false}};
  const auto fail = [&](const Value& input) {
    // Events and hashes stay those of a real fight, and only the verdict is changed. With events
    // the failure is kept as an outcome, unlike the case above that has none and stays prepared.
    Value response = BattleSimulator::simulate(input);
    response.set("ok", false);
    response.set("result", failed);
    return response;
  };
  EXPECT_EQ(start(run, patrol(run), BattleInputBuilder::build, fail)["result"], failed);
  // The real simulator would give another result, so this one must have been read from the save.
  EXPECT_EQ(recover()["result"], failed);
}

TEST_F(BattleSessionTest, PassesOnWhatTheSaveServiceSays) {
  Value broken = new_run();
  broken.set("chapter1", "gold", -1);
  // The request comes from a sound run, so that only the negative gold in the document can be
  // refused.
  const Value answer = start(broken, patrol(new_run()));
  EXPECT_EQ(answer.text("step"), "persist_prepared");
  EXPECT_EQ(answer["error"], answer["cause"]["error"]);

  // The refused start has saved nothing, so there is no run to load.
  const Value missing = recover();
  EXPECT_EQ(missing.text("step"), "load_run");
  EXPECT_EQ(missing.text("error"), "load_run failed");
  EXPECT_EQ(missing["cause"].text("status"), "missing");

  Value request = patrol(new_run());
  request.set("expedition_skill_id", "skill_ch1_expedition_stillness");
  EXPECT_EQ(start(new_run(), request).text("step"), "expedition_skill_unavailable");
}

}  // namespace
