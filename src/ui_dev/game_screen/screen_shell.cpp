#include "ui_dev/game_screen/screen_shell.h"

#include <utility>

#include "core/loop.h"
#include "engine/control/button.h"
#include "engine/control/margins.h"
#include "engine/control/panel.h"
#include "engine/control/stage.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/scenery/campfire.h"
#include "ui_dev/ui_caption.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr char kSaving[] = "text_code_ui_screen_shell_7ef76fd04ac6";
constexpr float kPage = 1080;  // how wide a page is, whatever the window
constexpr float kHalfAWeek = 3.5f;

// What a button is called, without the mark that tells whether it has unfolded something.
std::string name_of(const Button& button) {
  const std::string caption = UiCaption::of(button);
  for (const std::string_view mark : {"+ ", "\u2212 "}) {
    if (caption.starts_with(mark)) return caption.substr(mark.size());
  }
  return caption;
}

// The first button below a node that has the name and can be pressed.
Button* button_with(const Node& node, const std::string& name) {
  for (const auto& child : node.children()) {
    auto* const button = dynamic_cast<Button*>(child.get());
    if (button && button->wants_focus() && name_of(*button) == name) return button;
    if (Button* const found = button_with(*child, name)) return found;
  }
  return nullptr;
}

}  // namespace

// Below the paper and the paintings lies a blank sheet, which is seen until they have come.
ScreenShell::ScreenShell()
    : paper_((add<Panel>(Style::flat(UiDesign::PANEL)).cover(),
              add(Phase8Art::picture("paper.svg", {}, Fit::kTile)).cover())),
      evening_(add<Panorama>("menu-background.png", "evening").cover()),
      night_(add<Panorama>("night-background.png", "night").cover()),
      moon_(night_.land.add<SandMoon>(kHalfAWeek)),
      frame_(add<Area>().cover()),
      scroll(UiDesign::configure_scroll(frame_.add<Margins>(Sides{36, 48, 36, 48})
                                            .pin({0.5f, 0, 0.5f, 1}, {-kPage / 2, 0, kPage / 2, 0})
                                            .add<ScrollArea>()
                                            .set_name("MainPageScroll"))),
      column(scroll.add<Column>(20).grow_height()),
      dialogs(add<ModalLayer>().cover().set_level(10)),
      battle_fx(add<Area>().cover().set_level(11)),
      shield_(add<ModalLayer>().cover().set_level(200).set_hits(Hits::kStop)),
      notice_(nullptr) {
  cover();
  set_theme(UiDesign::make_theme());
  evening_.hide();
  evening_.land.add<Campfire>();
  night_.hide();
  frame_.insert(0, std::make_unique<Panel>(Phase8Art::frame(0, kWhite, true))).cover(12);

  auto& notice = shield_.add<Panel>(UiDesign::box(UiDesign::PANEL, UiDesign::GOLD, 1, 6));
  notice.pin({0, 0, 1, 0}, {UiDesign::MARGIN, 8, -UiDesign::MARGIN, 8}).hide();
  notice.add(UiDesign::text(kSaving, 26, UiDesign::MUTED, false))
      .set_text_align(Align::kCenter, Align::kCenter);
  notice_ = &notice;
  shield_.hide();
}

// Has the title's painting come while the boot screen still covers it.
void ScreenShell::ready() {
  evening_.fetch(stage()->size());
}

void ScreenShell::show_wait(std::function<bool()> is_writing) {
  constexpr double kPatience = 0.2;
  note_focus();
  shield_.show();
  shield_.take_focus();
  notice_->hide();
  watch_ = loop().every(kPatience, [this, is_writing = std::move(is_writing)] {
    notice_->set_visible(is_writing());
  });
}

void ScreenShell::hide_wait() {
  watch_ = {};
  shield_.hide();
}

void ScreenShell::note_focus() {
  const Control* const focused = stage()->focused();
  if (focused == &shield_) return;  // it was noted before the shield came
  const auto* const button = dynamic_cast<const Button*>(focused);
  focused_ = button ? name_of(*button) : "";
}

void ScreenShell::return_focus() {
  const bool is_covered = dialogs.hits() == Hits::kStop;
  const Node& page = is_covered ? static_cast<Node&>(dialogs) : column;
  Control* const same = focused_.empty() ? nullptr : button_with(page, focused_);
  if (same || is_covered) stage()->set_focused(same ? same : &dialogs, false);
}

void ScreenShell::show_ground(Ground ground, bool has_sand_sung) {
  const bool is_night = ground == Ground::kMenu || ground == Ground::kProfile;
  evening_.set_visible(ground == Ground::kTitle);
  paper_.set_visible(ground != Ground::kTitle);
  night_.set_visible(is_night);
  moon_.set_days_left(has_sand_sung ? 0 : kHalfAWeek);
}
