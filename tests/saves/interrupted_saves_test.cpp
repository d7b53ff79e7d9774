#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <random>
#include <set>

#include "core/disk_files.h"
#include "core/testing/failing_files.h"
#include "saves/save_case.h"
#include "services/campaign/campaign_transition.h"
#include "services/saves/profile_save_service.h"

namespace {

using Fault = FailingFiles::Fault;
using Outcomes = std::set<std::string>;

constexpr char kMain[] = "phase1/run_save.json";
constexpr char kBackup[] = "phase1/run_save.json.bak";
constexpr char kProfile[] = "phase1/meta_save.json";

// What a player finds: a run by its gold, or why there is none.
std::string outcome(const Value& loaded) {
  if (!loaded.flag("ok")) return loaded.text("status") + loaded.text("step");
  return std::to_string(loaded["document"]["chapter1"].integer("gold"));
}

template <class Service>
std::string found(const std::string& kind) {
  Service service("phase1");
  return outcome(finish(service.load(kind)));
}

Value save(const Value& document) {
  SaveService service;
  return finish(service.save(document.text("state_kind"), document));
}

// A run that has won its first chapter, with as much gold as none of the others.
Value won_chapter() {
  Value run = played::with_pursuer("victory", 7);
  run.set("chapter1", "gold", 7);
  return run;
}

// One thing that the game does with its files, and what the next start may find if that was
// interrupted anywhere.
struct Work {
  const char* name;
  std::function<void()> prepare;
  std::function<Value()> work;
  Outcomes outcomes;
  std::string when_done;  // what it finds if the work said that it had succeeded
  std::function<std::string()> find = [] { return found<SaveService>("run"); };
};

class InterruptedSavesTest : public SaveCase {
 protected:
  InterruptedSavesTest() { std::filesystem::create_directories(folder); }
  ~InterruptedSavesTest() override { std::filesystem::remove_all(folder); }

  // Starts the game again, on the disk itself or on the files that fail.
  void restart_on(Files& user_files) {
    host().user_files = &user_files;
    restart();
  }

  // Does the work on fresh files, of which the n-th operation goes wrong. Tells whether there was
  // one, and whether the work said that it had succeeded.
  std::pair<bool, bool> interrupt(const Work& work, int operation, Fault fault) {
    std::filesystem::remove_all(folder + "/phase1");
    restart_on(disk);
    work.prepare();
    restart_on(files);
    files.fail_at(operation, fault);
    if (fault != Fault::kProcessEnd) {
      const bool done = work.work().flag("ok");
      return {files.operations() >= operation, done};
    }
    const pid_t child = fork();
    if (child == 0) std::_Exit(work.work().flag("ok") ? 0 : 1);
    int status = 0;
    waitpid(child, &status, 0);
    return {WEXITSTATUS(status) == FailingFiles::kEndStatus, WEXITSTATUS(status) == 0};
  }

