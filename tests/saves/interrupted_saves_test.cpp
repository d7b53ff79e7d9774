#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <functional>
#include <memory>
#include <random>
#include <set>
#include <tuple>

#include "core/disk_files.h"
#include "core/succeed.h"
#include "core/testing/failing_files.h"
#include "saves/save_case.h"
#include "services/campaign/campaign_transition.h"
#include "services/campaign/legacy_progress.h"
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
void keep(const Value& document) {
  succeed(save(document));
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

Value abandon() {
  SaveService service;
  return finish(service.abandon_corrupt_run());
}

// Writes the receipt of a won chapter into a run that has gone on from there.
Value with_receipts(Value run, const Value& journal) {
  if (journal.is_null()) return run;
  Value receipt = Object{};
  for (const char* const name :
       {"run_id", "battle_id", "input_hash", "event_hash", "result_hash"}) {
    receipt.set(name, journal[name]);
  }
  const std::string day = std::to_string(journal.integer("milestone_day"));
  run.set("campaign", "milestones", "day" + day, receipt);
  return run;
}

// A profile that has chosen how its run begins, but does not know yet that it was written.
Value beginning_profile() {
  Value profile = played::profile_of(played::run_on_day(1));
  profile.set("cycle", "lifecycle", "activating");
  profile.set("cycle", "start_draft",
              Object{{"run_id", played::kRunId},
                     {"candidate_count", 3},
                     {"candidate_ids", Value::array({"a", "b", "c"})},
                     {"selected_id", "a"}});
  return profile;
}

// A profile that is about to write the first morning after a won chapter.
Value profile_at_the_end_of(const Value& won, int64_t next_day) {
  Value journal = CampaignTransition::lock_result(won, won["chapter1"].integer("day"))["journal"];
  Value target = with_receipts(played::run_on_day(next_day), journal);
  LegacyProgress::observe(target);
  journal.set("stage", "checkpoint_written");
  journal.set("xp_granted", CampaignTransition::milestone_xp(journal));
  if (next_day == 15) journal.set("kind", "chapter14_to15");
  journal.set("target_run", target);
  journal.set("target_generation", 2);
  journal.set("target_hash", CampaignTransition::payload_hash(target));
  Value profile = played::profile_of(won);
  profile.set("cycle", "campaign_transition", journal);
  return profile;
}

// Does what the profile was about to do, as each start of the game would, and goes on playing.
Value take_up_again() {
  ProfileSaveService service("phase1");
  const Value loaded = finish(service.load("meta"));
  if (!loaded.flag("ok")) return loaded;
  Value profile = loaded["document"];
  const bool begins = profile["cycle"].text("lifecycle") == "activating";
  const Value saved =
      finish(service.save("run", begins ? played::run_on_day(1)
                                        : profile["cycle"]["campaign_transition"]["target_run"]));
  if (!saved.flag("ok")) return saved;
  profile.set("cycle", "revision", profile["cycle"].integer("revision") + 1);
  profile.set("cycle", "lifecycle", "active_run");
  if (!begins) profile.set("cycle", "campaign_transition", "stage", "committed");
  const Value closed = finish(service.save("meta", profile));
  return closed.flag("ok") ? finish(service.load("run")) : closed;
}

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

  // Has every file operation of a work go wrong in every way, and starts the game again.
  void interrupt_everywhere(const Work& work) {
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

  // In memory, where flushing takes no time.
  const std::string folder = "/dev/shm/interrupted_saves_" + std::to_string(getpid());
  DiskFiles disk{folder};
  FailingFiles files{disk};
};

TEST_F(InterruptedSavesTest, TheNextStartFindsTheOldDocumentOrTheNewOne) {
  const Work kWorks[] = {
      {"first save", [] {}, [] { return save(new_run(1)); }, {"missing", "abandon_run", "1"}, "1"},
      {"save",
       [] { keep(new_run(1)), keep(new_run(2)); },
       [] { return save(new_run(3)); },
       {"2", "3"},
       "3"},
      {"save of the next morning",
       [] { keep(new_run(1)); },
       [] {
         DailyCheckpointSaveService service("phase1");
         return finish(service.save("run", new_run(2, 2)));
       },
       {"1", "2"},
       "2"},
      {"save of the next morning, when all files were damaged during the day",
       [] { keep(new_run(1)), keep(new_run(1)); },
       [this] {
         DailyCheckpointSaveService service("phase1");
         std::ignore = finish(service.load("run"));
         disk.write(kMain, "{broken"), disk.write(kBackup, "{broken");
         return finish(service.save("run", new_run(2, 2)));
       },
       {"1", "abandon_run", "missing", "2"},
       "2"},
      {"save of a won chapter",
       [] { keep(played::profile_of(new_run())), keep(new_run(1)); },
       [] {
         ProfileSaveService service("phase1");
         return finish(service.save("run", won_chapter()));
       },
       {"1", "7"},
       "7",
       [] { return found<ProfileSaveService>("run"); }},
      {"recovery",
       [this] { keep(new_run(1)), keep(new_run(2)), disk.write(kMain, "{broken"); },
       [] {
         SaveService service;
         return finish(service.load("run"));
       },
       {"1"},
       "1"},
      {"sealing",
       [] { keep(new_run(1)), keep(new_run(2)); },
       [] {
         SaveService service;
         const Value run = finish(service.load("run"))["document"];
         return finish(
             service.seal_run_checkpoint(played::kRunId, 2, CampaignTransition::payload_hash(run)));
       },
       {"2"},
       "2"},
      {"abandoning",
       [this] { keep(new_run()), disk.write(kMain, "{broken"), disk.write(kBackup, "{broken"); },
       abandon,
       {"abandon_run", "missing"},
       "missing"},
      {"abandoning what cannot be read",
       [this] { keep(new_run(1)), keep(new_run(2)), disk.remove(kMain), disk.make_folder(kMain); },
       abandon,
       {"read", "1"},
       "1"},
      {"resetting a profile",
       [this] { keep(played::profile_of(new_run())), disk.write(kProfile, "{broken"); },
       [] {
         SaveService service;
         return finish(service.confirm_reset_corrupt_meta(true));
       },
       {"meta_confirmation_required", "missing"},
       "missing",
       [] { return found<SaveService>("meta"); }},
  };
  for (const Work& work : kWorks) interrupt_everywhere(work);
}

// A profile whose main file is damaged comes back with what it was about to write days ago.
TEST_F(InterruptedSavesTest, ARecoveredProfileNeverThrowsItsRunBack) {
  const Value first_week = played::with_pursuer("victory", 7);
  const Value second_week = played::with_pursuer("victory", 14);
  const struct {
    const char* name;
    Value profile;
    int64_t day;
  } kCases[] = {
      {"a run that was beginning", beginning_profile(), 5},
      {"the end of the first chapter", profile_at_the_end_of(first_week, 8), 13},
      {"the way into the third chapter", profile_at_the_end_of(second_week, 15), 17},
  };
  for (const auto& [name, profile, day] : kCases) {
    const Value run = with_receipts(new_run(day, day), profile["cycle"]["campaign_transition"]);
    const auto damage_profile = [this, profile = profile, run] {
      keep(profile), keep(profile), keep(run), keep(run);
      disk.write(kProfile, "{broken");
    };
    const std::string gold = std::to_string(day);
    interrupt_everywhere({name, damage_profile, take_up_again, {gold}, gold});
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
    keep(new_run(1)), keep(new_run(1));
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
