/*
 * Lists the diagnostic screens as buttons and, in builds tagged for debugging, the moments at
 * which the game can be opened. A press makes the chosen screen, and `open` gives it a way back
 * before it replaces the list as the stage's scene. Going back makes a new list, so nothing of the
 * old one is kept.
 */
#include "ui_dev/diagnostics/diagnostic_list.h"

#include <memory>

#include "core/host.h"
#include "engine/control/button.h"
#include "engine/control/layer.h"
#include "engine/control/stage.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/diagnostics/diagnostic_look.h"
#include "ui_dev/diagnostics/phase0_diagnostics.h"
#include "ui_dev/diagnostics/phase1_diagnostics.h"
#include "ui_dev/diagnostics/phase2_diagnostics.h"
#include "ui_dev/diagnostics/phase3_diagnostics.h"
#include "ui_dev/diagnostics/phase4_diagnostics.h"
#include "ui_dev/diagnostics/phase5_qa_fixtures.h"
#include "ui_dev/diagnostics/staged_game.h"
#include "ui_dev/ui_design.h"
#include "ui_dev/ui_motion.h"
#include "ui_dev/ui_ornament.h"

namespace {

constexpr char kTitle[] = "text_code_ui_diagnostic_list_40ff6300f981";
constexpr char kMoments[] = "text_code_ui_diagnostic_list_af5c82e19d70";

// One button of the list: `name` becomes the button's node name, `caption` is the key of its text,
// and `make` builds the screen.
struct Screen {
  const char* name;
  const char* caption;
  std::unique_ptr<Control> (*make)();
};

// The moments at which the game itself can be opened, beside the checkpoints.
struct Build {
  // Serves twice: as the moment handed to StagedGame and, after "Build", as the button's name.
  const char* build_class;
  const char* caption;
};
constexpr Build kBuilds[] = {{"B", "text_code_ui_diagnostic_list_8d27f1a6c05b"},
                             {"C", "text_code_ui_diagnostic_list_9e4b60d8f312"}};

// Makes a screen that needs nothing to begin with.
template <class Class>
std::unique_ptr<Control> make() {
  // Each instance of this template is a plain function, so the constant table below can hold its
  // address.
  return std::make_unique<Class>();
}

constexpr Screen kScreens[] = {
    {"Phase0", "text_code_ui_diagnostic_list_9307cc45d389", make<Phase0Diagnostics>},
    {"Phase1", "text_code_ui_diagnostic_list_311114c46405", make<Phase1Diagnostics>},
    {"Phase2", "text_code_ui_diagnostic_list_f96ee78070ab", make<Phase2Diagnostics>},
    {"Phase3", "text_code_ui_diagnostic_list_b316fbf85de6", make<Phase3Diagnostics>},
    {"Phase4", "text_code_ui_diagnostic_list_b21214fc6c97", make<Phase4Diagnostics>},
};

// Opens a screen, with a way back to the list in its corner.
void open(Stage& stage, std::unique_ptr<Control> screen) {
  // The button belongs to the screen, in a layer above its content, and so leaves the stage
  // together with it. It has to be added before the screen is moved into `change_scene`.
  auto& back = screen->add<Layer>(1).add<Button>("‹", 48);
  back.set_name("Back").set_position({4, 4}).set_min_size({64, 64});
  // Every part gets a clear ground, so only the colour of the sign tells hover and press from
  // rest.
  for (const Part part : {Part::kNormal, Part::kHover, Part::kPressed}) {
    back.set_style(part, Style::flat(kClear))
        .set_color(part, part == Part::kNormal ? DiagnosticLook::MUTED : DiagnosticLook::GOLD);
  }
  // Holds the stage and not the list, which has already been replaced when this button is pressed.
  back.on_press([&stage] { stage.change_scene(std::make_unique<DiagnosticList>()); });
  stage.change_scene(std::move(screen));
}

Button& add_button(Column& column, const char* caption) {
  auto& button =
      column.add<Button>(PlayerText::resolve(caption)).set_min_height(UiDesign::BUTTON_HEIGHT);
  return Phase8Art::decorate_button(button);
}

void add_moments(Stage& stage, Column& column) {
  // Shared by the checkpoint controls and the builds below. They get it by value, as it has to
  // live on after this function; the stage inside it is still a reference.
  const auto play = [&stage](const std::string& moment) {
    open(stage, std::make_unique<StagedGame>(moment));
  };
  column.add(UiDesign::section_heading(kMoments));
  Phase5QaFixtures::add_checkpoint_controls(column, play);
  for (const Build& build : kBuilds) {
    add_button(column, build.caption)
        .set_name(std::string("Build") + build.build_class)
        .on_press([=] { play(build.build_class); });
  }
}

}  // namespace

void DiagnosticList::ready() {
  set_theme(UiDesign::make_theme());
  add<UiOrnament>("paper").cover();
  auto& column = add(UiDesign::margins(UiDesign::MARGIN)).cover().add<Column>(UiDesign::GAP);
  column.add(UiDesign::section_heading(kTitle));
  for (const Screen& screen : kScreens) {
    // The maker is copied from the table, and the screen itself comes into being only at the
    // press, so the list opens without building any of them.
    add_button(column, screen.caption).set_name(screen.name).on_press([this, make = screen.make] {
      open(*stage(), make());
    });
  }
  // Without the tag the list ends after the phase screens.
  if (has_tag("debug")) add_moments(*stage(), column);
  UiMotion::present(column);
  // Comes last, when the page is complete, because it ends the loading screen. Without this call
  // that screen would lie over the list until its own limit of 24 seconds.
  UiMotion::finish_boot(*this);
}
