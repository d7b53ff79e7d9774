#include "ui_dev/ui_nightfall.h"

#include <utility>

#include "engine/control/box.h"
#include "engine/control/centered.h"
#include "engine/control/panel.h"
#include "engine/input/input_event.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr int kAboveAll = 79;  // but below the turn of a page
constexpr Color kNight = Color::hex(0x2b2722);
constexpr Color kChalk = Color::hex(0xf5ead3);

}  // namespace

UiNightfall::UiNightfall(std::string day, std::string outlook)
    : Layer(kAboveAll), day_(std::move(day)), outlook_(std::move(outlook)) {}

void UiNightfall::ready() {
  dark_ = &add<Panel>(Style::flat(kNight)).cover().set_hits(Hits::kIgnore);
  auto& words = dark_->add<Centered>().cover().set_hits(Hits::kIgnore).add<Column>(24);
  const auto add = [&](const std::string& text, int size) {
    words.add(UiDesign::text(text, size, kChalk, false))
        .set_text_align(Align::kCenter, Align::kCenter);
  };
  add(day_, 96);
  add(outlook_, 40);
  dark_->animate().rest(1.1).to(kOpacity, 0, 0.7).then([this] { free(); });
}

bool UiNightfall::input(const InputEvent& event) {
  if (event.pressed && dark_) dark_->hide();
  return false;
}
