/*
 * Drives a SaveService over files held in memory and compares its answers with what then stands in
 * the folder. The tests lay out files either through the service, with keep() and save(), or
 * behind its back, with put() and direct writes. They read the result back through load() or, past
 * the service, through gold(). What services of one root share outlives each of them, so a test
 * that wants the game started afresh calls restart(). Faults come from a named step passed to
 * save() or from a wrapper placed over the host's files.
 */
#include "services/saves/save_service.h"
#include "core/succeed.h"
#include "services/saves/save_migrations.h"

#include "core/canonical_json.h"
#include "core/testing/failing_files.h"
#include "core/wait.h"
#include "saves/save_case.h"
#include "services/campaign/campaign_transition.h"

namespace {

// The fixture's service is made without a root and still works in this folder, so these paths hold
// only as long as phase1 is its default.
constexpr char kMain[] = "phase1/run_save.json";
constexpr char kBackup[] = "phase1/run_save.json.bak";

// Another program holds a file, so that it can be moved but not read.
class LockedFile : public FailingFiles {
 public:
  // Puts itself in place of the host's files, so declaring one is enough to lock the path for the
  // code under test. The wrapped files still hold the text.
  LockedFile(Files& files, std::string path) : FailingFiles(files), path_(std::move(path)) {
    host().user_files = this;
  }
  FileText read(const std::string& path) const override {
    return path == path_ ? FileText{FileError::kNotAllowed, ""} : FailingFiles::read(path);
  }
  // The lock goes along with the file: after a move the new name is unreadable and the old name is
  // free for another file.
  FileError rename(const std::string& from, const std::string& to) override {
    if (from == path_) path_ = to;
    return FailingFiles::rename(from, to);
  }

 private:
  std::string path_;
};

class SaveServiceTest : public SaveCase {
 protected:
  Value load(const std::string& kind = "run") { return finish(service.load(kind)); }
  // The kind comes from the document's own state_kind, so runs and profiles go through the same
  // helper.
  Value save(const Value& document, const std::string& injected_failure = "") {
    return finish(service.save(document.text("state_kind"), document, injected_failure));
  }
  void keep(const Value& document) { succeed(save(document)); }
  // Reads the file itself and not the service's answer, so a test sees what was written and not
  // what the service remembers.
  int64_t gold(const std::string& path) {
    return gold_of(CanonicalJson::parse_document(world.files.read(path).text.as_text()));
  }
  // Writes a run file as some version of the game might have left it.
  void put(const std::string& path, int64_t generation, int64_t gold,
           int64_t schema = SaveMigrations::CURRENT_SCHEMA_VERSION) {
    Value run = new_run(gold);
    run.set("save_generation", generation);
    run.set("schema_version", schema);
    world.files.make_folder("phase1");
    // The checksum is added last because it has to cover the generation and schema version set
    // above. With it a file of another version counts as sound, not as damaged.
    world.files.write(path, CanonicalJson::with_checksum(run).text("text"));
  }

