/*
 * Reveals a text by raising the label's count of shown characters against a clock. start_again()
 * sets the clock and both positions back, frame() spends the time that has passed, and
 * finish_reveal() ends the work, whether the text ran out, was tapped or has no speed. A count of
 * -1 stands for the whole text.
 */
#include "ui_dev/ui_narrative_text.h"

#include <algorithm>
#include <string_view>

#include "services/text/player_text.h"
#include "ui_dev/ui_design.h"

namespace {

// How long the writer rests after a character.
double rest_after(char32_t character) {
  constexpr std::u32string_view kEnds = U"。！？…\n.!?";
  constexpr std::u32string_view kPauses = U"，；：,;:";
  if (kEnds.find(character) != kEnds.npos) return 0.16;
  return kPauses.find(character) != kPauses.npos ? 0.07 : 0;
}

}  // namespace

void UiNarrativeText::ready() {
  prose = PlayerText::resolve(prose);
  set_gap(12);
  grow_width();
  set_hits(Hits::kPass);
  text_label = &add(UiDesign::text(prose, font_size));
  start_again();
}

void UiNarrativeText::start_again() {
  if (!text_label) return;  // it starts when it comes into the tree
  _clock = 0;
  next_ = 0;
  if (characters_per_second <= 0 || prose.empty()) {
    finish_reveal();
  } else {
    text_label->set_shown_characters(0);
    set_working(true);
  }
}

bool UiNarrativeText::is_revealing() const {
  // next_ is an offset into the string, while the label counts characters, so the two differ once
  // a character takes several bytes.
  return text_label && text_label->shown_characters() >= 0 && next_ < prose.size();
}

bool UiNarrativeText::finish_reveal() {
  const bool was_revealing = is_revealing();
  if (text_label) text_label->set_shown_characters(-1);
  set_working(false);
  return was_revealing;
}

// A press that moves on its way is for what lies around the text, which may scroll.
bool UiNarrativeText::on_pointer(const InputEvent& event) {
  constexpr float kStill = 12;
  if (event.kind != InputEvent::Kind::kMouseButton || event.button != MouseButton::kLeft) {
    return false;
  }
  if (event.pressed) {
    press_ = event.position;
  } else if (!event.cancelled && (event.position - press_).length() <= kStill &&
             Rect{{}, size()}.contains(event.position)) {
    finish_reveal();
  }
  // Not claimed even after a tap, so that what lies around the text gets the event too.
  return false;
}

bool UiNarrativeText::unhandled_key(const InputEvent& event) {
  // finish_reveal() stands last because it acts. The key is used up only if text was still
  // missing.
  return event.accepts() && !event.repeated && finish_reveal();
}

// Writes as many characters as are due.
void UiNarrativeText::frame(double seconds) {
  _clock += seconds;
  int shown = text_label->shown_characters();
  while (is_revealing() && _clock >= 0) {
    const char32_t character = next_character(prose, next_);
    ++shown;
    // Each character puts the clock into debt: at 36 a second a letter costs 0.028 seconds and a
    // full stop 0.188. A long frame pays for several. Speeds between 0 and 1 count as 1.
    _clock -= 1 / std::max(1.0, characters_per_second) + rest_after(character);
  }
  text_label->set_shown_characters(shown);
  if (!is_revealing()) finish_reveal();
}
