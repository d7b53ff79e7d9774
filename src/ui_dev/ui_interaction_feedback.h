#pragma once

#include <vector>

#include "engine/control/button.h"

class ScrollArea;

// Darkens a button while it is held, and leaves no trace when the press comes to nothing. In a list
// it also lets a finger that came down on the button scroll the list.
//
//   UiInteractionFeedback::bind(button);
class UiInteractionFeedback : public Node {
 public:
  static constexpr const char* BINDING_META = "ui_interaction_feedback";
  static constexpr Color PRESS_TINT{0.95f, 0.93f, 0.89f};
  static constexpr Color FOCUS_TINT{1.0f, 0.995f, 0.975f};
  static constexpr Color DISABLED_TINT{0.985f, 0.985f, 0.975f};
  static constexpr double RELEASE_SECONDS = 0.09;

  explicit UiInteractionFeedback(Button& button);

  // Gives a button its feedback, unless it has one.
  static Button& bind(Button& button);

 protected:
  void entered() override;
  void left() override;

 private:
  void _hold(bool held, bool soft_release = false);
  void _refresh(bool soft_release = false);
  void _restore();

  Button& _button;
  Color _base_tint;
  Color _target_tint;
  bool _held = false;
  Animation _release_tween;
  std::vector<Weak<ScrollArea>> _scrolls;
  bool _passes_on = false;  // the button stopped the pointer before
};