  // In memory, where flushing takes no time.
  const std::string folder = "/dev/shm/interrupted_saves_" + std::to_string(getpid());
  DiskFiles disk{folder};
  FailingFiles files{disk};
};

TEST_F(InterruptedSavesTest, TheNextStartFindsTheOldDocumentOrTheNewOne) {
  const auto abandon = [] {
    SaveService service;
    return finish(service.abandon_corrupt_run());
  };
  const Work kWorks[] = {
      {"first save", [] {}, [] { return save(new_run(1)); }, {"missing", "abandon_run", "1"}, "1"},
      {"save",
       [] { save(new_run(1)), save(new_run(2)); },
       [] { return save(new_run(3)); },
       {"2", "3"},
       "3"},
      {"save of the next morning",
       [] { save(new_run(1)); },
       [] {
         DailyCheckpointSaveService service("phase1");
         return finish(service.save("run", new_run(2, 2)));
       },
       {"1", "2"},
       "2"},
      {"save of the next morning, when all files were damaged during the day",
       [] { save(new_run(1)), save(new_run(1)); },
       [this] {
         DailyCheckpointSaveService service("phase1");
         finish(service.load("run"));
         disk.write(kMain, "{broken"), disk.write(kBackup, "{broken");
         return finish(service.save("run", new_run(2, 2)));
       },
       {"1", "abandon_run", "missing", "2"},
       "2"},
      {"save of a won chapter",
       [] { save(played::profile_of(new_run())), save(new_run(1)); },
       [] {
         ProfileSaveService service("phase1");
         return finish(service.save("run", won_chapter()));
       },
       {"1", "7"},
       "7",
       [] { return found<ProfileSaveService>("run"); }},
      {"recovery",
       [this] { save(new_run(1)), save(new_run(2)), disk.write(kMain, "{broken"); },
       [] {
         SaveService service;
         return finish(service.load("run"));
       },
       {"1"},
       "1"},
      {"sealing",
       [] { save(new_run(1)), save(new_run(2)); },
       [] {
         SaveService service;
         const Value run = finish(service.load("run"))["document"];
         return finish(
             service.seal_run_checkpoint(played::kRunId, 2, CampaignTransition::payload_hash(run)));
       },
       {"2"},
       "2"},
      {"abandoning",
       [this] { save(new_run()), disk.write(kMain, "{broken"), disk.write(kBackup, "{broken"); },
       abandon,
       {"abandon_run", "missing"},
       "missing"},
      {"abandoning what cannot be read",
       [this] { save(new_run(1)), save(new_run(2)), disk.remove(kMain), disk.make_folder(kMain); },
       abandon,
       {"read", "1"},
       "1"},
      {"resetting a profile",
       [this] { save(played::profile_of(new_run())), disk.write(kProfile, "{broken"); },
       [] {
         SaveService service;
         return finish(service.confirm_reset_corrupt_meta(true));
       },
       {"meta_confirmation_required", "missing"},
       "missing",
       [] { return found<SaveService>("meta"); }},
  };
  for (const Work& work : kWorks) {
    for (const Fault fault :
         {Fault::kRefused, Fault::kCutShort, Fault::kDiskFull, Fault::kProcessEnd}) {
      int operation = 1;
      for (bool interrupted = true; interrupted && operation < 100; ++operation) {
        SCOPED_TRACE(testing::Message() << work.name << ", operation " << operation << ", fault "
                                        << static_cast<int>(fault));
        bool done = false;
        std::tie(interrupted, done) = interrupt(work, operation, fault);
        restart_on(disk);
        const std::string left = work.find();
        EXPECT_TRUE(work.outcomes.contains(left)) << left;
        if (done) EXPECT_EQ(left, work.when_done);
        if (!interrupted) EXPECT_TRUE(done);

        // Whatever was left, the game goes on from there.
        if (left == "abandon_run" || left == "read") EXPECT_TRUE(abandon().flag("ok"));
        EXPECT_TRUE(save(new_run(9)).flag("ok"));
        restart_on(disk);
        EXPECT_EQ(found<SaveService>("run"), "9");
      }
      EXPECT_GT(operation, 5) << work.name;
    }
  }
}

// Days are played while now and then a file operation goes wrong. The game goes on after each
// fault, and a restart finds the last morning that was written, or a later one that was said to
// have failed.
TEST_F(InterruptedSavesTest, FaultsInBetweenNeverEndTheGame) {
  for (int seed = 0; seed < 300; ++seed) {
    SCOPED_TRACE(seed);
    std::mt19937 random(seed);
    std::filesystem::remove_all(folder + "/phase1");
    restart_on(disk);
    save(new_run(1)), save(new_run(1));
    restart_on(files);
    auto service = std::make_unique<DailyCheckpointSaveService>("phase1");
    int64_t gold = 1;
    Outcomes mornings = {"1"};
    for (int step = 0; step < 30; ++step) {
      const bool faulty = random() % 3 == 0;
      constexpr Fault kFaults[] = {Fault::kRefused, Fault::kCutShort, Fault::kDiskFull};
      files.fail_at(faulty ? 1 + random() % 20 : 0, kFaults[random() % 3]);
      if (random() % 4 == 0) {
        restart_on(files);
        const Value loaded = finish(service->load("run"));
        if (!faulty) EXPECT_TRUE(mornings.contains(outcome(loaded))) << outcome(loaded);
        if (loaded.flag("ok")) mornings = {outcome(loaded)};
        continue;
      }
      const int64_t day = 1 + service->checkpoint_info().integer("day") % 7;
      const Value saved = finish(service->save("run", new_run(++gold, day)));
      if (!faulty) EXPECT_TRUE(saved.flag("ok")) << saved.text("step");
      if (saved.flag("durable")) mornings.clear();
      if (saved.flag("durable") || !saved.flag("ok")) mornings.insert(std::to_string(gold));
    }
  }
}

}  // namespace
