#pragma once

#include <array>
#include <memory>
#include <optional>
#include <string>

#include "engine/control/look.h"
#include "engine/control/theme.h"
#include "engine/draw/canvas.h"
#include "engine/tree/node.h"
#include "engine/tree/signal.h"
#include "engine/window/window.h"

class Stage;

// What a control does with the pointer over it: keep it, let the controls around it have it too, or
// let it fall through to what is beneath. Only those that can be pressed keep it by themselves.
enum class Hits { kStop, kPass, kIgnore };

// Where a control stands in the room that it got, if it doesn't fill it.
enum class Align { kFill, kStart, kCenter, kEnd };

// Something that can be seen. A container gives its children their places: a child gets the least
// room that it needs, and spare room if it grows. A plain control leaves its children where they
// are pinned or put, each at least as large as it needs.
//
// Sizes are settled at the end of each frame in which something changed. The least height depends
// on the width, so a text that wraps pushes down what is beneath it at once.
//
// A control draws itself in its own coordinates, from (0, 0) to size(), and only when redraw()
// asked for it. Its children are drawn over it. Moving, tinting and scaling draw nothing anew.
class Control : public Node {
 public:
  ~Control() override;

  // The place in the parent, as it was settled last.
  const Rect& rect() const { return rect_; }
  Vec2 position() const { return rect_.position; }
  Vec2 size() const { return rect_.size; }
  // The least size with all that is inside; `min_size` is only what was set.
  Vec2 min_size() const { return min_size_; }
  float needed_width() const;
  float needed_height(float width) const;
  float needed_height() const;
  void set_min_size(Vec2 size);
  void set_min_width(float width) { set_min_size({width, min_size_.y}); }
  void set_min_height(float height) { set_min_size({min_size_.x, height}); }

  // In a container: shares of the spare room, and the place in what it got, which it fills at
  // first.
  float width_share() const { return shares_.x; }
  float height_share() const { return shares_.y; }
  Align align_x() const { return align_x_; }
  Align align_y() const { return align_y_; }
  void grow_width(float share = 1);
  void grow_height(float share = 1);
  void set_align(Align x, Align y);

  // In a plain control: each side stands at a share of the parent's size, plus an offset.
  void pin(const Sides& shares, const Sides& offsets = {});
  void cover(float inset = 0) { pin({0, 0, 1, 1}, {inset, inset, -inset, -inset}); }
  void set_position(Vec2 position);
  void set_size(Vec2 size);
  // Keeps the place that a container gave it, for when it moves to a plain control.
  void pin_in_place();

  bool visible() const { return visible_; }
  bool visible_in_tree() const;
  void set_visible(bool visible);
  void show() { set_visible(true); }
  void hide() { set_visible(false); }

  // What is drawn differently without changing the layout. Tint and opacity reach the children.
  const Color& tint() const { return tint_; }
  float opacity() const { return tint_.alpha; }
  const Color& own_tint() const { return own_tint_; }
  Vec2 shift() const { return shift_; }
  Vec2 scale() const { return scale_; }
  void set_tint(const Color& tint);
  void set_opacity(float opacity) { set_tint(tint_.with_alpha(opacity)); }
  void set_own_tint(const Color& tint);
  void set_shift(Vec2 shift);
  void set_scale(Vec2 scale);
  void set_pivot(Vec2 pivot);
  void set_blend(Blend blend);
  void set_shader(std::shared_ptr<Shader> shader);
  // Higher levels are drawn over lower ones and get the pointer first. A level counts from the
  // parent's, unless it is absolute.
  int level() const { return level_; }
  void set_level(int level, bool absolute = false);
  bool level_is_absolute() const { return level_absolute_; }
  bool clips() const { return clips_; }
  void set_clips(bool clips);
  void redraw();

  Hits hits() const { return hits_; }
  void set_hits(Hits hits) { hits_ = hits; }
  // How the mouse's pointer looks over it.
  Pointer cursor() const { return cursor_; }
  void set_cursor(Pointer cursor) { cursor_ = cursor; }
  const std::string& tooltip() const { return tooltip_; }
  void set_tooltip(std::string tooltip);
  bool focusable() const { return focusable_; }
  // Whether keys bring the focus to it.
  virtual bool wants_focus() const { return focusable_; }
  // Whether keys don't lead the focus out of it.
  virtual bool keeps_focus() const { return false; }
  void set_focusable(bool focusable);
  bool has_focus() const;
  void take_focus(bool reveal = true);
  void release_focus();

  // The look: what is set here, then the theme of this control or the next one above it.
  void set_theme(std::shared_ptr<const Theme> theme);
  void set_style(Part part, Style style);
  void set_color(Part part, const Color& color);
  void set_picture(Part part, std::shared_ptr<Picture> picture);
  const Style& style(Part part) const;
  Color color(Part part) const;
  std::shared_ptr<Picture> picture(Part part) const;

