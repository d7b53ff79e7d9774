#include <benchmark/benchmark.h>

#include <filesystem>
#include <tuple>

#include "console/chosen_content.h"
#include "console/kept_content.h"
#include "core/disk_files.h"
#include "core/finish.h"
#include "core/host.h"
#include "core/json.h"
#include "core/sha256.h"
#include "services/commands/chapter1_service.h"
#include "services/saves/profile_save_service.h"
#include "services/saves/testing/played.h"

namespace {

// A run in the middle of the campaign: half a megabyte, most of it finished events.
Value large_run(int64_t day) {
  Value run = played::run_on_day(day);
  for (int i = 0; i < 2200; ++i) {
    run.set("generated_results", "events", "event/run-1/" + std::to_string(i),
            Object{{"event_id", "event_ch1_wounded_goblin_by_the_road"},
                   {"option_id", "help"},
                   {"day", i % 14},
                   {"changes", Object{{"gold", i * 31}, {"xp", i % 7}}},
                   {"rewards", Value::array({"equipment_ch1_light_string_bow"})},
                   {"title", "哥布林的岗哨"}});
  }
  return run;
}

// A player's folder on the disk, with a profile in it that plays that run.
class Folder {
 public:
  Folder() : files_("build/save_bench"), before_(std::exchange(host().user_files, &files_)) {
    SaveRoot::of(files_.absolute("phase1")) = SaveRoot();
    SaveService plain("phase1");
    std::ignore = finish(plain.save("meta", played::profile_of(large_run(1))));
    std::ignore = finish(plain.save("run", large_run(1)));
  }
  Folder(const Folder&) = delete;
  ~Folder() {
    host().user_files = before_;
    std::filesystem::remove_all("build/save_bench");
  }

 private:
  DiskFiles files_;
  Files* before_;
};

// What a save does to the disk and no more: the files are read, and each of the new document, the
// backup and the main file is written, flushed and read.
void write_bytes_alone(benchmark::State& state) {
  const Folder folder;
  Files& files = *host().user_files;
  const std::string text = files.read("phase1/run_save.json").text.as_text();
  for (auto _ : state) {
    for (const char* const name : {"main", "backup"}) files.read(name);
    for (const char* const name : {"new", "old", "backup", "main"}) {
      files.write(name, text);
      for (int i = 0; i < 2; ++i) benchmark::DoNotOptimize(files.read(name));
    }
    for (const char* const name : {"new", "old"}) files.remove(name);
  }
  state.counters["bytes"] = static_cast<double>(text.size());
}
BENCHMARK(write_bytes_alone)->Unit(benchmark::kMillisecond)->UseRealTime();

// Each morning the run is written.
void save_morning(benchmark::State& state) {
  const Folder folder;
  ProfileSaveService service("phase1");
  const Value mornings[] = {large_run(2), large_run(3)};
  int64_t day = 0;
  for (auto _ : state) {
    const Value saved = finish(service.save("run", mornings[day++ % 2]));
    if (!saved.flag("durable")) state.SkipWithError("the run was not written");
  }
}
BENCHMARK(save_morning)->Unit(benchmark::kMillisecond)->UseRealTime();

// In the middle of a day it is only examined.
void save_at_noon(benchmark::State& state) {
  const Folder folder;
  ProfileSaveService service("phase1");
  Value run = finish(service.load("run"))["document"];
  int64_t gold = 0;
  for (auto _ : state) {
    run.set("chapter1", "gold", ++gold);
    const Value saved = finish(service.save("run", run));
    if (!saved.flag("ok")) state.SkipWithError(saved.text("error").c_str());
  }
}
BENCHMARK(save_at_noon)->Unit(benchmark::kMillisecond)->UseRealTime();

// What it takes to write the same run down once and to hash it.
void encode_and_hash(benchmark::State& state) {
  const Value run = large_run(2);
  for (auto _ : state) benchmark::DoNotOptimize(Sha256::hex(Json::write(run)));
}
BENCHMARK(encode_and_hash)->Unit(benchmark::kMillisecond)->UseRealTime();

// A whole command of the player: at most five times as long as that.
void command_at_noon(benchmark::State& state) {
  const Folder folder;
  ProfileSaveService saves("phase1");
  std::ignore = ChosenContent::use("content", true);
  Chapter1Service world(&saves, &KeptObject<ContentDB>::get());
  std::ignore = finish(world.complete_intro());
  bool opens = false;
  for (auto _ : state) {
    opens = !opens;
    const Value answer = finish(opens ? world.open_location_panel() : world.close_location_panel());
    if (!answer.flag("ok")) state.SkipWithError(answer.text("error").c_str());
  }
}
BENCHMARK(command_at_noon)->Unit(benchmark::kMillisecond)->UseRealTime();

}  // namespace
