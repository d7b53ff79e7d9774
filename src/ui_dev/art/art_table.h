#pragma once

#include <algorithm>
#include <span>
#include <string>
#include <string_view>

#include "core/value.h"
#include "engine/draw/geometry.h"

// What an id is shown by: a file, or another name of the same thing.
struct ArtName {
  std::string_view id;
  std::string_view name;
};

// What an id is shown by: a rectangle of a sheet, in its pixels.
struct ArtRegion {
  std::string_view id;
  std::string_view sheet;
  Rect rect;
};

// The row of an id, if there is one.
template <class Row>
const Row* find_row(std::span<const Row> rows, std::string_view id) {
  const auto found = std::ranges::find(rows, id, &Row::id);
  return found == rows.end() ? nullptr : &*found;
}

// What stands for an id, or "".
inline std::string name_of(std::span<const ArtName> rows, std::string_view id) {
  const ArtName* const row = find_row(rows, id);
  return row ? std::string(row->name) : "";
}

// A rectangle as data files have it: x, y, width and height.
inline Rect rect_of(const Value& sides) {
  const auto side = [&](int index) { return static_cast<float>(sides[index].as_real()); };
  return {{side(0), side(1)}, {side(2), side(3)}};
}
