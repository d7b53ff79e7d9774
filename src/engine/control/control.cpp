#include "engine/control/control.h"

#include "engine/control/stage.h"

Control::~Control() = default;

// Tells whether it and all above it are shown.
bool Control::visible_in_tree() const {
  if (!in_tree()) return false;
  for (const Node* node = this; node; node = node->parent()) {
    const Control* const control = const_cast<Node*>(node)->as_control();
    if (control && !control->visible_) return false;
  }
  return true;
}

// Shows or hides it. A hidden control takes no room.
void Control::set_visible(bool visible) {
  if (visible == visible_) return;
  visible_ = visible;
  relayout();
  if (Control* const parent = parent_control()) parent->relayout();
  changed_on_stage();
  tell_visibility();
}

// Tells all below that they came into sight or went out of it.
void Control::tell_visibility() {
  if (!visible_in_tree()) release_focus();
  visibility_changed.emit();
  for (size_t i = 0; i < children().size(); ++i) {
    if (Control* const control = children()[i]->as_control()) control->tell_visibility();
  }
}

// Colours it and all below it.
void Control::set_tint(const Color& tint) {
  if (tint == tint_) return;
  tint_ = tint;
  changed_on_stage();
}

// Colours it, but not what is below it.
void Control::set_own_tint(const Color& tint) {
  if (tint == own_tint_) return;
  own_tint_ = tint;
  changed_on_stage();
}

// Shows it beside its place.
void Control::set_shift(Vec2 shift) {
  if (shift == shift_) return;
  shift_ = shift;
  changed_on_stage();
}

// Shows it larger or smaller around its pivot.
void Control::set_scale(Vec2 scale) {
  if (scale == scale_) return;
  scale_ = scale;
  changed_on_stage();
}

// The point that stays in place when it is scaled.
void Control::set_pivot(Vec2 pivot) {
  pivot_ = pivot;
  changed_on_stage();
}

// Changes how its colours meet what is beneath.
void Control::set_blend(Blend blend) {
  blend_ = blend;
  redraw();
}

// Has a shader colour what it draws.
void Control::set_shader(std::shared_ptr<Shader> shader) {
  shader_ = std::move(shader);
  redraw();
}

// Lifts it over others or puts it beneath them.
void Control::set_level(int level, bool absolute) {
  level_ = level;
  level_absolute_ = absolute;
  changed_on_stage();
}

// Cuts off what lies outside of its rectangle.
void Control::set_clips(bool clips) {
  clips_ = clips;
  changed_on_stage();
}

// Has it draw itself anew.
void Control::redraw() {
  outdated_ = true;
  changed_on_stage();
}

// A text that shows up when the pointer rests on it.
void Control::set_tooltip(std::string tooltip) {
  tooltip_ = std::move(tooltip);
  if (hits_ == Hits::kIgnore) hits_ = Hits::kPass;
}

// Whether it can have the keyboard.
void Control::set_focusable(bool focusable) {
  focusable_ = focusable;
  if (!focusable) release_focus();
}

// Whether it has the keyboard.
bool Control::has_focus() const {
  return in_tree() && stage()->focused() == this;
}

// Gives it the keyboard, if it can have it.
void Control::take_focus(bool reveal) {
  if (focusable_ && visible_in_tree()) stage()->set_focused(this, reveal);
}

// Leaves the keyboard to nobody.
void Control::release_focus() {
  if (has_focus()) stage()->set_focused(nullptr);
}

// Changes the look of all below that have no theme of their own.
void Control::set_theme(std::shared_ptr<const Theme> theme) {
  theme_ = std::move(theme);
  tell_theme();
}

// Has everything that depends on a theme be worked out anew.
void Control::tell_theme() {
  theme_changed();
  relayout();
  redraw();
  for (const auto& child : children()) {
    if (Control* const control = child->as_control()) control->tell_theme();
  }
}

// Looks that are only for this control.
void Control::set_style(Part part, Style style) {
  own_look().set_style(part, std::move(style));
  relayout();
  redraw();
}

void Control::set_color(Part part, const Color& color) {
  own_look().set_color(part, color);
  redraw();
}

void Control::set_picture(Part part, std::shared_ptr<Picture> picture) {
  own_look().set_picture(part, std::move(picture));
  relayout();
  redraw();
}

// The look of its own, made when it is first needed.
Look& Control::own_look() {
  if (!look_) look_ = std::make_unique<Look>();
  return *look_;
}

// Finds a part of the look: its own, or that of the first theme upwards that has it.
template <class T>
const T* Control::look_up(const T* (Look::*find)(Part) const, Part part) const {
  if (look_) {
    if (const T* const own = (*look_.*find)(part)) return own;
  }
  const Look Theme::*const kind = look_in_theme();
  const Theme& theme = theme_where([&](const Theme& one) { return (one.*kind.*find)(part); });
  return (theme.*kind.*find)(part);
}

const Style& Control::style(Part part) const {
  static const Style kNone;
  const Style* const found = look_up(&Look::style, part);
  return found ? *found : kNone;
}

// A state without a colour of its own has that of the normal one.
Color Control::color(Part part) const {
  const Color* found = look_up(&Look::color, part);
  if (!found) found = look_up(&Look::color, Part::kNormal);
  return found ? *found : kWhite;
}

std::shared_ptr<Picture> Control::picture(Part part) const {
  const std::shared_ptr<Picture>* const found = look_up(&Look::picture, part);
  return found ? *found : nullptr;
}

// The stage that it is on, if it is in the tree.
Stage* Control::stage() const {
  return static_cast<Stage*>(root());
}

// The control that it lies in. Under any other node it lies on the stage itself.
Control* Control::parent_control() const {
  return parent() ? parent()->as_control() : nullptr;
}

// How it lies in its parent.
Transform Control::to_parent() const {
  return Transform::placed(position() + shift_, 0, scale_, pivot_);
}

Transform Control::to_stage() const {
  const Control* const parent = parent_control();
  return parent ? parent->to_stage() * to_parent() : to_parent();
}

// What of it no clipping control cuts off.
Rect Control::seen_rect() const {
  Rect seen = stage_rect();
  for (const Control* around = parent_control(); around; around = around->parent_control()) {
    if (around->clips_) seen = seen.common(around->stage_rect());
  }
  return seen;
}

// Needs a place among its new neighbours.
void Control::entered() {
  relayout();
}

// Nothing that is gone may keep the keys.
void Control::left() {
  release_focus();
}

// Gives the children that are there now their places.
void Control::children_changed() {
  relayout();
  Node::children_changed();
}

// Has the stage show a new picture.
void Control::changed_on_stage() const {
  if (in_tree()) stage()->tree_changed();
}

// What it looks like. It is drawn anew only if something changed. While it is being scaled, the old
// drawing serves; once the scale rests, a sharp one follows.
const Canvas& Control::drawn(float scale) {
  const bool scaled = std::exchange(last_scale_, scale) != scale;
  if (!drawn_) {
    drawn_ = std::make_unique<Canvas>();
  } else if (scaled) {
    changed_on_stage();
  }
  const bool blurred = !scaled && drawn_->scale() != scale;
  if (outdated_ || blurred || drawn_->outdated()) {
    outdated_ = false;
    drawn_->clear(scale);
    drawn_->blend(blend_);
    drawn_->shade(shader_, {{}, size()});
    draw(*drawn_);
  }
  return *drawn_;
}
