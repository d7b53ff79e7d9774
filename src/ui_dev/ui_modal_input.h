#pragma once

#include <memory>
#include <vector>

#include "engine/control/control.h"

// Keeps the screen beneath a dialog silent. A dialog stops the pointer by lying over everything;
// this also takes the focus and the other ways of input from every control outside of it, and gives
// them back when the dialog goes. Dialogs may lie over one another and go in any order.
//
//   UiModalInput::mount(overlay, cancel_button);
class UiModalInput : public Node {
 public:
  // Locks everything on the stage but the overlay, and moves the focus into it.
  static void mount(Control& overlay, Control& first_focus);
  // Unlocks it before the overlay goes. One that leaves the tree in any way does so by itself.
  static void release(const Control& overlay);

 protected:
  void left() override { _release(); }

 private:
  struct Lock;
  struct FocusStack;

  void _capture(Node& node, const Control& overlay);
  void _release();

  std::vector<std::shared_ptr<Lock>> _owned;
  Weak<Control> _focus;
  bool _released = false;
};
