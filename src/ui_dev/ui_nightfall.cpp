#include "ui_dev/ui_nightfall.h"

#include <utility>

#include "engine/control/box.h"
#include "engine/control/centered.h"
#include "engine/control/panel.h"
#include "engine/control/picture_view.h"
#include "engine/input/input_event.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr int kAboveAll = 79;  // but below the turn of a page
constexpr Color kNight = Color::hex(0xa3b2b1);
constexpr Color kHalo{0.85f, 0.88f, 0.86f, 0.7f};

}  // namespace

UiNightfall::UiNightfall(std::string day, std::string outlook)
    : Layer(kAboveAll), day_(std::move(day)), outlook_(std::move(outlook)) {}

void UiNightfall::ready() {
  night_ = &add<Panel>(Style::flat(kNight)).cover().set_hits(Hits::kIgnore);
  night_->add<PictureView>(Phase8Art::texture("night-background.png"), Vec2{}, Fit::kCover)
      .set_seen_part(1)
      .cover();
  auto& words = night_->add<Centered>().cover().set_hits(Hits::kIgnore).add<Column>(24);
  const auto add = [&](const std::string& text, int size) {
    auto& label = words.add(UiDesign::text(text, size, UiDesign::INK, false));
    label.set_outline(kHalo, 6).set_text_align(Align::kCenter, Align::kCenter);
  };
  add(day_, 112);
  add(outlook_, 42);
  night_->animate().rest(2).to(kOpacity, 0, 0.7).then([this] { free(); });
}

// A press ends the night, and isn't meant for the page that nobody has seen yet. Of a finger's it
// waits for the one that would reach the page.
bool UiNightfall::input(const InputEvent& event) {
  constexpr float kStillDark = 0.5f;
  const bool is_touch = event.kind == InputEvent::Kind::kTouch;
  if (!event.pressed || is_touch || !night_ || !night_->visible()) return false;
  night_->hide();
  return night_->opacity() > kStillDark;
}
