#include "ui_dev/gallery/sample_game.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "core/json.h"
#include "core/wait.h"
#include "services/content_checks/content_loader.h"
#include "services/exploration/expedition_entry.h"
#include "services/saves/state_factory.h"
#include "ui_dev/game_screen/played_services.h"

namespace {

// The game's own content, read once.
const ContentDB& own_content() {
  // Never deleted, so the references held by services stay good even while other statics are being
  // destroyed.
  static ContentDB* const content = [] {
    auto* const loaded = new ContentDB;
    std::ignore = ContentLoader::load_from_root(*loaded);
    return loaded;
  }();
  return *content;
}

// Whether the command would do something in the game itself.
bool is_known(const std::string& command) {
  static const PlayedServices& game = *new PlayedServices;
  return game.knows(command);
}

}  // namespace

SampleServices::SampleServices() : content_(own_content()) {
  run = StateFactory::create_run_state("run-sample", content_.get_content_version(),
                                       content_.get_content_hash(),
                                       "00000000-00000000-00000000-00000001", 1);
  run.set("chapter1", "intro_seen", true);
  run.set("run_id", "run-sample");
  state.shell_page.clear();
  cycle = Object{{"lifecycle", "active_run"},
                 {"active_run_id", "run-sample"},
                 {"profile_id", "sample"},
                 {"revision", 1},
                 {"balance", 120},
                 {"levels", Object{}}};
}

Task<Value> SampleServices::answer(Command command) {
  // A command that the game doesn't know is still answered; only the prefix in asked gives it
  // away.
  std::string line = (is_known(command.name) ? "" : "in no service's commands(): ") + command.name;
  for (const Value& argument : command.arguments) line += " " + Json::write(argument);
  asked.push_back(line);
  // The command is logged before this wait, but answers, run and cycle are read after it, so a
  // change made within that frame still counts.
  co_await next_frame();
  const auto found = answers.find(command.name);
  if (found != answers.end()) co_return found->second;
  co_return Object{{"ok", true}, {"document", run}, {"cycle", cycle}};
}

Value SampleServices::project(const Value& shown) const {
  return Object{{"ok", true},
                {"document", shown},
                {"chapter1", shown["chapter1"]},
                {"entries", ExpeditionEntry::list(content_, shown)},
                {"exploration", shown["chapter1"]["exploration"]}};
}

std::unique_ptr<SampleServices> SamplePage::at(const std::string& name) {
  const auto page = std::ranges::find(all(), name, &SamplePage::name);
  if (page == all().end()) return nullptr;
  auto game = std::make_unique<SampleServices>();
  page->prepare(*game);
  return game;
}
