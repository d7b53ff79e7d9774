#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "engine/control/style.h"

// The states and the parts of controls that have a look of their own.
enum class Part {
  kNormal,
  kHover,
  kPressed,
  kDisabled,
  kFocus,  // drawn over the others
  kTrack,  // of a slider, a scroll bar or a progress bar
  kFilled,
  kKnob,
  kKnobHover,
  kKnobPressed,
  kList,  // that drops down
  kHint,  // of an empty field
  kMark,  // what is chosen: text in a field, an entry of a list
};

// How a control looks, part by part. What it leaves open is taken from the theme.
class Look {
 public:
  Look& set_style(Part part, Style style) { return set(styles_, part, std::move(style)); }
  Look& set_color(Part part, const Color& color) { return set(colors_, part, color); }
  Look& set_picture(Part part, std::shared_ptr<Picture> picture) {
    return set(pictures_, part, std::move(picture));
  }

  const Style* style(Part part) const { return find(styles_, part); }
  const Color* color(Part part) const { return find(colors_, part); }
  const std::shared_ptr<Picture>* picture(Part part) const { return find(pictures_, part); }

 private:
  template <class T>
  using Parts = std::vector<std::pair<Part, T>>;

  template <class T>
  Look& set(Parts<T>& parts, Part part, std::type_identity_t<T> value) {
    for (auto& [known, old] : parts) {
      if (known != part) continue;
      old = std::move(value);
      return *this;
    }
    parts.emplace_back(part, std::move(value));
    return *this;
  }
  template <class T>
  static const T* find(const Parts<T>& parts, Part part) {
    for (const auto& [known, value] : parts) {
      if (known == part) return &value;
    }
    return nullptr;
  }

  Parts<Style> styles_;
  Parts<Color> colors_;
  Parts<std::shared_ptr<Picture>> pictures_;
};
