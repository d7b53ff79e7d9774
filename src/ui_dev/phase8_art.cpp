/*
 * Serves the inked sheets through a cache, cuts them into stretchable frames and dresses buttons
 * in those. Decorating a button runs through all three steps, so buttons share one loaded sheet
 * and differ in their wash.
 */
#include "ui_dev/phase8_art.h"

#include <map>

#include "ui_dev/ui_design.h"
#include "ui_dev/ui_interaction_feedback.h"

std::shared_ptr<Picture> Phase8Art::texture(const std::string& file) {
  // The map is never deleted, so a picture once loaded stays in memory until the program ends.
  static auto* const known = new std::map<std::string, std::shared_ptr<Picture>>;
  // A new name makes a null entry here; should loading yield null, the next call tries again.
  std::shared_ptr<Picture>& picture = (*known)[file];
  if (!picture) picture = Picture::load("assets/art/phase8/" + file);
  return picture;
}

Style Phase8Art::frame(float padding, const Color& wash, bool border_only) {
  const char* const file = border_only ? "ink-border.svg" : "ink-panel.svg";
  Style style = Style::nine_patch(texture(file), Sides::all(28), padding);
  style.wash = wash;
  return style;
}

Button& Phase8Art::decorate_button(Button& button, bool selected) {
  constexpr Color kChosen = Color::hex(0xc09a70);
  Style focus = UiDesign::box(kClear, Color::hex(0x8e6650), 2, 0);
  focus.shadow = kClear;
  focus.shadow_size = 0;
  // The disabled part isn't in this list: its text colour stays as it was.
  for (const Part part : {Part::kNormal, Part::kHover, Part::kPressed, Part::kFocus}) {
    button.set_color(part, UiDesign::INK);
  }
  return UiInteractionFeedback::bind(button)
      .set_style(Part::kNormal, frame(20, selected ? kChosen : kWhite))
      .set_style(Part::kHover, frame(20, selected ? kChosen : Color::hex(0xefdfc5)))
      .set_style(Part::kPressed, frame(20, kChosen))
      .set_style(Part::kDisabled, frame(20, Color::hex(0xd9d7cf)))
      .set_style(Part::kFocus, focus);
}
