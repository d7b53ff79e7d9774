/*
 * Finds a place in a grid of three rows by three columns for somebody whose wished cell may be
 * taken. The search goes through the cells, passes over those whose key stands in the occupied
 * record, and keeps the one that takes the least effort. Keys come from _position_key, so the
 * occupied record has to be filled with keys of the same form.
 */
#include "services/builds/formation.h"

#include <cstdlib>
#include <optional>
#include <tuple>

#include "core/text_format.h"
#include "services/builds/frozen_records.h"
#include "services/content/fighter_words.h"
#include "services/documents/fighters.h"

namespace {

// Which column is taken first where two are equally near: center, left, right.
constexpr int kColumnPriority[] = {1, 0, 2};

int place_of(const WordList& words, std::string_view word) {
  return static_cast<int>(std::find(words.begin(), words.end(), word) - words.begin());
}

}  // namespace

// Whoever has to give way stays in his row if he can.
Value Formation::allocate_nearest_position(const Value& preferred, const Value& occupied) {
  // For an unknown word place_of returns the size of the list, and distances would then be
  // measured from outside the grid.
  if (!FrozenRecords::_is_position(preferred)) return Object{};
  constexpr auto& kRows = FighterWords::POSITION_ROWS;
  constexpr auto& kColumns = FighterWords::POSITION_COLUMNS;
  const int wished_row = place_of(kRows, preferred.text("row"));
  const int wished_column = place_of(kColumns, preferred.text("column"));
  Value nearest = Object{};
  std::optional<std::tuple<int, bool, int, int>> least;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      const Value cell = Fighters::cell(kRows.begin()[row], kColumns.begin()[column]);
      if (occupied.contains(_position_key(cell))) continue;
      const int distance = std::abs(row - wished_row) + std::abs(column - wished_column);
      // Tuples compare from left to right, so distance counts first, then staying in the row. If
      // row 0, column 0 is wished but taken, column 1 of that row gives (1, false, 0, 0) and beats
      // row 1, column 0 with (1, true, 1, 1).
      const std::tuple effort(distance, row != wished_row, kColumnPriority[column], row);
      if (least && effort >= *least) continue;
      least = effort;
      nearest = cell;
    }
  }
  return nearest;
}

std::string Formation::_position_key(const Value& position) {
  return TextFormat::concat({position.text("row"), "/", position.text("column")});
}
