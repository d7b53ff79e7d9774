#include <algorithm>
#include <cmath>
#include <limits>

#include "engine/control/button.h"
#include "engine/control/scroll_area.h"
#include "engine/control/slider.h"
#include "engine/control/stage.h"
#include "engine/control/tooltip.h"

namespace {

// Whether a finger on a control may also move the list around it.
bool shares_finger(const Control& control) {
  return dynamic_cast<const Button*>(&control) || dynamic_cast<const Slider*>(&control);
}

}  // namespace

// Sends an event through the tree, and the first finger's touches once more as the mouse.
void Stage::send(const InputEvent& event) {
  send_once(event);
  const bool is_touch = event.kind == InputEvent::Kind::kTouch;
  if ((!is_touch && event.kind != InputEvent::Kind::kTouchMove) || event.finger != 0) return;
  InputEvent mouse = event;
  mouse.kind = is_touch ? InputEvent::Kind::kMouseButton : InputEvent::Kind::kMouseMove;
  mouse.button = MouseButton::kLeft;
  mouse.from_touch = true;
  send_once(mouse);
  if (is_touch && !event.pressed) hover(nullptr);
}

// Sends an event on all of its ways, until somebody keeps it.
void Stage::send_once(const InputEvent& event) {
  using Kind = InputEvent::Kind;
  const bool is_key = event.kind == Kind::kKey;
  const bool is_touch = event.kind == Kind::kTouch || event.kind == Kind::kTouchMove;
  if (ask_all(event, Hearing::kInput, &Node::input)) return;
  if (is_key || event.kind == Kind::kText) {
    if (press_key(event)) return;
  } else if (!is_touch && point(event)) {
    return;
  }
  if (is_key && ask_all(event, Hearing::kUnhandledKeys, &Node::unhandled_key)) return;
  if (ask_all(event, Hearing::kUnhandledInput, &Node::unhandled_input)) return;
  if (is_key) ask_all(event, Hearing::kShortcuts, &Node::shortcut);
}

// Lists a node and all below it, each before its children.
void Stage::list_all(Node& node, std::vector<Node*>& nodes) {
  nodes.push_back(&node);
  for (const auto& child : node.children()) list_all(*child, nodes);
}

// Asks all nodes, from the last to the first, whether one keeps the event.
bool Stage::ask_all(const InputEvent& event, Hearing way, bool (Node::*ask)(const InputEvent&)) {
  std::vector<Node*> nodes = std::move(nodes_);
  nodes.clear();
  list_all(*this, nodes);
  const auto keeps = [&](Node* node) {
    return node->in_tree() && node->hears(way) && (node->*ask)(event);
  };
  const bool kept = std::any_of(nodes.rbegin(), nodes.rend(), keeps);
  nodes_ = std::move(nodes);
  return kept;
}

// Brings an event of the mouse to the control beneath it, or to the one that is held.
bool Stage::point(const InputEvent& event) {
  const bool is_button = event.kind == InputEvent::Kind::kMouseButton;
  const bool is_left = event.button == MouseButton::kLeft;
  mouse_ = event.position;
  mouse_is_here_ = !event.from_touch;
  if (held_ && !held_->visible_in_tree()) held_ = nullptr;
  Control* const beneath = control_at(event.position);
  if (!held_ || is_button) hover(beneath);
  Control* const target = held_ ? held_.get() : beneath;
  if (is_button && event.pressed) {
    shows_focus_ = false;
    if (is_left) held_ = target;
    Control* focus = target;
    while (focus && !focus->focusable()) focus = focus->parent_control();
    set_focused(focus, false);
  }
  const bool kept = target && pass_up(target, event);
  if (is_button && is_left && !event.pressed) held_ = nullptr;
  return kept;
}

// Offers an event to a control and to those around it, until one keeps it. The wheel also turns
// what lies around a control that stops the pointer, and a finger on a button or a slider moves the
// list around it.
bool Stage::pass_up(Control* control, const InputEvent& event) {
  const bool is_wheel = event.kind == InputEvent::Kind::kWheel;
  bool stopped = false;
  for (; control; control = control->parent_control()) {
    if (control->hits() == Hits::kIgnore) continue;
    if (stopped && !is_wheel && !dynamic_cast<ScrollArea*>(control)) continue;
    const Transform inside = control->to_stage().inverse();
    InputEvent own = event;
    own.position = inside(event.position);
    if (!is_wheel) {
      own.movement = inside(event.movement) - inside.origin;
    }
    if (control->on_pointer(own)) return true;
    if (control->hits() != Hits::kStop) continue;
    stopped = true;
    if (!is_wheel && !(event.from_touch && shares_finger(*control))) return true;
  }
  return stopped;
}

// Finds the control beneath the pointer.
Control* Stage::control_at(Vec2 place) {
  const auto& all = shown();
  for (auto one = all.rbegin(); one != all.rend(); ++one) {
    const Control& control = *one->control;
    if (control.hits() == Hits::kIgnore) continue;
    if (one->clip && !one->clip->contains(place)) continue;
    const Vec2 point = one->transform.inverse()(place);
    if (Rect{{}, control.size()}.contains(point) && control.covers(point)) return one->control;
  }
  return nullptr;
}

