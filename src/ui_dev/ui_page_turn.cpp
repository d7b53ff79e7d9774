#include "ui_dev/ui_page_turn.h"

#include "engine/control/panel.h"
#include "engine/control/stage.h"
#include "ui_dev/ui_modal_input.h"
#include "ui_dev/ui_motion.h"

namespace {

constexpr double kSeconds = 0.28;
constexpr double kMostSeconds = 0.4;  // nothing may keep the player out for longer
constexpr Color kPaper = Color::hex(0xeee5d3);
constexpr Color kEdge = Color::hex(0xb9a17b);

}  // namespace

void UiPageTurn::hide() {
  if (sheet_) sheet_->hide();
}

// Lays the sheet over everything, and has its lower edge run down while it fades.
void UiPageTurn::ready() {
  set_never_paused(true);
  sheet_ = &add<Panel>(Style::flat(kPaper)).cover().set_hits(Hits::kStop).set_focusable(true);
  UiModalInput::mount(*sheet_, *sheet_);
  auto& edge = sheet_->add<Panel>(Style::flat(kEdge)).set_min_height(3);
  edge.set_align(Align::kFill, Align::kStart);
  sheet_->animate()
      .to(kOpacity, 0, kSeconds, ease::cubic_out)
      .on(edge)
      .with(kShift, {0, sheet_->stage()->size().y}, kSeconds, ease::quadratic_in_out)
      .then([this] { free(); });
  set_working(true);
}

// Goes early if somebody wants less motion, and late if the animation was held up.
void UiPageTurn::frame(double seconds) {
  _elapsed += seconds;
  if (_elapsed <= kMostSeconds && !UiMotion::reduced_motion) return;
  if (sheet_) sheet_->set_hits(Hits::kIgnore);
  free();
}