  Stage* stage() const;
  Control* parent_control() const;
  // From this control's coordinates to the stage's.
  Transform to_stage() const;
  // What it takes on the stage; and what of it the clipping controls around it let through.
  Rect stage_rect() const { return to_stage()(Rect{{}, size()}); }
  Rect seen_rect() const;

  Signal<> resized;             // once all places are settled
  Signal<> visibility_changed;  // its own, or that of one above it
  Signal<bool> hover_changed;
  Signal<bool> focus_changed;

  // What the player does to the control, in its coordinates. Giving true keeps the event from the
  // controls around it. A press is followed by all movements until the release, wherever they are.
  virtual bool on_pointer(const InputEvent&) { return false; }
  virtual bool on_key(const InputEvent&) { return false; }
  // Whether a point of its rectangle belongs to it.
  virtual bool covers(Vec2 /*point*/) const { return true; }
  // Makes sure that a rectangle in its coordinates can be seen; containers that scroll do.
  virtual void reveal(const Rect& /*rect*/) {}

  Control* as_control() final { return this; }

 protected:
  virtual void draw(Canvas&) {}
  // The least size of the content. Containers measure their children here.
  virtual float content_width() const { return 0; }
  virtual float content_height(float /*width*/) const { return 0; }
  // Gives the children their places in size().
  virtual void arrange();
  // Which of the theme's looks is for this kind of control.
  virtual const Look Theme::*look_in_theme() const { return &Theme::panel; }
  virtual void theme_changed() {}

  // Something that decides about the size has changed.
  void relayout();
  bool unsettled() const { return unsettled_; }
  void place(Control& child, const Rect& room) const;
  // The height that a child needs in a room of some width.
  static float height_in(const Control& child, float width);
  // The first theme upwards for which something holds.
  template <class Holds>
  const Theme& theme_where(Holds holds) const {
    for (const Control* control = this; control; control = control->parent_control()) {
      if (control->theme_ && holds(*control->theme_)) return *control->theme_;
    }
    return Theme::plain();
  }
  // Calls a function with each child that takes part in the layout.
  template <class Function>
  void each_shown(Function call) const {
    for (const auto& child : children()) {
      Control* const control = child->as_control();
      if (control && control->visible_) call(*control);
    }
  }

  void entered() override;
  void left() override;
  void children_changed() override;

 private:
  friend class Stage;
  struct Height {
    float width = -1;
    float height = 0;
  };

  void tell_theme();
  Look& own_look();
  Transform to_parent() const;
  void settle(const Rect& rect);
  void settle_pinned(Vec2 parent_size);
  void tell_visibility();
  void changed_on_stage() const;
  const Canvas& drawn(float scale);
  template <class T>
  const T* look_up(const T* (Look::*find)(Part) const, Part part) const;

  Rect rect_;
  Vec2 min_size_;
  Vec2 shares_;
  Align align_x_ = Align::kFill;
  Align align_y_ = Align::kFill;
  Sides pin_shares_;
  Sides pin_offsets_;  // without shares: the place and the end that were set
  Vec2 shift_;
  Vec2 scale_ = {1, 1};
  Vec2 pivot_;
  Color tint_;
  Color own_tint_;
  Blend blend_ = Blend::kNormal;
  Hits hits_ = Hits::kIgnore;
  Pointer cursor_ = Pointer::kArrow;
  int level_ = 0;
  bool level_absolute_ = false;
  bool visible_ = true;
  bool clips_ = false;
  bool focusable_ = false;
  bool unsettled_ = true;  // the children have to be arranged anew
  bool outdated_ = true;   // has to draw itself anew
  mutable float width_cache_ = -1;
  mutable std::array<Height, 2> height_cache_;  // a scroll area asks with and without its bar
  std::string tooltip_;
  std::shared_ptr<Shader> shader_;
  std::shared_ptr<const Theme> theme_;
  std::unique_ptr<Look> look_;
  std::unique_ptr<Canvas> drawn_;
  float last_scale_ = 0;  // in the last picture
};

// What animations change.
inline constexpr Property<Vec2, Control> kPosition{
    [](const Control& control) { return control.position(); },
    [](Control& control, const Vec2& value) { control.set_position(value); }};
inline constexpr Property<Vec2, Control> kShift{
    [](const Control& control) { return control.shift(); },
    [](Control& control, const Vec2& value) { control.set_shift(value); }};
inline constexpr Property<Vec2, Control> kScale{
    [](const Control& control) { return control.scale(); },
    [](Control& control, const Vec2& value) { control.set_scale(value); }};
inline constexpr Property<float, Control> kOpacity{
    [](const Control& control) { return control.opacity(); },
    [](Control& control, const float& value) { control.set_opacity(value); }};
inline constexpr Property<Color, Control> kTint{
    [](const Control& control) { return control.tint(); },
    [](Control& control, const Color& value) { control.set_tint(value); }};
inline constexpr Property<Color, Control> kOwnTint{
    [](const Control& control) { return control.own_tint(); },
    [](Control& control, const Color& value) { control.set_own_tint(value); }};
