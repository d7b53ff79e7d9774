/*
 * Picks half of all places by two flags, one by one or in pairs.
 */
#include "services/documents/journey_turn.h"

bool JourneyTurn::has(const Value& chapter, int64_t place) {
  const bool is_even = chapter["flags"].flag("even_journey");
  // Equal flags give single places, 0, 2, 4 or 1, 3, 5; unequal ones give pairs, 0, 1, 4, 5 or 2,
  // 3, 6, 7.
  const int64_t in_a_row = chapter["flags"].flag("middle_journey") == is_even ? 1 : 2;
  return (place / in_a_row % 2 == 1) == is_even;
}
