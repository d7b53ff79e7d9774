#include "ui_dev/ui_nightfall.h"

#include <utility>
#include <vector>

#include "core/loop.h"
#include "engine/control/box.h"
#include "engine/control/centered.h"
#include "engine/control/panel.h"
#include "engine/input/input_event.h"
#include "ui_dev/art/phase8_art.h"
#include "ui_dev/scenery/panorama.h"
#include "ui_dev/scenery/sand_moon.h"
#include "ui_dev/ui_design.h"

namespace {

constexpr int kAboveAll = 79;  // but below the turn of a page
constexpr Color kNight = Color::hex(0xa3b2b1);
constexpr Color kHalo{0.85f, 0.88f, 0.86f, 0.7f};

}  // namespace

void UiNightfall::prepare(Vec2 window) {
  std::vector<std::string> files{"night-background.png", "night-sand.png"};
  if (Panorama::is_wide(window)) files.insert(files.end(), {"night-left", "night-right"});
  for (const std::string& file : files) Phase8Art::texture(file);
}

UiNightfall::UiNightfall(std::string day, std::string outlook, int64_t days_left)
    : Layer(kAboveAll), day_(std::move(day)), outlook_(std::move(outlook)), days_left_(days_left) {}

void UiNightfall::ready() {
  constexpr double kSleep = 1.3;
  constexpr double kDawn = 0.6;
  constexpr double kRestless = 0.7;
  // The sand sings in the evening, so there is some for the day that begins as well.
  const int64_t sand_before = days_left_ + 2;
  night_ = &add<Panel>(Style::flat(kNight)).cover().set_hits(Hits::kIgnore);
  night_->add<Panorama>("night-background.png", "night")
      .cover()
      .land.add<SandMoon>(static_cast<float>(sand_before))
      .run(kSleep + kDawn);
  auto& words = night_->add<Centered>().cover().set_hits(Hits::kIgnore).add<Column>(24);
  const auto add = [&](const std::string& text, int size) {
    auto& label = words.add(UiDesign::text(text, size, UiDesign::INK, false));
    label.set_outline(kHalo, 6).set_text_align(Align::kCenter, Align::kCenter);
  };
  add(day_, 112);
  add(outlook_, 42);
  restless_ = loop().after(kRestless, [] {});
  grow_light(kSleep, kDawn);
}

void UiNightfall::grow_light(double after, double seconds) {
  dawn_.stop();
  dawn_ = night_->animate().rest(after).to(kOpacity, 0, seconds).then([this] { free(); });
}

// A press isn't meant for a page that nobody has seen yet. Of a finger's it waits for the one that
// would reach the page.
bool UiNightfall::input(const InputEvent& event) {
  constexpr float kStillDark = 0.75f;
  constexpr double kAtOnce = 0.2;
  if (!night_ || !night_->visible()) return false;
  const bool is_dark = night_->opacity() > kStillDark;
  if (event.kind == InputEvent::Kind::kMouseMove && !is_awake_ && !restless_.pending()) {
    is_awake_ = true;
    grow_light(0, kAtOnce);
  }
  if (!event.pressed || event.kind == InputEvent::Kind::kTouch) return false;
  night_->hide();
  return is_dark;
}
