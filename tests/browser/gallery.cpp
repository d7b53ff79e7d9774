#include <cstdlib>

#include "core/host.h"
#include "engine/gallery/gallery.h"
#include "engine/window/show.h"
#include "game/outside_world.h"

// Shows the gallery of all controls, open at the page that the first argument names.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  static Stage stage;
  Gallery& gallery = stage.add<Gallery>();
  if (!host().arguments.empty()) gallery.open(std::atoi(host().arguments[0].c_str()));
  return show_stage(stage);
}
