#include "ui_dev/ui_design.h"

#include <algorithm>

#include "core/host.h"
#include "core/wait.h"
#include "engine/control/stage.h"
#include "engine/control/text_lines.h"
#include "services/text/player_text.h"

namespace {

constexpr float kLeastTextHeight = 96;
constexpr float kAroundDialog = 112;  // what stays free above and below a dialog together

// Gives the text of a dialog its height, as far as the stage has room beside the rest of the
// dialog.
void fit_text(const Panel& panel, ScrollArea& scroll, const Control& body) {
  if (!panel.in_tree()) return;
  const float rest = panel.needed_height() - scroll.min_size().y;
  const float room = std::max(kLeastTextHeight, panel.stage()->size().y - kAroundDialog - rest);
  scroll.set_min_height(std::clamp(body.needed_height() + 8, kLeastTextHeight, room));
}

// Fits the text again after its dialog got its place, and once more after that has changed widths.
Task<> fit_later(Panel& panel, Weak<ScrollArea> scroll, Weak<Control> body) {
  for (int pass = 0; pass < 2; ++pass) {
    for (int frame = 0; frame < 3; ++frame) co_await next_frame();
    if (!scroll || !body) co_return;
    fit_text(panel, *scroll, *body);
  }
}

}  // namespace

const std::shared_ptr<Font>& UiDesign::FONT() {
  return Theme::plain().font;
}

Style UiDesign::box(const Color& fill, const Color& border, float width, float padding) {
  Style style = Style::flat(fill, padding);
  style.border = border;
  style.border_width = Sides::all(width);
  style.corner_radius = 4;
  style.shadow = {0.2f, 0.16f, 0.1f, 0.16f};
  style.shadow_size = 3;
  style.shadow_offset = {0, 4};
  return style;
}

std::shared_ptr<Theme> UiDesign::make_theme() {
  // In a page letters would blur between two pixels, and sharper ones would cost memory.
  if (FONT() && has_tag("web")) {
    FONT()->subpixel_positions = false;
    FONT()->most_oversampling = 1;
  }
  auto theme = std::make_shared<Theme>();
  theme->font = FONT();
  theme->font_size = BODY;
  theme->line_spacing = 8;
  theme->scroll_dead_zone = 12;
  theme->label.set_color(Part::kNormal, INK);
  theme->button.set_style(Part::kNormal, box(CARD, LINE, 2, 24))
      .set_style(Part::kHover, box(Color::hex(0xeadac1), GOLD, 2, 24))
      .set_style(Part::kPressed, box(SELECTED, GOLD, 2, 24))
      .set_style(Part::kDisabled, box(DISABLED, Color::hex(0xaba28e), 2, 24))
      .set_style(Part::kFocus, box(kClear, GOLD, 3, 24))
      .set_color(Part::kNormal, INK)
      .set_color(Part::kDisabled, Color::hex(0x777265));
  const auto bar = [](const Color& color) {
    Style style = box(color, color, 0, 0);
    style.padding = {6, 0, 6, 0};
    return style;
  };
  theme->scroll_bar.set_style(Part::kTrack, bar(BG))
      .set_style(Part::kKnob, bar(LINE))
      .set_style(Part::kKnobHover, bar(GOLD))
      .set_style(Part::kKnobPressed, bar(GOLD));
  return theme;
}

ScrollArea& UiDesign::configure_scroll(ScrollArea& scroll) {
  return scroll.set_dead_zone(12).set_follows_focus(true);
}

std::unique_ptr<Label> UiDesign::text(const std::string& value, int font_size, const Color& tint,
                                      bool wrap) {
  auto label = std::make_unique<Label>(PlayerText::resolve(value), font_size);
  label->set_color(tint).set_wraps(wrap);
  return label;
}

int UiDesign::fitting_size(const std::string& value, int font_size, float width, int lines) {
  const int least = font_size * 4 / 5;
  for (int size = font_size; size >= least; --size) {
    const TextBreaker breaker{*FONT(), size, width, static_cast<size_t>(lines)};
    const std::vector<TextLine> shown = breaker.lines(value);
    if (shown.empty() || !shown.back().shortened) return size;
  }
  return font_size;
}

std::unique_ptr<Margins> UiDesign::margins(float amount) {
  return std::make_unique<Margins>(amount);
}

// A thin line between two parts.
std::unique_ptr<Panel> UiDesign::rule() {
  auto rule = std::make_unique<Panel>(Style::line(LINE.with_alpha(0.6f), 1));
  rule->set_min_height(8);
  return rule;
}

std::unique_ptr<Row> UiDesign::section_heading(const std::string& value, const Color& tint) {
  auto row = std::make_unique<Row>(18);
  row->add(text(value, 34, tint, false));
  row->add(rule()).grow_width().set_align(Align::kFill, Align::kCenter);
  return row;
}

std::unique_ptr<Panel> UiDesign::tag(const std::string& value, const Color& tint, int font_size) {
  Style style = box(PANEL.mixed(tint, 0.07f), tint, 0, 8);
  style.border_width.left = 3;
  style.shadow_size = 0;
  style.shadow = kClear;
  style.padding = {12, 4, 12, 4};
  auto tag = std::make_unique<Panel>(style);
  tag->set_align(Align::kStart, Align::kFill);
  tag->add(text(value, font_size, tint, false));
  return tag;
}

std::shared_ptr<Picture> UiDesign::slider_knob() {
  static std::shared_ptr<Picture> knob;
  if (!knob) knob = Picture::load("assets/art/slider-knob.svg");
  return knob;
}

void UiDesign::fit_paper_scroll(Panel& panel, ScrollArea& scroll, Control& body) {
  if (!panel.in_tree()) return;
  // The first picture of the dialog has the right height already.
  panel.at_frame_end([&panel, &scroll, &body] { fit_text(panel, scroll, body); });
  start(fit_later(panel, &scroll, &body));
}
