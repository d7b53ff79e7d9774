#pragma once

#include <vector>

#include "engine/control/chained.h"
#include "engine/control/share_out.h"

// Puts its children into columns, row by row. All cells of a column have the same width, all of a
// row the same height. Columns and rows in which a child grows share the spare room.
class Grid : public Chained<Grid> {
 public:
  explicit Grid(int columns, Vec2 gap = {}) : columns_(columns), gap_(gap) {}

  // Puts a last row that isn't full into the middle.
  Grid& set_centers_rest(bool centers);

 protected:
  float content_width() const override;
  float content_height(float width) const override;
  void arrange() override;

 private:
  template <class Function>
  void each_cell(Function call) const;
  std::vector<Length> needed_widths() const;
  std::vector<Length> widths(float width) const;
  std::vector<Length> needed_heights(const std::vector<Length>& widths) const;
  static float sum(const std::vector<Length>& lengths, float gap);

  int columns_;
  Vec2 gap_;
  bool centers_rest_ = false;
};
