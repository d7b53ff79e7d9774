/*
 * Takes both its drawing and its padding from the style of its normal part, so changing that style
 * can also move the children.
 */
#pragma once

#include <utility>

#include "engine/control/chained.h"
#include "engine/control/padded.h"

// A ground with content on it.
//
//   auto& card = row.add<Panel>(UiDesign::box());
class Panel : public Chained<Panel, Padded> {
 public:
  Panel() = default;
  explicit Panel(Style style) { set_style(Part::kNormal, std::move(style)); }

 protected:
  Sides padding() const override { return style(Part::kNormal).padding; }
  void draw(Canvas& canvas) override { style(Part::kNormal).draw(canvas, {{}, size()}); }
};
