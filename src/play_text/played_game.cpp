/*
 * Runs a whole game in memory and keeps the run, the profile's cycle and the possible steps up to
 * date. Commands go through call(), which sets the random source and unwraps the console's answer;
 * look() then reads the state back and fills run_, cycle_ and steps_. One of the begin functions
 * has to come before the first take(), since the list of steps starts out empty. While the object
 * lives, the host uses its files and its random source.
 */
#include "play_text/played_game.h"

#include <tuple>
#include <utility>

#include "console/calls.h"
#include "console/kept_content.h"
#include "core/failure.h"
#include "core/host.h"
#include "play_text/next_steps.h"
#include "services/content/fighter_words.h"
#include "services/saves/save_root.h"
#include "services/saves/state_factory.h"
#include "services/saves/testing/played.h"

namespace {

constexpr char kSaves[] = "phase1";

std::string path_of(const std::string& kind) {
  return std::string(kSaves) + "/" + kind + "_save.json";
}

}  // namespace

PlayedGame::PlayedGame(int64_t seed)
    : files_before_(std::exchange(host().user_files, &files_)),
      seed_(seed),
      random_before_(std::exchange(host().random, &random_)) {
  add_all_calls(console_);
  // SaveRoot::of refers to state kept outside this object, under a path that each game shares, so
  // what an earlier game left there is replaced by a fresh one.
  SaveRoot::of(files_.absolute(kSaves)) = SaveRoot();
}

// Without this the host would keep pointers to members that no longer exist.
PlayedGame::~PlayedGame() {
  host().user_files = files_before_;
  host().random = random_before_;
}

Value PlayedGame::begin() {
  const Value opened = call("MetaCycleService.initialize");
  return opened.flag("ok") ? look() : opened;
}

Value PlayedGame::begin(const Value& run) {
  // The profile is saved before the run, and the first save that fails ends the loop with its own
  // answer.
  for (const Value& document : {played::profile_of(run), run}) {
    const Value saved =
        call("ProfileSaveService.save", Value::array({document["state_kind"], document}));
    if (!saved.flag("ok")) return saved;
  }
  return look();
}

Value PlayedGame::begin_grown(int64_t levels) {
  Value meta = StateFactory::create_meta_state();
  for (const std::string_view attribute : FighterWords::ATTRIBUTE_TAGS) {
    meta.set("permanent_state", "values", "attribute_levels", attribute, levels);
    meta.set("permanent_state", "values", "investments", attribute, 0);
  }
  const Value saved = call("ProfileSaveService.save", Value::array({"meta", meta}));
  return saved.flag("ok") ? begin() : saved;
}

Value PlayedGame::begin(const std::string& run_file, const std::string& profile_file) {
  // The texts go straight to disk_, past the layer that makes faults and past the save service.
  // Both must lie there before begin() sends its first command.
  disk_.make_folder(kSaves);
  disk_.write(path_of("run"), run_file);
  disk_.write(path_of("meta"), profile_file);
  return begin();
}

std::string PlayedGame::file_of(const std::string& kind) const {
  return disk_.read(path_of(kind)).text.as_text();
}

Value PlayedGame::restart() {
  SaveRoot::of(files_.absolute(kSaves)) = SaveRoot();
  return begin();
}

Value PlayedGame::break_off(const Value& step, int operation) {
  files_.fail_at(operation, FailingFiles::Fault::kUnplugged);
  // This is call() and not take(), so neither a descent nor a look follows the broken command. Its
  // answer doesn't matter; what counts is what restart() finds on disk_.
  std::ignore = call(step.text("call"), step["args"]);
  files_.fail_at(0, FailingFiles::Fault::kUnplugged);
  return restart();
}

Value PlayedGame::stumble(const Value& step, int operation) {
  files_.fail_at(operation, FailingFiles::Fault::kRefused);
  std::ignore = take(step);
  files_.fail_at(0, FailingFiles::Fault::kRefused);
  // The look inside take() may have met the fault itself, so the state is read once more after the
  // fault is reset.
  return look();
}

Value PlayedGame::take(const Value& step) {
  Value answer = call(step.text("call"), step["args"]);
  // Whoever has read that he goes down does, as on the screen.
  if (answer.text("continuation") == "descend") {
    const Value descended = call("ExplorationService.descend");
    if (!descended.flag("ok")) answer = descended;
  }
  // The look comes after a refused step as well. Its failure is returned only when the step itself
  // went well, so it never hides the step's own error.
  const Value seen = look();
  return answer.flag("ok") && !seen.flag("ok") ? seen : answer;
}

// Every run has a seed of its own.
Value PlayedGame::call(const std::string& name, const Value& args) {
  // Set anew before each command, so the bytes don't depend on how many an earlier one drew. With
  // run_count 0 and seed 258 they are 1, 2, 3, 2, 1; only the lowest 16 bits of the seed count.
  random_ = FixedRandom({static_cast<uint8_t>(1 + cycle_.integer("run_count")), 2, 3,
                         static_cast<uint8_t>(seed_), static_cast<uint8_t>(seed_ >> 8)});
  const Value answer = console_.answer(Object{{"call", name}, {"args", args}});
  return answer.has("result") ? answer["result"] : failure(answer.text("error"));
}

// As the screen does: what an earlier command has left undone happens now.
Value PlayedGame::look() {
  Value seen = call("MetaCycleService.snapshot");
  if (!seen.flag("ok")) return seen;
  cycle_ = seen["cycle"];
  const Value ended = cycle_["terminal_run"];
  // With neither an ended nor an active run, run_ keeps its value, and so run() still gives the
  // last one.
  if (!ended.empty()) run_ = ended;
  if (cycle_["lifecycle"] == "active_run") {
    seen = call("Chapter1Service.snapshot");
    if (seen.flag("ok") && seen["chapter1"]["exploration"].is_object()) {
      // On an expedition this second snapshot replaces the first, and run_ is taken from its
      // document. If either fails, run_ and steps_ stay as they were, although cycle_ is already
      // new.
      seen = call("ExplorationService.snapshot");
    }
    if (!seen.flag("ok")) return seen;
    run_ = seen["document"];
  }
  steps_ = NextSteps::list(KeptObject<ContentDB>::get(), run_, cycle_);
  return seen;
}
