#pragma once

#include <memory>
#include <string>
#include <utility>

#include "engine/control/control.h"

// Has the settings that all controls share give back the control itself, so that one is made and
// set up in a sentence:
//
//   footer.add<Button>("关闭").set_name("Close").set_min_height(104).grow_width().on_press(…);
//
// A class of controls derives from Chained<itself, its base>.
template <class Self, class Base = Control>
class Chained : public Base {
 public:
  using Base::Base;

  Self& set_name(std::string name) { return set(&Node::set_name, std::move(name)); }
  Self& set_min_size(Vec2 size) { return set(&Control::set_min_size, size); }
  Self& set_min_width(float width) { return set(&Control::set_min_width, width); }
  Self& set_min_height(float height) { return set(&Control::set_min_height, height); }
  Self& grow_width(float share = 1) { return set(&Control::grow_width, share); }
  Self& grow_height(float share = 1) { return set(&Control::grow_height, share); }
  Self& set_align(Align x, Align y) { return set(&Control::set_align, x, y); }
  Self& pin(const Sides& shares, const Sides& offsets = {}) {
    return set(&Control::pin, shares, offsets);
  }
  Self& cover(float inset = 0) { return set(&Control::cover, inset); }
  Self& set_position(Vec2 position) { return set(&Control::set_position, position); }
  Self& set_size(Vec2 size) { return set(&Control::set_size, size); }
  Self& set_visible(bool visible) { return set(&Control::set_visible, visible); }
  Self& set_tint(const Color& tint) { return set(&Control::set_tint, tint); }
  Self& set_opacity(float opacity) { return set(&Control::set_opacity, opacity); }
  Self& set_own_tint(const Color& tint) { return set(&Control::set_own_tint, tint); }
  Self& set_shift(Vec2 shift) { return set(&Control::set_shift, shift); }
  Self& set_scale(Vec2 scale) { return set(&Control::set_scale, scale); }
  Self& set_pivot(Vec2 pivot) { return set(&Control::set_pivot, pivot); }
  Self& set_shader(std::shared_ptr<Shader> shader) {
    return set(&Control::set_shader, std::move(shader));
  }
  Self& set_level(int level, bool absolute = false) {
    return set(&Control::set_level, level, absolute);
  }
  Self& set_clips(bool clips) { return set(&Control::set_clips, clips); }
  Self& set_blend(Blend blend) { return set(&Control::set_blend, blend); }
  Self& set_hits(Hits hits) { return set(&Control::set_hits, hits); }
  Self& set_cursor(Pointer cursor) { return set(&Control::set_cursor, cursor); }
  Self& set_tooltip(std::string text) { return set(&Control::set_tooltip, std::move(text)); }
  Self& set_focusable(bool focusable) { return set(&Control::set_focusable, focusable); }
  Self& set_theme(std::shared_ptr<const Theme> theme) {
    return set(&Control::set_theme, std::move(theme));
  }
  Self& set_style(Part part, Style style) {
    return set(&Control::set_style, part, std::move(style));
  }
  Self& set_color(Part part, const Color& color) { return set(&Control::set_color, part, color); }
  Self& set_picture(Part part, std::shared_ptr<Picture> picture) {
    return set(&Control::set_picture, part, std::move(picture));
  }

 protected:
  template <class Setter, class... Values>
  Self& set(Setter setter, Values&&... values) {
    (static_cast<Self*>(this)->*setter)(std::forward<Values>(values)...);
    return *static_cast<Self*>(this);
  }
};
