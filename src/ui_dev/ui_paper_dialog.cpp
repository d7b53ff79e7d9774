/*
 * Builds a modal dialog from the outside in. The constructor hangs the shade, the paper and its
 * column of header, rule, scroll area and footer under the parent. Callers then add a title and
 * buttons, and open() comes last, because it needs the body and the button at which the input
 * starts. The object itself holds nothing but references into the control tree, so it can be a
 * local variable that ends while the dialog stays on the screen.
 */
#include "ui_dev/ui_paper_dialog.h"

#include <algorithm>

#include "engine/control/centered.h"
#include "engine/control/stage.h"
#include "services/text/player_text.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/ui_modal_input.h"
#include "ui_dev/ui_motion.h"
#include "ui_dev/ui_shade.h"

namespace {

// Lays a paper into the middle of a darkened screen.
Panel& add_paper(Area& overlay, float width) {
  overlay.cover().set_hits(Hits::kStop);
  // Comes before the paper so that it lies beneath it.
  overlay.add<UiShade>();
  return overlay.add<Centered>().cover().add<Panel>(Phase8Art::frame(32)).set_min_width(width);
}

// Adds the text's place, under a rule.
ScrollArea& add_scroll(Column& column) {
  column.add(UiDesign::rule());
  return UiDesign::configure_scroll(column.add<ScrollArea>().set_min_height(96));
}

}  // namespace

// Each member is made from the one before, so their order in the class matters. On a stage 900
// wide, a width of 820 with margins of 120 gives min(820, 780) = 780.
UiPaperDialog::UiPaperDialog(Control& parent, float width, float margins, float gap)
    : overlay_(parent.add<Area>()),
      panel_(add_paper(overlay_, std::min(width, parent.stage()->size().x - margins))),
      column_(panel_.add<Column>(gap)),
      header_(column_.add<Row>(22)),
      scroll_(add_scroll(column_)),
      footer_(column_.add<Row>(20)) {}

// Adds the title, beside the middle of the picture if there is one.
void UiPaperDialog::add_title(const std::string& title, int font_size, const Color& color) {
  header_.add(UiDesign::text(title, font_size, color))
      .grow_width()
      .set_text_align(Align::kStart, Align::kCenter);
}

Button& UiPaperDialog::add_button(const std::string& caption, float height, bool highlighted,
                                  std::function<void()> action) {
  auto& button = footer_.add<Button>(PlayerText::resolve(caption), 34);
  button.set_wraps(true).set_min_height(height).grow_width();
  // The handler holds a weak handle to the overlay and not this object, which may be gone by the
  // time of the press.
  return Phase8Art::decorate_button(button, highlighted)
      .on_press([dialog = Weak<Control>(&overlay_), action = std::move(action)] {
        UiMotion::dismiss(dialog, action);
      });
}

Control& UiPaperDialog::open(const std::string& text, Button& first) {
  return open(UiDesign::text(text, 34), first);
}

Control& UiPaperDialog::open(std::unique_ptr<Control> body, Button& first) {
  UiDesign::fit_paper_scroll(panel_, scroll_, scroll_.add(std::move(body)));
  UiModalInput::mount(overlay_, first);
  UiMotion::present(overlay_);
  return overlay_;
}
