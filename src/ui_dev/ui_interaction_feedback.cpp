#include "ui_dev/ui_interaction_feedback.h"

#include "engine/control/scroll_area.h"
#include "ui_dev/ui_motion.h"

Button& UiInteractionFeedback::bind(Button& button) {
  if (button.note<Weak<UiInteractionFeedback>>(BINDING_META)) return button;
  auto feedback = std::make_unique<UiInteractionFeedback>(button);
  button.set_note(BINDING_META, Weak<UiInteractionFeedback>(feedback.get()));
  button.add(std::move(feedback));
  return button;
}

// Follows all that can happen to a press.
UiInteractionFeedback::UiInteractionFeedback(Button& button)
    : _button(button), _base_tint(button.own_tint()), _target_tint(_base_tint) {
  set_name("InteractionFeedback");
  button.held_changed.connect(this, [this](bool held) { _hold(held, !held); });
  button.hover_changed.connect(this, [this](bool over) {
    if (!over) _hold(false);
  });
  button.focus_changed.connect(this, [this](bool focused) { _hold(focused && _held); });
  button.visibility_changed.connect(this, [this] { _refresh(); });
  // By the end of the frame it is known whether the press went on, ended or was called off.
  button.state_changed.connect(this, [this] {
    at_frame_end([this] { _hold(_held && !_button.disabled() && _button.looks_pressed()); });
  });
}

// Notes whether the button is held, and shows it.
void UiInteractionFeedback::_hold(bool held, bool soft_release) {
  _held = held;
  _refresh(soft_release);
}

// Gives the button the tint of its state. Only a plain release fades.
void UiInteractionFeedback::_refresh(bool soft_release) {
  if (!_button.visible_in_tree() || _button.note<bool>("ui_retired")) return _restore();
  const Color state = _button.disabled()    ? DISABLED_TINT
                      : _held               ? PRESS_TINT
                      : _button.has_focus() ? FOCUS_TINT
                                            : kWhite;
  const Color target = _base_tint * state;
  if (target == _target_tint) return;
  _release_tween.stop();
  _target_tint = target;
  if (soft_release && !UiMotion::reduced_motion && !_button.disabled()) {
    _release_tween = _button.animate().to(kOwnTint, target, RELEASE_SECONDS, ease::quadratic_out);
  } else {
    _button.set_own_tint(target);
  }
}

// Gives the button its own tint back.
void UiInteractionFeedback::_restore() {
  _release_tween.stop();
  _held = false;
  _target_tint = _base_tint;
  _button.set_own_tint(_base_tint);
}

// Lets the lists around the button have the pointer too.
void UiInteractionFeedback::entered() {
  for (Control* around = _button.parent_control(); around; around = around->parent_control()) {
    auto* const scroll = dynamic_cast<ScrollArea*>(around);
    if (!scroll) continue;
    scroll->scroll_started.connect(this, [this] { _hold(false); });
    _scrolls.emplace_back(scroll);
  }
  _passes_on = !_scrolls.empty() && _button.hits() == Hits::kStop;
  if (_passes_on) _button.set_hits(Hits::kPass);
  _refresh();
}

// Undoes all that it changed, but not what somebody else changed since.
void UiInteractionFeedback::left() {
  for (const Weak<ScrollArea>& scroll : std::exchange(_scrolls, {})) {
    if (scroll) scroll->scroll_started.disconnect(this);
  }
  if (_passes_on && _button.hits() == Hits::kPass) _button.set_hits(Hits::kStop);
  _passes_on = false;
  _restore();
}
