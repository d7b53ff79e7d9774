#include <emscripten.h>

#include "core/host.h"
#include "core/json.h"
#include "core/loop.h"
#include "core/task.h"
#include "core/wait.h"
#include "game/outside_world.h"
#include "platform/cloud_store.h"
#include "services/saves/save_service.h"
#include "services/saves/state_factory.h"

namespace {

// A new run with some gold in it, and as large as finished events make one.
Value run_with(int64_t gold, int64_t size) {
  Value run = StateFactory::create_run_state("run-1", "1", std::string(64, 'a'),
                                             "01234567-89abcdef-fedcba98-76543210", 1);
  run.set("chapter1", "gold", gold);
  run.set("generated_results", "events", "a", std::string(static_cast<size_t>(size), 'a'));
  return run;
}

// Does what a test asks for: {"do": "save", "gold": 5, "size": 100}.
Task<Value> answer(SaveService& saves, Value request) {
  const std::string name = request.text("do");
  if (name == "save") {
    co_return co_await saves.save("run",
                                  run_with(request.integer("gold"), request.integer("size")));
  }
  if (name == "load") co_return co_await saves.load("run");
  if (name == "prepare") {
    co_return co_await saves.prepare_new_run_persistence(request.flag("confirmed"));
  }
  if (name == "test") co_return co_await saves.persistence_self_test();
  if (name == "open cloud") co_return co_await CloudStore::initialize();
  if (name == "sync cloud") co_return CloudStore::sync();
  co_return Object{{"error", "unknown request"}};
}

// Takes the requests that tests put into the page, one after the other.
Task<> serve() {
  SaveService saves(std::string(CloudStore::ROOT) + "/profiles/slot-1");
  host().page->evaluate("window.requests = window.requests || []; window.answers = [];");
  for (;;) {
    const std::string request = host().page->evaluate("JSON.stringify(requests.shift())");
    if (request.empty()) {
      co_await next_frame();
      continue;
    }
    const Value answered = co_await answer(saves, Json::parse(request).value);
    host().page->evaluate("answers.push(" + Json::write(answered) + ")");
  }
}

}  // namespace

// Lets tests load and save in a browser.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  if (host().page->query_parameter("portal") == "1") host().tags.insert("crazygames");
  start(serve());
  emscripten_set_main_loop([] { loop().advance(0.016); }, 0, false);
  return 0;
}
