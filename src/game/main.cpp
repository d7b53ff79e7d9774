#include "engine/tree/scenes.h"
#include "engine/window/show.h"
#include "game/application_entry.h"
#include "game/outside_world.h"
#include "ui_dev/diagnostic_list.h"

// Opens the game's window.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  scenes().add<DiagnosticList>("src/ui_dev/phase5_diagnostics");
  static Stage stage;
  stage.change_scene(std::make_unique<ApplicationEntry>());
  return show_stage(stage);
}
