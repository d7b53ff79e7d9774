#pragma once

#include <optional>
#include <vector>

#include "core/booking.h"
#include "engine/control/control.h"
#include "engine/input/input_event.h"
#include "engine/tree/root.h"

class Tooltip;

// The root of all that the window shows. Its program calls it in each frame like this:
//
//   stage.resize(size);               // in layout units
//   for (…) stage.send(event);
//   loop().advance(seconds);          // work, animations, timers; places are settled at its end
//   if (stage.needs_drawing()) stage.draw(canvas);
//
// An event goes through the tree on these ways, until somebody keeps it:
//   1. Node::input() of all nodes;
//   2. controls: the pointer's events go to the control beneath it and on to those around it, the
//      keys to the control that has the focus and those around it; what is left moves the focus;
//   3. Node::unhandled_key(), only keys, and Node::unhandled_input() of all nodes;
//   4. Node::shortcut() of all nodes, only keys.
// Where all nodes are asked, the last comes first, and children before their parent.
//
// Controls know no touches: those of the first finger come a second time as mouse events, marked
// by `from_touch`, right after the touch itself has gone its way.
class Stage : public Root {
 public:
  explicit Stage(Vec2 size = {1080, 1920});
  ~Stage() override;

  Vec2 size() const { return size_; }
  void resize(Vec2 size);
  Signal<> resized;

  void send(const InputEvent& event);
  bool needs_drawing() const { return changed_; }
  void draw(Canvas& canvas);
  Signal<> pictured;  // the window shows a new picture

  // The control with the keyboard, and whether the player moves it by keys, so that it has to show.
  Control* focused() const { return focused_.get(); }
  void set_focused(Control* control, bool reveal = true);
  bool shows_focus() const { return shows_focus_; }
  // The control beneath the mouse.
  Control* hovered() const { return hovered_.get(); }
  Signal<> hovered_changed;
  Vec2 mouse() const { return mouse_; }
  // The uppermost control that takes the pointer at a place.
  Control* control_at(Vec2 place);
  // Gives a control the movements of the pointer that another was pressed with. That one is told
  // that its press is cancelled.
  void take_over_press(Control& control);

  void tree_changed() override { changed_ = stale_ = true; }
  void relayout();
  // Tells those who listen to a control's size as soon as all places are settled.
  void tell_resized(Control& control) { resized_.emplace_back(&control); }

 private:
  // What a control gets from those around it.
  struct Around {
    Transform transform;
    Color tint;
    std::optional<Rect> clip;  // on the stage
    int order = 0;
    int level = 0;
  };
  struct Shown : Around {
    Control* control;
    size_t number;
  };

  void settle();
  void settle_below(const Node& node);
  void list_below(const Node& node, const Around& around);
  const std::vector<Shown>& shown();

  void send_once(const InputEvent& event);
  static void list_all(Node& node, std::vector<Node*>& nodes);
  bool ask_all(const InputEvent& event, Hearing way, bool (Node::*ask)(const InputEvent&));
  bool point(const InputEvent& event);
  bool pass_up(Control* control, const InputEvent& event);
  void hover(Control* control);
  bool press_key(const InputEvent& event);
  bool move_focus(const InputEvent& event);
  bool scroll_page(Key key);
  const Control* focus_room() const;
  std::vector<Control*> focus_goals();
  Control* next_focus(bool backwards);
  Control* nearest_focus(Vec2 way);
  Control* nearest_focus(Vec2 way, const Control* list);

  Vec2 size_;
  Vec2 mouse_;
  Weak<Control> focused_;
  Weak<Control> hovered_;
  Weak<Tooltip> tooltip_;
  Weak<Control> held_;          // was pressed, and gets the movements until the release
  bool mouse_is_here_ = false;  // the last press or movement was the mouse's
  bool shows_focus_ = false;
  bool changed_ = true;  // since it was drawn
  bool stale_ = true;    // the list of what is shown
  std::vector<Shown> shown_;
  std::vector<Weak<Control>> resized_;  // in this settling
  std::vector<Node*> nodes_;            // room for ask_all()
  Booking layout_;
};
