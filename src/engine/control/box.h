#pragma once

#include <vector>

#include "engine/control/chained.h"
#include "engine/control/share_out.h"

// Puts its children one behind the other, as far apart as `gap` says. Those that grow share the
// room that the others leave. Without any, all stand together at the start, in the middle or at the
// end.
class Box : public Control {
 public:
  Box(bool upright, float gap) : upright_(upright), gap_(gap) {}

  void set_gap(float gap);
  void set_content_align(Align align);

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  std::vector<Length> widths(float width) const;
  float gaps() const;

  bool upright_;
  float gap_;
  Align content_align_ = Align::kStart;
};

// From left to right.
class Row : public Chained<Row, Box> {
 public:
  explicit Row(float gap = 0) : Chained(false, gap) {}
};

// From top to bottom.
class Column : public Chained<Column, Box> {
 public:
  explicit Column(float gap = 0) : Chained(true, gap) {}
};
