#include "game/application_entry.h"

#include "core/host.h"
#include "core/log.h"
#include "core/wait.h"
#include "engine/control/stage.h"
#include "engine/tree/scenes.h"
#include "engine/window/window.h"
#include "platform/cloud_store.h"
#include "services/text/player_text.h"
#include "ui_dev/ads/platform_ads.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/boot_loading_screen.h"

namespace {

constexpr char kTitle[] = "text_code_game_application_entry_c067ea00a27c";
constexpr char kLoadingFailed[] = "text_code_game_application_entry_loading_failed";
constexpr char kGame[] = "src/ui_dev/phase5_diagnostics";
constexpr char kBattleLab[] = "src/lab/battle_lab";
constexpr char kPerformanceTest[] = "tests/wave2_web_entry";

}  // namespace

// Covers everything with the boot screen while the game is prepared.
void ApplicationEntry::ready() {
  auto loader = std::make_unique<BootLoadingScreen>();
  _loader = loader.get();
  root()->add(std::move(loader));
  start(start_up());
}

// Prepares everything that the first scene needs, and opens it.
Task<> ApplicationEntry::start_up() {
  for (int frame = 0; frame < 2; ++frame) co_await next_frame();
  root()->add<ArtStream>();
  root()->add<PlatformAds>();
  const std::string title = PlayerText::resolve(PlayerText::text(kTitle));
  window().set_title(title);
  if (has_tag("web")) host().page->set_title(title);
  if (CloudStore::enabled() && !co_await restore_cloud_save()) co_return;
  if (has_tag("debug") && has_tag("wave2_performance_qa")) {
    if (_loader) _loader->free();
    if (auto scene = co_await scenes().load(kPerformanceTest)) {
      root()->change_scene(std::move(scene));
    }
    co_return;
  }
  co_await _load_game_scene(has_tag("battle_lab") ? kBattleLab : kGame);
}

// Brings the player's progress from the portal. Without it nothing may be played, since the next
// save would replace it.
Task<bool> ApplicationEntry::restore_cloud_save() {
  if (_loader) _loader->set_status("Loading your saved progress…");
  const Value answer = co_await CloudStore::initialize();
  if (answer.flag("ok")) co_return true;
  const std::string& error = answer["error"].as_text();
  Log::warning("CrazyGames save initialization: " + (error.empty() ? "unavailable" : error));
  if (_loader) {
    _loader->show_error(
        "We couldn't load your saved progress. Your previous save has been kept. Check your "
        "connection, then reload.",
        [] { host().page->reload(); });
  }
  co_return false;
}

// Loads a scene while the boot screen goes on, and opens it. The game ends the boot screen by
// itself when its first page is there.
Task<> ApplicationEntry::_load_game_scene(std::string path) {
  if (_loader) _loader->show_progress();
  std::unique_ptr<Node> scene = co_await scenes().load(path);
  if (!scene) {
    show_load_error(path);
    co_return;
  }
  root()->change_scene(std::move(scene));
  if (_loader && has_tag("battle_lab")) _loader->finish();
}

// Offers to load the scene again.
void ApplicationEntry::show_load_error(const std::string& path) {
  if (!_loader) return;
  _loader->show_error(PlayerText::resolve(kLoadingFailed),
                      [this, path] { start(_load_game_scene(path)); });
}
