#pragma once

#include <cstddef>
#include <optional>

#include "core/value.h"

namespace battles {

// A cell of a team's own formation of three rows and three columns. The front is row 0, the left is
// column 0.
struct Slot {
  static constexpr int kRows = 3;
  static constexpr int kColumns = 3;

  int row = 0;
  int column = 0;

  // The cell that a document names, as in "front_left" or {row: "front", column: "left"}; there are
  // several ways to write it.
  static std::optional<Slot> parse(const Value& position);

  // The one name under which events and states know it, as in "front_left".
  const Value& key() const;
  const Value& row_name() const;

  friend bool operator==(const Slot&, const Slot&) = default;
};

}  // namespace battles
