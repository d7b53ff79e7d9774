/*
 * Tests a save service that writes a run to its files at the start of a day and holds later states
 * of that day in memory. load answers from that session until a restart drops it, unless a newer
 * morning was written but not confirmed. The first argument of new_run is the gold and the second
 * the day, so the gold tells which save was read back.
 */
#include "services/saves/daily_checkpoint_save_service.h"
#include "core/succeed.h"

#include "core/testing/changed.h"
#include "saves/save_case.h"

namespace {

class DailyCheckpointTest : public SaveCase {
 protected:
  Value load() { return finish(service->load("run")); }
  Value save(const Value& run, const std::string& injected_failure = "") {
    return finish(service->save("run", run, injected_failure));
  }
  void keep(const Value& run) { succeed(save(run)); }
  // Replacing the service drops the run it held in memory, so what load finds afterwards comes
  // from the files.
  void restart() {
    SaveCase::restart();
    service = std::make_unique<DailyCheckpointSaveService>("phase1");
  }

  std::unique_ptr<DailyCheckpointSaveService> service =
      std::make_unique<DailyCheckpointSaveService>("phase1");
};

Value at_noon(Value run) {
  run.set("chapter1", "time_current", 3);
  return run;
}

TEST_F(DailyCheckpointTest, OnlyMorningsAreWritten) {
  EXPECT_EQ(service->checkpoint_info(),
            (Object{{"policy", "day_start"}, {"day", 0}, {"generation", 0}, {"dirty", false}}));
  // Gold 1 is written for day 1; 2 and 3 stay in memory because day 1 is already on file. Gold 4
  // is written for day 2, 5 stays in memory as a noon state, and 6 is written because day 3 has no
  // morning on file yet.
  const struct {
    const char* what;
    Value run;
    bool written;
    int64_t after_restart;  // the gold that is left then
  } kSaves[] = {
      {"a new run", new_run(1), true, 1},
      {"later that day", at_noon(new_run(2)), false, 1},
      {"the same morning again", new_run(3), false, 1},
      {"the next morning", new_run(4, 2), true, 4},
      {"the day after, when time has passed", at_noon(new_run(5, 3)), false, 4},
      {"that day, when it has ended", new_run(6, 3), true, 6},
  };
  for (const auto& [what, run, written, after_restart] : kSaves) {
    SCOPED_TRACE(what);
    const Value saved = save(run);
    ASSERT_TRUE(saved.flag("ok")) << saved.text("error");
    EXPECT_EQ(saved.flag("durable"), written);
    EXPECT_EQ(saved.has("source"), !written);
    EXPECT_EQ(service->checkpoint_info().flag("dirty"), !written);
    EXPECT_EQ(service->checkpoint_info()["generation"], saved["generation"]);
    EXPECT_EQ(gold_of(load()), gold_of(Object{{"document", run}}));
    EXPECT_EQ(load().text("source"), "session");
    // A plain service has no session, so it shows what the files hold.
    SaveService plain("phase1");
    EXPECT_EQ(gold_of(finish(plain.load("run"))), after_restart);
  }
  keep(at_noon(new_run(7, 3)));
  restart();
  EXPECT_EQ(save(at_noon(new_run(8, 3))).text("source"), "session");
  restart();
  EXPECT_EQ(gold_of(load()), 6);

  // Another run id is written even at noon. The quest's source_run_id changes along with it, so
  // that both name the same run.
  Value other = at_noon(new_run(9, 3));
  other.set("run_id", "run-2");
  other.set("chapter1", "flags", "beggar_quest", "source_run_id", "run-2");
  EXPECT_TRUE(save(other).flag("durable"));
}

TEST_F(DailyCheckpointTest, AMorningHasNothingToSettle) {
  const Value morning = new_run(1, 2);
  EXPECT_TRUE(DailyCheckpointSaveService::_is_day_start(morning));
  // Each change is applied to the same good morning, so a single open matter is enough to refuse
  // it. For a battle, a feedback draft or a level-up even an empty object counts.
  const std::pair<const char*, Value> kChanges[] = {
      {"chapter1.day", 0},
      {"chapter1.time_current", 29},
      {"-chapter1.time_current", nullptr},
      {"chapter1.pending_day_end", true},
      {"battle_in_progress", Object{}},
      {"chapter1.interaction_feedback.pending", Object{{"id", "feedback/1"}}},
      {"chapter1.interaction_feedback.draft", Object{}},
      {"chapter1.world_level_up", Object{}},
      {"chapter1.exploration", Object{{"exploration_active", true}}},
      {"chapter1.resolution_pending", true},
      {"chapter1.arrival_resolution_pending", true},
      {"chapter1.event_battle_context", Object{}},
      {"chapter1.day7_pursuer_state", "preparation"},
      {"chapter1.current_event", Object{{"id", "event"}}}};
  for (const auto& [way, value] : kChanges) {
    EXPECT_FALSE(DailyCheckpointSaveService::_is_day_start(changed(morning, way, value))) << way;
  }
}

TEST_F(DailyCheckpointTest, ARefusedRunLeavesTheOneInMemory) {
  keep(new_run(1));
  keep(at_noon(new_run(2)));
  Value broken = at_noon(new_run(3));
  broken.set("chapter1", "gold", "much");
  EXPECT_EQ(save(broken).text("step"), "state_validation");
  // A noon run does not get as far as the file steps, so the injected failure is not reached. The
  // morning of day 2 below does reach it, and the writing flag must be cleared afterwards.
  EXPECT_EQ(save(at_noon(new_run(4)), "temp_write").text("step"), "not_a_checkpoint");
  EXPECT_EQ(gold_of(load()), 2);
  EXPECT_EQ(save(new_run(5, 2), "temp_write").text("step"), "injected_temp_write");
  EXPECT_FALSE(service->is_checkpoint_writing());
  EXPECT_EQ(gold_of(load()), 2);
}

// The run in memory does not suffer from what happens to its files.
TEST_F(DailyCheckpointTest, DamagedFilesDoNotKeepTheNextMorningFromBeingWritten) {
  const std::string main = "phase1/run_save.json";
  keep(new_run(1));
  int64_t day = 1;
  // The rounds save days 2 and 3, then 4 and 5, with the damage in between. Gold 2 after the
  // restart shows that the second morning of the round was written.
  for (const std::vector<std::string>& damaged :
       {std::vector{main}, std::vector{main, main + ".bak"}}) {
    keep(new_run(1, ++day));
    for (const std::string& path : damaged) world.files.write(path, "{broken");
    const Value saved = save(new_run(2, ++day));
    EXPECT_TRUE(saved.flag("durable")) << saved.text("error");
    restart();
    EXPECT_EQ(gold_of(load()), 2);
  }
  EXPECT_EQ(world.files.list("phase1").size(), 3u);  // the second time both were moved aside
}

TEST_F(DailyCheckpointTest, AFileThatIsDamagedTwiceCostsNoFurtherDay) {
  for (int64_t day = 1; day <= 3; ++day) keep(new_run(day, day));
  for (int64_t day = 4; day <= 5; ++day) {
    world.files.write("phase1/run_save.json", "{broken");
    keep(new_run(day, day));
  }
  // Gold equals the day here. With the main file broken once more, reading 5 shows that another
  // file also holds the latest morning.
  world.files.write("phase1/run_save.json", "{broken");
  restart();
  EXPECT_EQ(gold_of(load()), 5);
}

// That they are aside may only be confirmed later.
TEST_F(DailyCheckpointTest, AMorningIsWrittenOnceDamagedFilesAreSurelyAside) {
  keep(new_run(1));
  world.files.write("phase1/run_save.json", "{broken");
  host().tags = {"web"};  // where nothing lasts
  // Moving damaged files aside must be confirmed before the new morning is written, so the save
  // stops here and the same run succeeds on the next try.
  EXPECT_EQ(save(new_run(2, 2)).text("step"), "quarantine_sync");
  host().tags = {};
  EXPECT_TRUE(save(new_run(2, 2)).flag("durable"));
  EXPECT_EQ(service->checkpoint_info(),
            (Object{{"policy", "day_start"}, {"day", 2}, {"generation", 2}, {"dirty", false}}));
}

// What was rebuilt from a backup is older than the run in memory, confirmed or not.
TEST_F(DailyCheckpointTest, ARebuiltFileNeverThrowsTheRunBack) {
  keep(new_run(1));
  keep(new_run(2, 2));
  // Gold 3 is in memory alone, so the failed save of day 3 must not put an older file in its
  // place.
  keep(at_noon(new_run(3, 2)));
  world.files.write("phase1/run_save.json", "{broken");
  host().tags = {"web"};  // where nothing lasts
  EXPECT_EQ(save(new_run(4, 3)).text("step"), "durability_sync_pending");
  host().tags = {};
  EXPECT_EQ(gold_of(load()), 3);
  EXPECT_TRUE(save(new_run(4, 3)).flag("durable"));
  restart();
  EXPECT_EQ(gold_of(load()), 4);
}

// What was written but not confirmed is newer than what is in memory.
TEST_F(DailyCheckpointTest, AnUnconfirmedMorningIsReadAgain) {
  keep(new_run(1));
  // This failure comes after the file was written, unlike temp_write, so load must return gold 2
  // although save reported an error.
  EXPECT_FALSE(save(new_run(2, 2), "persistence_sync").flag("ok"));
  EXPECT_EQ(gold_of(load()), 2);
  EXPECT_EQ(service->checkpoint_info().integer("day"), 2);
}

}  // namespace
