#include "engine/tree/scenes.h"
#include "engine/window/show.h"
#include "game/application_entry.h"
#include "game/outside_world.h"
#include "ui_dev/diagnostic_list.h"

// Opens the game's window.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  // The list stands in for both until the game and the laboratory have a screen.
  scenes().add<DiagnosticList>("src/ui_dev/phase5_diagnostics");
  scenes().add<DiagnosticList>("src/lab/battle_lab");
  static Stage stage;
  stage.change_scene(std::make_unique<ApplicationEntry>());
  return show_stage(stage);
}
