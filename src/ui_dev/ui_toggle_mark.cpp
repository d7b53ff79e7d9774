/*
 * Draws a switch from a single number, the share, which mixes the track's colour, places the knob
 * and picks the word. set_value() brings the share to 0 or 1, at once or by an animation that goes
 * through set_share(), so that each step asks for a redraw.
 */
#include "ui_dev/ui_toggle_mark.h"

#include "services/text/display_locale.h"
#include "services/text/player_text.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr char kOn[] = "text_code_ui_ui_toggle_mark_39eae64cfc41";
constexpr char kOff[] = "text_code_ui_ui_toggle_mark_5d0ae622f61f";

constexpr Property<float, UiToggleMark> kShare{
    [](const UiToggleMark& mark) { return mark.share(); },
    [](UiToggleMark& mark, const float& share) { mark.set_share(share); }};

}  // namespace

void UiToggleMark::set_value(bool on, bool animate) {
  // A slide still running would go on writing its own shares over the new value.
  slide_.stop();
  if (animate && in_tree() && !UiMotion::reduced_motion) {
    slide_ = this->animate().to(kShare, on ? 1.0f : 0.0f, 0.14, ease::sine_out);
  } else {
    set_share(on ? 1.0f : 0.0f);
  }
}

void UiToggleMark::set_share(float share) {
  share_ = share;
  redraw();
}

void UiToggleMark::draw(Canvas& canvas) {
  constexpr Color kTrackOff = Color::hex(0xb8aa91);
  constexpr Color kTrackOn = Color::hex(0xa57860);
  constexpr Color kBorder = Color::hex(0x8c7962);
  constexpr Color kKnob = Color::hex(0xf3ead7);
  constexpr Color kWord = Color::hex(0xf9f0df);
  BoxLook track;
  track.fill = kTrackOff.mixed(kTrackOn, share_);
  track.border = kBorder;
  track.border_width = Sides::all(2);
  track.corner_radius = 32;
  canvas.box({{}, size()}, track);

  const float middle = size().y / 2;
  // The knob's centre runs from half the height to the same distance from the right end: at 120 by
  // 50 from 25 to 95, with a radius of 19.
  const float way = size().x - size().y;
  canvas.disc({middle + way * share_, middle}, middle - 6, kKnob);

  const Font& font = *UiDesign::FONT();
  // The word stands on the side that the knob leaves free.
  const bool english = DisplayLocale::is_english();
  const int letters = english ? 24 : 27;
  // The word and its side change together, halfway through the slide.
  const bool is_on = share_ >= 0.5f;
  const float left = is_on ? (english ? 16.0f : 24.0f) : size().x - (english ? 52.0f : 47.0f);
  TextLook look;
  look.color = kWord;
  canvas.text(font, letters, {left, middle + 10 - font.ascent(letters)},
              PlayerText::resolve(is_on ? kOn : kOff), look);
}
