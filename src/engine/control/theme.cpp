/*
 * Builds the plain theme in code from a handful of colours, with one shared set of state styles
 * for whatever can be pressed and another for the bars. It is made on the first call of plain()
 * and then shared by all callers, and its font is added separately.
 */
#include "engine/control/theme.h"

namespace {

constexpr Color kInk = Color::hex(0x382e27);
constexpr Color kFaded = Color::hex(0x777265);
constexpr Color kPaper = Color::hex(0xe4d8c1);
constexpr Color kEdge = Color::hex(0xac9073);
constexpr Color kAccent = Color::hex(0x8e5244);

// A box with a thin edge.
Style box(const Color& fill, const Color& edge, float padding) {
  Style style = Style::flat(fill, padding);
  style.border = edge;
  style.border_width = Sides::all(2);
  style.corner_radius = 4;
  return style;
}

// The states of whatever can be pressed.
void make_pressable(Look& look, float padding) {
  // Padding and border width are the same in each state, so a change of state moves nothing. The
  // focus style has a clear fill, so that only its edge covers what lies below.
  look.set_style(Part::kNormal, box(kPaper, kEdge, padding))
      .set_style(Part::kHover, box(kPaper, kAccent, padding))
      .set_style(Part::kPressed, box(Color::hex(0xd3b795), kAccent, padding))
      .set_style(Part::kDisabled, box(Color::hex(0xd0c7b6), kEdge, padding))
      .set_style(Part::kFocus, box(kClear, kAccent, padding))
      .set_color(Part::kNormal, kInk)
      .set_color(Part::kDisabled, kFaded);
}

// Everything that a theme may leave open.
Theme make_plain() {
  Theme theme;
  // Has to stay above 0, as TextControl takes size and spacing only from a theme where it is.
  theme.font_size = 40;
  theme.line_spacing = 8;
  theme.scroll_dead_zone = 12;
  theme.label.set_color(Part::kNormal, kInk);
  make_pressable(theme.button, 24);
  make_pressable(theme.option_list, 16);
  theme.option_list.set_style(Part::kList, box(kPaper, kEdge, 8))
      .set_style(Part::kMark, Style::flat(Color::hex(0xd3b795), 12));
  make_pressable(theme.field, 12);
  theme.field.set_color(Part::kHint, kFaded).set_color(Part::kMark, Color::hex(0xd3b795));
  make_pressable(theme.check_box, 0);
  theme.check_box.set_color(Part::kMark, kAccent);
  const Style track = Style::flat(Color::hex(0xd2c19b), 6);
  // Pointers, because a list of the looks themselves would hold copies and the changes would be
  // lost.
  for (Look* look : {&theme.slider, &theme.scroll_bar, &theme.progress_bar}) {
    look->set_style(Part::kTrack, track)
        .set_style(Part::kFilled, Style::flat(kAccent))
        .set_style(Part::kKnob, Style::flat(kEdge))
        .set_style(Part::kKnobHover, Style::flat(kAccent))
        .set_style(Part::kKnobPressed, Style::flat(kAccent))
        .set_style(Part::kFocus, box(kClear, kAccent, 0));
  }
  theme.tooltip.set_style(Part::kNormal, box(kPaper, kEdge, 12)).set_color(Part::kNormal, kInk);
  return theme;
}

}  // namespace

// The font can come later than the first control, as in a test without resources.
const Theme& Theme::plain() {
  // Never deleted, so that references to it stay valid up to the end of the program.
  static Theme* const theme = new Theme(make_plain());
  // Tried again on each call while there is no font, and not loaded again once there is one.
  if (!theme->font) {
    theme->font =
        Font::load("assets/fonts/LumaraSans-Regular.otf", "assets/fonts/LumaraSans-First.otf");
  }
  return *theme;
}
