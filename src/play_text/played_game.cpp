#include "play_text/played_game.h"

#include <utility>

#include "console/calls.h"
#include "console/kept_content.h"
#include "core/failure.h"
#include "core/host.h"
#include "play_text/next_steps.h"
#include "services/saves/save_root.h"
#include "services/saves/testing/played.h"

namespace {

constexpr char kSaves[] = "phase1";

}  // namespace

PlayedGame::PlayedGame() : files_before_(std::exchange(host().user_files, &files_)) {
  add_all_calls(console_);
  SaveRoot::of(files_.absolute(kSaves)) = SaveRoot();
}

PlayedGame::~PlayedGame() {
  host().user_files = files_before_;
}

Value PlayedGame::begin(const Value& run) {
  for (const Value& document : {played::profile_of(run), run}) {
    const Value saved =
        call("ProfileSaveService.save", Value::array({document["state_kind"], document}));
    if (!saved.flag("ok")) return saved;
  }
  return look();
}

Value PlayedGame::take(const Value& step) {
  const Value answer = call(step.text("call"), step["args"]);
  const Value seen = look();
  return answer.flag("ok") && !seen.flag("ok") ? seen : answer;
}

Value PlayedGame::call(const std::string& name, const Value& args) const {
  const Value answer = console_.answer(Object{{"call", name}, {"args", args}});
  return answer.has("result") ? answer["result"] : failure(answer.text("error"));
}

// As the screen does: what an earlier command has left undone happens now.
Value PlayedGame::look() {
  const bool is_inside = run_["chapter1"]["exploration"].is_object();
  Value seen = call(is_inside ? "ExplorationService.snapshot" : "Chapter1Service.snapshot");
  if (!seen.flag("ok")) return seen;
  run_ = seen["document"];
  if (is_inside != run_["chapter1"]["exploration"].is_object()) return look();
  steps_ = NextSteps::list(KeptObject<ContentDB>::get(), run_);
  return seen;
}
