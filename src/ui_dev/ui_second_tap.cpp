/*
 * Holds back a left press that follows the last counted one within 0.3 seconds and 90 units, if it
 * meets another caption. Other events pass through.
 */
#include "ui_dev/ui_second_tap.h"

#include "core/loop.h"
#include "engine/control/button.h"
#include "engine/control/stage.h"
#include "ui_dev/ui_caption.h"

namespace {

// What stands on the button beneath a place.
std::string caption_at(Stage& stage, Vec2 place) {
  // The control that is hit may lie inside a button, hence the walk upwards.
  for (const Control* one = stage.control_at(place); one; one = one->parent_control()) {
    if (const auto* const button = dynamic_cast<const Button*>(one)) return UiCaption::of(*button);
  }
  return "";
}

}  // namespace

void UiSecondTap::expect_strays() {
  constexpr double kReaction = 0.3;  // nobody has read and chosen anything before
  until_ = loop().time() + kReaction;
}

bool UiSecondTap::input(const InputEvent& event) {
  constexpr float kFinger = 90;
  if (event.kind != InputEvent::Kind::kMouseButton || event.button != MouseButton::kLeft ||
      !event.pressed) {
    return false;
  }
  const std::string caption = caption_at(static_cast<Stage&>(*root()), event.position);
  const bool is_near = (event.position - place_).length() < kFinger;
  // A press held back leaves the deadline alone, so quick tapping can't prolong the wait.
  if (is_near && loop().time() < until_ && caption != caption_) return true;
  place_ = event.position;
  caption_ = caption;
  expect_strays();
  return false;
}
