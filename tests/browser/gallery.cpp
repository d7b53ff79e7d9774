#include <cstdlib>
#include <iostream>
#include <string>
#include <vector>

#include "core/host.h"
#include "engine/control/area.h"
#include "engine/gallery/gallery.h"
#include "engine/window/show.h"
#include "game/outside_world.h"
#include "ui_dev/art/art_stream.h"
#include "ui_dev/gallery/paper_page.h"
#include "ui_dev/gallery/played_days.h"
#include "ui_dev/gallery/sample_game.h"

namespace {

// Tells what can be shown, to somebody who asked for something else.
int refuse(const std::string& name) {
  std::cerr << "There is no page \"" << name << "\". There are 0 to " << Gallery::page_count() - 1
            << ", play";
  for (const SamplePage& page : SamplePage::all()) std::cerr << ", " << page.name;
  std::cerr << ".\n";
  return 2;
}

}  // namespace

// Shows the gallery of all controls, open at the page with the number in the first argument, or a
// page of the game by its name. "play" begins a journey at once.
int main(int argc, char** argv) {
  open_outside_world(argc, argv);
  Gallery::add_page("纸艺", paper_page);
  Gallery::add_page("画册", art_page);
  Gallery::add_page("行囊", inventory_page);
  Gallery::add_page("声音", sound_page);
  static Stage stage;
  stage.add<ArtStream>();
  const std::vector<std::string>& arguments = host().arguments;
  const bool has_page = !arguments.empty() && !arguments[0].starts_with("--");
  const std::string page = has_page ? arguments[0] : "0";
  if (page == "play") {
    stage.change_scene(std::make_unique<GameScreen>(std::make_unique<PlayedDays>()));
    return show_stage(stage);
  }
  if (auto game = SamplePage::at(page)) {
    const ScreenState state = game->state;
    stage.change_scene(std::make_unique<GameScreen>(std::move(game), state));
    return show_stage(stage);
  }
  const int number = std::atoi(page.c_str());
  if (std::to_string(number) != page || number < 0 || number >= Gallery::page_count()) {
    return refuse(page);
  }
  stage.change_scene(std::make_unique<Area>());  // on which dialogs open
  Gallery& gallery = static_cast<Area&>(*stage.scene()).cover().add<Gallery>();
  gallery.open(number);
  return show_stage(stage);
}
