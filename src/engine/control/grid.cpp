/*
 * Measures and places the shown children in cells that fill row by row. Widths come first:
 * share_out() spreads the spare width over the columns' needs, then the rows are measured at the
 * widths that result, since a child's height depends on its width. arrange() goes the same way
 * with the actual size and shares out the height too. Both rely on each_cell() numbering the
 * children alike.
 */
#include "engine/control/grid.h"

#include <algorithm>

Grid& Grid::set_centers_rest(bool centers) {
  centers_rest_ = centers;
  relayout();
  return *this;
}

// Calls a function with each child, its column and its row.
template <class Function>
void Grid::each_cell(Function call) const {
  size_t index = 0;
  const auto columns = static_cast<size_t>(std::max(columns_, 1));
  each_shown([&](Control& child) {
    call(child, index % columns, index / columns);
    ++index;
  });
}

// The least width of each column.
std::vector<Length> Grid::needed_widths() const {
  std::vector<Length> widths;
  each_cell([&](Control& child, size_t column, size_t) {
    // Cells come in order, so a column is first met in row 0 and the list grows by one. Fewer
    // children than columns_ give fewer columns.
    if (column == widths.size()) widths.emplace_back();
    widths[column].needed = std::max(widths[column].needed, child.needed_width());
    widths[column].share = std::max(widths[column].share, child.width_share());
  });
  return widths;
}

// What each column gets of the width.
std::vector<Length> Grid::widths(float width) const {
  std::vector<Length> widths = needed_widths();
  // n columns have n - 1 gaps between them, hence one gap is added back.
  share_out(widths, width - gap_.x * static_cast<float>(widths.size()) + gap_.x);
  return widths;
}

// The least height of each row.
std::vector<Length> Grid::needed_heights(const std::vector<Length>& widths) const {
  std::vector<Length> heights;
  each_cell([&](Control& child, size_t column, size_t row) {
    if (row == heights.size()) heights.emplace_back();
    const float height = height_in(child, widths[column].needed);
    heights[row].needed = std::max(heights[row].needed, height);
    heights[row].share = std::max(heights[row].share, child.height_share());
  });
  return heights;
}

// All lengths together with the gaps between them.
float Grid::sum(const std::vector<Length>& lengths, float gap) {
  float sum = 0;
  for (const Length& one : lengths) sum += one.needed + gap;
  return lengths.empty() ? 0 : sum - gap;
}

float Grid::content_width() const {
  return sum(needed_widths(), gap_.x);
}

float Grid::content_height(float width) const {
  return sum(needed_heights(widths(width)), gap_.y);
}

// Places the children cell by cell.
void Grid::arrange() {
  const std::vector<Length> widths = this->widths(size().x);
  std::vector<Length> heights = needed_heights(widths);
  share_out(heights, size().y - gap_.y * static_cast<float>(heights.size()) + gap_.y);
  size_t rest = 0;  // how many stand in the last row
  each_cell([&](Control&, size_t column, size_t) { rest = column + 1; });
  float indent = 0;
  // Half of each empty column and its gap: with three columns of 100, a gap of 10 and one child
  // left over, 55 + 55 = 110, the middle of 320. A full last row adds nothing.
  for (size_t i = rest; centers_rest_ && i < widths.size(); ++i) {
    indent += (widths[i].needed + gap_.x) / 2;
  }
  Vec2 at;
  each_cell([&](Control& child, size_t column, size_t row) {
    if (column == 0) {
      at = {row + 1 == heights.size() ? indent : 0,
            row == 0 ? 0 : at.y + heights[row - 1].needed + gap_.y};
    }
    place(child, {at, {widths[column].needed, heights[row].needed}});
    at.x += widths[column].needed + gap_.x;
  });
}