// Notes which control the pointer is over.
void Stage::hover(Control* control) {
  const Weak<Control> before = hovered_;
  if (before == control) return;
  hovered_ = control;
  window().set_pointer(control ? control->cursor() : Pointer::kArrow);
  if (before) before->hover_changed.emit(false);
  if (control) control->hover_changed.emit(true);
  hovered_changed.emit();
  if (control && !tooltip_) tooltip_ = &add<Tooltip>(*this);
}

// Moves the press from the control that was pressed to another one.
void Stage::take_over_press(Control& control) {
  const Weak<Control> before = std::exchange(held_, &control);
  if (!before || before == &control) return;
  InputEvent end;
  end.kind = InputEvent::Kind::kMouseButton;
  end.button = MouseButton::kLeft;
  end.cancelled = true;
  before->on_pointer(end);
}

// Changes who has the keyboard, and brings it into view if need be.
void Stage::set_focused(Control* control, bool reveal) {
  const Weak<Control> before = focused_;
  if (before == control) return;
  focused_ = control;
  if (before) before->focus_changed.emit(false);
  if (before) before->redraw();
  if (!control || focused_ != control) return;
  control->focus_changed.emit(true);
  control->redraw();
  if (!reveal) return;
  for (Control* around = control->parent_control(); around; around = around->parent_control()) {
    const Transform inside = around->to_stage().inverse() * control->to_stage();
    around->reveal(inside(Rect{{}, control->size()}));
  }
}

// Brings a key to the control with the focus and those around it; else it may move the focus.
bool Stage::press_key(const InputEvent& event) {
  for (Control* control = focused(); control; control = control->parent_control()) {
    if (control->on_key(event)) return true;
  }
  return event.kind == InputEvent::Kind::kKey && event.pressed && move_focus(event);
}

// Moves the focus with the tab key in the order of the tree, with the arrows to the nearest one.
bool Stage::move_focus(const InputEvent& event) {
  Control* next = nullptr;
  switch (event.key) {
    case Key::kTab:
      next = next_focus(event.shift);
      break;
    case Key::kLeft:
      next = nearest_focus({-1, 0});
      break;
    case Key::kRight:
      next = nearest_focus({1, 0});
      break;
    case Key::kUp:
      next = nearest_focus({0, -1});
      break;
    case Key::kDown:
      next = nearest_focus({0, 1});
      break;
    default:
      break;
  }
  if (!next) return scroll_page(event.key);
  shows_focus_ = true;
  set_focused(next);
  next->redraw();
  return true;
}

// Shows more of a page where nothing further on it could have the focus.
bool Stage::scroll_page(Key key) {
  constexpr float kStep = 240;
  if (key != Key::kUp && key != Key::kDown) return false;
  const Control* const room = focus_room();
  for (const Shown& one : shown()) {
    auto* const page = dynamic_cast<ScrollArea*>(one.control);
    if (!page || (room && !page->is_below(room))) continue;
    const float wanted = page->offset() + (key == Key::kUp ? -kStep : kStep);
    const float offset = std::clamp(wanted, 0.0f, std::max(0.0f, page->most_offset()));
    if (offset == page->offset()) continue;
    page->set_offset(offset);
    return true;
  }
  return false;
}

// What the focus can't leave just now, if anything.
const Control* Stage::focus_room() const {
  const Control* room = focused();
  while (room && !room->keeps_focus()) room = room->parent_control();
  return room;
}

// All that the keys can bring the focus to just now, in the order of drawing.
std::vector<Control*> Stage::focus_goals() {
  const Control* const room = focus_room();
  std::vector<Control*> goals;
  for (const Shown& one : shown()) {
    if (one.control->wants_focus() && (!room || one.control->is_below(room))) {
      goals.push_back(one.control);
    }
  }
  return goals;
}

// The control that can have the focus before or after the one that has it, from the end on to the
// beginning.
Control* Stage::next_focus(bool backwards) {
  const std::vector<Control*> all = focus_goals();
  if (all.empty()) return nullptr;
  const auto place = std::find(all.begin(), all.end(), focused());
  const size_t count = all.size();
  if (place == all.end()) return backwards ? all.back() : all.front();
  const auto index = static_cast<size_t>(place - all.begin());
  return all[(index + (backwards ? count - 1 : 1)) % count];
}

// The control that can have the focus and is nearest on a way. One that is off the way counts as
// further. What stands in the same list comes first, also below its edge.
Control* Stage::nearest_focus(Vec2 way) {
  if (!focused()) return next_focus(false);
  const Control* list = focused()->parent_control();
  while (list && !dynamic_cast<const ScrollArea*>(list)) list = list->parent_control();
  Control* const neighbour = list ? nearest_focus(way, list) : nullptr;
  return neighbour ? neighbour : nearest_focus(way, nullptr);
}

Control* Stage::nearest_focus(Vec2 way, const Control* list) {
  const Vec2 from = focused()->stage_rect().center();
  Control* nearest = nullptr;
  float least = std::numeric_limits<float>::max();
  for (Control* const goal : focus_goals()) {
    if (goal == focused() || (list && !goal->is_below(list))) continue;
    const Vec2 to = goal->stage_rect().center() - from;
    const float along = to.x * way.x + to.y * way.y;
    const float aside = std::abs(to.x * way.y) + std::abs(to.y * way.x);
    if (along <= 0 || along + 2 * aside >= least) continue;
    least = along + 2 * aside;
    nearest = goal;
  }
  return nearest;
}
