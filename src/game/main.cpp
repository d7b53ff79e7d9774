/*
 * Registers the scenes by path, then shows a stage that begins with ApplicationEntry. The
 * registering comes first because that entry loads its next scene by path.
 */
#include "core/host.h"
#include "core/wait.h"
#include "engine/tree/scenes.h"
#include "engine/window/show.h"
#include "game/application_entry.h"
#include "game/outside_world.h"
#include "ui_dev/battle_lab/battle_lab.h"
#include "ui_dev/diagnostics/diagnostic_list.h"
#include "ui_dev/game_screen/game_screen.h"
#include "ui_dev/game_screen/played_services.h"

// Must equal the path that ApplicationEntry loads, or no scene is found.
constexpr char kGame[] = "src/ui_dev/phase5_diagnostics";

// Opens the game's window.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  if (has_tag("debug") && has_tag("diagnostics")) {
    scenes().add<DiagnosticList>(kGame);
  } else {
    // GameScreen is given its services, so the shorter add(), which passes no arguments, won't do.
    scenes().add(kGame, []() -> Task<std::unique_ptr<Node>> {
      co_await next_frame();
      co_return std::make_unique<GameScreen>(std::make_unique<PlayedServices>());
    });
  }
  scenes().add<BattleLab>("src/lab/battle_lab");
  static Stage stage;
  stage.change_scene(std::make_unique<ApplicationEntry>());
  return show_stage(stage);
}
