#pragma once

#include "engine/control/chained.h"
#include "engine/input/input_event.h"

// Shows a part of a content that is larger. The wheel, the bar and the keyboard's focus move it,
// and so does a finger, also one that came down on a button.
//
//   auto& list = column.add<ScrollArea>().grow_height().add<Column>(12);
class ScrollArea : public Chained<ScrollArea> {
 public:
  ScrollArea();

  // How far the content is moved. What is set before the content has its size holds as soon as it
  // has one.
  float offset() const { return offset_; }
  ScrollArea& set_offset(float offset);
  float most_offset() const { return length_ - view(); }
  // How far a finger has to move before it moves the content.
  ScrollArea& set_dead_zone(float distance);
  // Whether it moves to show the control that gets the focus.
  ScrollArea& set_follows_focus(bool follows);

  Signal<> scroll_started;  // by a finger: what was pressed is pressed no more

  bool on_pointer(const InputEvent& event) override;
  void reveal(const Rect& rect) override;

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;
  void draw(Canvas& canvas) override;
  void frame(double seconds) override;
  void left() override;
  const Look Theme::*look_in_theme() const override { return &Theme::scroll_bar; }

 private:
  enum class Grip { kNone, kPressed, kContent, kBar };  // what the pointer has hold of

  float view() const { return size().y; }
  float bar_width() const;
  float bar_room() const;
  Rect bar() const;
  Rect knob() const;
  void light_knob(bool lit);
  bool move_by(float distance);
  void grab(const InputEvent& event);
  bool drag(const InputEvent& event);

  bool follows_focus_ = false;
  float dead_zone_ = -1;
  float offset_ = 0;
  float length_ = 0;  // of the content
  Grip grip_ = Grip::kNone;
  bool knob_is_lit_ = false;
  Vec2 pressed_at_;
  float dragged_ = 0;  // in this frame
  float speed_ = 0;    // units a second, when the finger let go
};
