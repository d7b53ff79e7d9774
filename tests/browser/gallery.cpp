#include <cstdlib>

#include "core/host.h"
#include "engine/control/area.h"
#include "engine/gallery/gallery.h"
#include "engine/window/show.h"
#include "game/outside_world.h"
#include "ui_dev/gallery/paper_page.h"

// Shows the gallery of all controls, open at the page that the first argument names.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  Gallery::add_page("纸艺", paper_page);
  Gallery::add_page("画册", art_page);
  Gallery::add_page("行囊", inventory_page);
  Gallery::add_page("声音", sound_page);
  static Stage stage;
  stage.change_scene(std::make_unique<Area>());  // on which dialogs open
  Gallery& gallery = static_cast<Area&>(*stage.scene()).cover().add<Gallery>();
  if (!host().arguments.empty()) gallery.open(std::atoi(host().arguments[0].c_str()));
  return show_stage(stage);
}
