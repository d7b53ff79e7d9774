#include "ui_dev/ui_modal_input.h"

#include <array>

#include "engine/control/stage.h"
#include "ui_dev/inventory/ui_drag_board.h"

namespace {

constexpr std::array kWays = {Hearing::kInput, Hearing::kUnhandledInput, Hearing::kUnhandledKeys,
                              Hearing::kShortcuts};

}  // namespace

// What a control was like before it was locked. All who lock it share this, and the last one to let
// go of it brings the control back to what it was, unless that is leaving anyway.
struct UiModalInput::Lock {
  explicit Lock(Control& locked) : control(&locked), focusable(locked.focusable()) {
    for (size_t i = 0; i < kWays.size(); ++i) {
      heard[i] = locked.hears(kWays[i]);
      locked.set_hears(kWays[i], false);
    }
    locked.set_focusable(false);
  }
  Lock(const Lock&) = delete;
  ~Lock() {
    if (!control || control->note<bool>("ui_retired")) return;
    control->set_focusable(focusable);
    for (size_t i = 0; i < kWays.size(); ++i) control->set_hears(kWays[i], heard[i]);
  }

  Weak<Control> control;
  bool focusable;
  std::array<bool, kWays.size()> heard;
};

// The dialogs that are open on a stage, in their order, and who had the focus before them.
struct UiModalInput::FocusStack {
  std::vector<Weak<UiModalInput>> guards;
  Weak<Control> previous;
};

void UiModalInput::mount(Control& overlay, Control& first_focus) {
  auto& guard = overlay.add<UiModalInput>();
  Stage& stage = *overlay.stage();
  auto stack = stage.note<FocusStack>("modal_focus");
  if (stack.guards.empty()) stack.previous = stage.focused();
  stack.guards.emplace_back(&guard);
  stage.set_note("modal_focus", stack);
  guard._capture(stage, overlay);
  guard._focus = &first_focus;
  first_focus.take_focus();
}

void UiModalInput::release(const Control& overlay) {
  for (const auto& child : overlay.children()) {
    auto* const guard = dynamic_cast<UiModalInput*>(child.get());
    if (!guard) continue;
    guard->_release();
    guard->free();
  }
}

// Locks every control below a node, the overlay and those that are leaving aside.
void UiModalInput::_capture(Node& node, const Control& overlay) {
  if (&node == &overlay) return;
  Control* const control = node.as_control();
  if (control && !control->note<bool>("ui_retired")) {
    if (auto* const board = dynamic_cast<UiDragBoard*>(control)) board->_cancel(false);
    auto lock = control->note<std::weak_ptr<Lock>>("modal_lock").lock();
    if (!lock) {
      lock = std::make_shared<Lock>(*control);
      control->set_note("modal_lock", std::weak_ptr(lock));
    }
    _owned.push_back(std::move(lock));
  }
  for (const auto& child : node.children()) _capture(*child, overlay);
}

// Unlocks what no other dialog locks, and gives the focus to the newest dialog that is still open,
// or back to where it was. The list there stays where the player has scrolled it to.
void UiModalInput::_release() {
  if (std::exchange(_released, true)) return;
  _owned.clear();
  auto stack = root()->note<FocusStack>("modal_focus");
  std::erase_if(stack.guards, [](const Weak<UiModalInput>& one) { return !one || one->_released; });
  const Weak<Control> target = stack.guards.empty() ? stack.previous : stack.guards.back()->_focus;
  if (stack.guards.empty()) stack.previous = nullptr;
  root()->set_note("modal_focus", stack);
  if (target) target->take_focus(false);
}