  SaveService service;
};

TEST_F(SaveServiceTest, EachSaveMovesTheDocumentsOnByOne) {
  EXPECT_EQ(load().text("status"), "missing");
  const Value first = save(new_run(1));
  EXPECT_EQ(first.integer("generation"), 1);
  EXPECT_EQ(first["sync"].text("status"), "native_write_closed");
  // A first save has nothing to set aside, so there is no backup yet, and its temporary file must
  // be gone.
  EXPECT_EQ(world.files.list("phase1"), std::vector<std::string>{"run_save.json"});

  const Value second = save(new_run(2));
  EXPECT_EQ(second.integer("generation"), 2);
  EXPECT_EQ(second["document"].text("timestamp"), "2026-01-01 00:00:00");
  EXPECT_EQ(gold(kMain), 2);
  EXPECT_EQ(gold(kBackup), 1);

  // A new service on the same root would still share what the old one knew. Only after the restart
  // does the load depend on the files, and the slash at the end of the root must make no
  // difference.
  restart();
  SaveService later("phase1/");
  const Value loaded = finish(later.load("run"));
  EXPECT_EQ(loaded.text("source"), "main");
  EXPECT_EQ(loaded["document"], second["document"]);
  EXPECT_EQ(load("meta").text("status"), "missing");
  EXPECT_EQ(load("profile").text("step"), "invalid_kind");
}

// What is found on disk decides; the generation counts on from the higher of the two files.
TEST_F(SaveServiceTest, FilesDecideWhatLoadAndSaveDo) {
  enum File { kNone, kOld, kSound, kDamaged, kNewer, kUnreadable };
  // The rows show which finding wins. A newer schema in either file stops both load and save, even
  // beside an unreadable main file. Next, an unreadable file is reported unless the main one is
  // sound. A sound or older backup is loaded when the main file is missing or damaged, yet a save
  // is refused until that recovery has happened. Only when nothing can be used or still be read is
  // the run given up.
  const struct {
    File main;
    File backup;
    const char* load;  // source, status or step
    const char* save;  // step, or the new generation
  } kCases[] = {
      {kNone, kNone, "missing", "1"},
      {kSound, kNone, "main", "8"},
      {kSound, kSound, "main", "10"},
      {kSound, kDamaged, "main", "8"},
      {kSound, kUnreadable, "main", "backup_replace"},
      {kOld, kNone, "main", "8"},
      {kSound, kNewer, "future_schema", "future_schema"},
      {kNewer, kSound, "future_schema", "future_schema"},
      {kUnreadable, kNewer, "future_schema", "future_schema"},
      {kNone, kSound, "backup", "needs_recovery"},
      {kDamaged, kSound, "backup", "needs_recovery"},
      {kDamaged, kOld, "backup", "needs_recovery"},
      {kDamaged, kDamaged, "abandon_run", "abandon_run_required"},
      {kDamaged, kNone, "abandon_run", "abandon_run_required"},
      {kNone, kDamaged, "abandon_run", "abandon_run_required"},
      {kUnreadable, kSound, "read", "read"},
      {kUnreadable, kNone, "read", "read"},
      {kDamaged, kUnreadable, "read", "read"},
      {kNone, kUnreadable, "read", "read"},
  };
  for (const auto& [main, backup, expected_load, expected_save] : kCases) {
    SCOPED_TRACE(testing::Message() << main << " beside " << backup);
    // Runs twice for each row, since the save changes the files the load is to find. The two names
    // are copied by hand because C++17 lets no lambda capture a structured binding.
    const auto lay_out = [&, main = main, backup = backup] {
      world.files = MemoryFiles();
      world.files.make_folder("phase1");
      for (const auto& [path, file] : {std::pair(kMain, main), std::pair(kBackup, backup)}) {
        // The backup gets the higher number on purpose. With both files sound the next save is 9 +
        // 1 = 10; with a damaged backup only the main file counts and it is 7 + 1 = 8. Comparing
        // the pointers is enough, as both come from the same array.
        const int64_t generation = path == kMain ? 7 : 9;
        if (file == kSound) put(path, generation, generation);
        constexpr int64_t kNow = SaveMigrations::CURRENT_SCHEMA_VERSION;
        if (file == kOld) put(path, generation, generation, kNow - 1);
        if (file == kNewer) put(path, generation, generation, kNow + 1);
        if (file == kDamaged) world.files.write(path, "{broken");
        // A folder under the file's name exists but gives no text, which is how a file that cannot
        // be read differs from a damaged one.
        if (file == kUnreadable) world.files.make_folder(path);
      }
    };
    lay_out();
    const Value saved = save(new_run());
    EXPECT_EQ(saved.flag("ok") ? std::to_string(saved.integer("generation")) : saved.text("step"),
              expected_save);
    // A new run may be offered only where the old one cannot be brought back.
    EXPECT_EQ(saved.has("can_start_new_run"), saved.text("step") == "abandon_run_required");

    lay_out();
    const Value loaded = load();
    // Joining the three texts also checks that the other two are empty, since anything more would
    // spoil the match.
    EXPECT_EQ(loaded.text("source") + loaded.text("status") + loaded.text("step"), expected_load);
    EXPECT_EQ(loaded["document"].is_object(), loaded.flag("ok"));
    // Recovery puts the backup's document, generation 9, into the main place. That is why the
    // second load finds it there, and nothing but the two files may be left behind.
    if (loaded.flag("recovered")) {
      EXPECT_EQ(loaded.integer("generation"), 9);
      EXPECT_EQ(load().text("source"), "main");
      EXPECT_EQ(world.files.list("phase1").size(), 2u);
    }
  }
}

// Of a document that takes much memory only the text is kept.
TEST_F(SaveServiceTest, ALargeDocumentIsTheSameWhetherItsFileIsKnownOrNot) {
  Value run = new_run();
  run.set("generated_results", "events", "a", Object{{"text", std::string(3 << 20, 'a')}});
  // This number is far above 2^53, so it would change if the text were ever read back through a
  // double.
  run.set("generated_results", "events", "b", Object{{"number", INT64_MAX}});
  const Value saved = save(run);
  EXPECT_EQ(load()["document"], saved["document"]);
  CandidateReader::_validation_memo_enabled = false;
  EXPECT_EQ(load()["document"], saved["document"]);
  // The switch is static, so the tests that follow in this process would run without the memo if
  // it stayed off.
  CandidateReader::_validation_memo_enabled = true;
}

TEST_F(SaveServiceTest, ARefusedSaveTellsWhatIsWrongAndWritesNothing) {
  keep(new_run(1));
  Value broken = new_run(2);
  broken.erase("chapter1");
  // Two faults are made so that the message has to list both: the search below begins with the
  // separator and finds only an entry that follows another.
  broken.erase("run_id");
  const Value refused = save(broken);
  EXPECT_EQ(refused.text("step"), "state_validation");
  EXPECT_NE(refused.text("error").find("; run.chapter1 must be explicit"), std::string::npos);
  EXPECT_EQ(gold(kMain), 1);
  EXPECT_FALSE(world.files.exists(kBackup));
}

TEST_F(SaveServiceTest, EachStepCanBeMadeToFail) {
  // The last two columns are the gold left in each file when the third save fails, starting from 2
  // in main and 1 in backup. Failing at main_replace leaves 2 in both, as the backup is already
  // renewed by then. Failing at persistence_sync leaves 3 and 2: the files are written, only their
  // sync is not confirmed.
  const struct {
    const char* injected_failure;
    const char* step;
    int64_t main;
    int64_t backup;
  } kCases[] = {{"temp_write", "injected_temp_write", 2, 1},
                {"temp_verify", "temp_verify", 2, 1},
                {"backup_write", "injected_backup_write", 2, 1},
                {"main_replace", "injected_main_replace", 2, 2},
                {"persistence_sync", "injected_persistence_sync", 3, 2}};
  for (const auto& [injected_failure, step, main, backup] : kCases) {
    SCOPED_TRACE(injected_failure);
    world.files = MemoryFiles();
    keep(new_run(1));
    keep(new_run(2));
    EXPECT_EQ(save(new_run(3), injected_failure).text("step"), step);
    EXPECT_EQ(gold(kMain), main);
    EXPECT_EQ(gold(kBackup), backup);
    EXPECT_EQ(world.files.list("phase1").size(), 2u);
  }
  // These lines depend on persistence_sync being the last row, as it leaves the sync pending. A
  // successful load settles it.
  EXPECT_TRUE(service.inspect("run").flag("durability_sync_pending"));
  EXPECT_TRUE(load().flag("ok"));
  EXPECT_FALSE(service.inspect("run").flag("durability_sync_pending"));
}

TEST_F(SaveServiceTest, DamagedFilesAreKeptWhenTheirRunIsAbandoned) {
  EXPECT_EQ(finish(service.abandon_corrupt_run()).text("step"), "no_corrupt_save");
  keep(new_run());
  EXPECT_EQ(finish(service.abandon_corrupt_run()).text("step"), "valid_save_present");
  // The second save creates the backup, which is what makes the damaged main file recoverable in
  // the next step.
  keep(new_run());
  world.files.write(kMain, "{broken");
  EXPECT_EQ(finish(service.abandon_corrupt_run()).text("step"), "recovery_available");

  // An empty file counts as damaged too, so now neither file is usable and abandoning is allowed.
  world.files.write(kBackup, "");
  // The name the backup would be moved to is already in use, so the move has to choose the same
  // name with -1 added. The main file's name is free.
  const std::string taken =
      std::string(kBackup) + ".corrupt.1767225600-" + std::to_string(world.clock.now);
  world.files.write(taken, "from before");
  const Value moved = finish(service.abandon_corrupt_run());
  EXPECT_EQ(moved.text("status"), "corrupt_save_quarantined");
  EXPECT_EQ(moved["quarantined_paths"][1], taken + "-1");
  EXPECT_EQ(world.files.read(moved["quarantined_paths"][0].as_text()).text, "{broken");
  EXPECT_EQ(load().text("status"), "missing");
  EXPECT_EQ(save(new_run()).integer("generation"), 1);
}

TEST_F(SaveServiceTest, AProfileIsOnlyResetWithConsent) {
  keep(StateFactory::create_meta_state());
  world.files.write("phase1/meta_save.json", "{broken");
  const Value loaded = load("meta");
  EXPECT_EQ(loaded.text("status"), "meta_confirmation_required");
  EXPECT_TRUE(loaded.flag("requires_confirmation") && loaded.flag("corrupt_files_preserved"));
  // Without consent the damaged profile has to stay where it is; only the second call may clear
  // the way.
  EXPECT_EQ(finish(service.confirm_reset_corrupt_meta(false)).text("step"),
            "meta_confirmation_required");
  EXPECT_TRUE(world.files.exists("phase1/meta_save.json"));
  EXPECT_TRUE(finish(service.confirm_reset_corrupt_meta(true)).flag("ok"));
  EXPECT_EQ(load("meta").text("status"), "missing");
}

// The player gave up on a file that cannot be read, but not on the run.
TEST_F(SaveServiceTest, ASoundBackupReplacesAnUnreadableFileThatWasAbandoned) {
  put(kBackup, 4, 4);
  put(kMain, 5, 5);
  // From here on the main file cannot be read but can still be moved, so abandoning it frees its
  // name and the backup with gold 4 takes its place.
  const LockedFile files(world.files, kMain);
  EXPECT_EQ(load().text("step"), "open_read");
  const Value moved = finish(service.abandon_corrupt_run());
  EXPECT_EQ(moved.text("status"), "corrupt_save_quarantined") << moved.text("error");
  EXPECT_TRUE(moved.flag("recovered"));
  EXPECT_TRUE(world.files.exists(moved["quarantined_paths"][0].as_text()));
  EXPECT_EQ(gold_of(load()), 4);
}

TEST_F(SaveServiceTest, AFailedMoveIsTakenBack) {
  keep(new_run());
  world.files.write(kMain, "{broken");
  world.files.write(kBackup, "{broken");
  FailingFiles files(world.files);
  host().user_files = &files;
  // Four operations pass and the fifth, the move of the second file, is refused. By then the first
  // file has been moved and has to be put back.
  files.fail_at(5, FailingFiles::Fault::kRefused);  // a folder, two reads, the first move
  const Value refused = finish(service.abandon_corrupt_run());
  EXPECT_EQ(refused.text("step"), "quarantine_rename");
  EXPECT_TRUE(refused.flag("rollback_ok"));
  EXPECT_EQ(world.files.list("phase1").size(), 2u);
}

// One changed digit makes a file look like a newer version's. Only the checksum tells.
TEST_F(SaveServiceTest, ADamagedFileThatLooksNewerLocksNothingAndIsKept) {
  for (const char* const path : {kMain, kBackup}) {
    SCOPED_TRACE(path);
    world.files = MemoryFiles();
    restart();
    keep(new_run(1)), keep(new_run(2));
    std::string text = world.files.read(path).text.as_text();
    const std::string version =
        "\"schema_version\":" + std::to_string(SaveMigrations::CURRENT_SCHEMA_VERSION);
    // The checksum is left as it was and no longer fits the text, unlike in the files put() writes
    // with a newer version.
    text.replace(text.rfind(version), version.size(), "\"schema_version\":64");
    world.files.write(path, text);
    restart();
    const Value loaded = load();
    // The undamaged file of the pair is the one loaded: the backup holds gold 1, the main file
    // gold 2.
    EXPECT_EQ(gold_of(loaded), path == kMain ? 1 : 2) << loaded.text("step");
    EXPECT_TRUE(save(new_run(3)).flag("ok"));
    const std::vector<std::string> names = world.files.list("phase1");
    ASSERT_EQ(names.size(), 3u);
    EXPECT_EQ(world.files.read("phase1/" + names[2]).text, text);
  }
  // Without a checksum the high version is not believed either, so both files count as damaged and
  // the run can be abandoned.
  world.files.write(kMain, "{\"schema_version\":64}");
  world.files.write(kBackup, "{\"schema_version\":64}");
  EXPECT_EQ(load().text("status"), "abandon_run");
  EXPECT_TRUE(finish(service.abandon_corrupt_run()).flag("ok"));
}

TEST_F(SaveServiceTest, ASealedCheckpointStandsInBothFiles) {
  keep(new_run(1));
  const Value checkpoint = save(new_run(2))["document"];
  const std::string hash = CampaignTransition::payload_hash(checkpoint);
  // Each row differs from the saved checkpoint in one thing: the run, the generation or the hash.
  const struct {
    const char* run_id;
    int64_t generation;
    std::string hash;
  } kOthers[] = {{"run-2", 2, hash},
                 {played::kRunId, 1, hash},
                 {played::kRunId, 2, "other"},
                 {played::kRunId, 0, hash}};
  for (const auto& [run_id, generation, other] : kOthers) {
    EXPECT_EQ(finish(service.seal_run_checkpoint(run_id, generation, other)).text("step"),
              "checkpoint_identity");
  }
  EXPECT_EQ(gold(kBackup), 1);
  EXPECT_TRUE(finish(service.seal_run_checkpoint(played::kRunId, 2, hash)).flag("sealed"));
  // After sealing, falling back to the backup no longer leads to the run from before the
  // checkpoint.
  EXPECT_EQ(world.files.read(kBackup).text, world.files.read(kMain).text);
}

TEST_F(SaveServiceTest, SavesOfOneRootFollowEachOther) {
  SaveService same("phase1");
  SaveService other("other");
  std::vector<std::string> done;
  // The run and the name are taken by value because the coroutine goes on after the call has
  // returned. The lambda itself must outlive its tasks, since they reach done through it.
  const auto note = [&done](SaveService& by, Value run, std::string name) -> Task<> {
    const Value saved = co_await by.save("run", std::move(run), "queue_pause");
    done.push_back(name + std::to_string(saved.integer("generation")));
  };
  TaskOwner test;
  start(&test, note(service, new_run(1), "first "));
  start(&test, note(same, new_run(2), "second "));
  start(&test, note(other, new_run(3), "other "));
  EXPECT_EQ(service.inspect("run").text("step"), "queue_busy");
  loop().run_until([&] { return done.size() == 3; }, 10);
  // The first save pauses while it holds phase1, so the second waits and then counts on to
  // generation 2. The other root has its own queue and finishes in between.
  EXPECT_EQ(done, (std::vector<std::string>{"first 1", "other 1", "second 2"}));
  EXPECT_EQ(gold(kMain), 2);
  EXPECT_TRUE(service.inspect("run").flag("ok"));
}

// The player may close the tab at once, and then there is no later frame.
TEST_F(SaveServiceTest, ASaveIsWrittenBeforeTheNextFrame) {
  host().tags = {"web"};
  start(service.save("run", new_run()));
  // The loop has not turned since start(), so the file must have been written within that call.
  EXPECT_TRUE(world.files.exists(kMain));
  service.end_tasks();
}

// Whoever goes in the middle of its work, or of its wait, holds nobody up.
TEST_F(SaveServiceTest, ALeaseEndsWithItsService) {
  auto holding = std::make_unique<SaveService>("phase1");
  auto waiting = std::make_unique<SaveService>("phase1");
  start(holding->save("run", new_run(), "queue_pause"));
  start(waiting->save("run", new_run()));
  // The waiting service goes first, while still in the queue, and then the one holding it. If
  // either kept its place, the last save could not finish; generation 1 shows that neither had
  // written.
  waiting.reset();
  holding.reset();
  EXPECT_EQ(save(new_run()).integer("generation"), 1);
}

}  // namespace
