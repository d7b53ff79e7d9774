#pragma once

#include <string>

#include "core/value.h"

// Finds misspelt names in saved runs. Writing a member by a wrong name goes well, and the command
// answers that all is done; but nobody else knows that name.
struct RunNames {
  // The first member of a run whose name only one place in the game or its tests speaks of, while
  // another name is almost the same: "chapter1.prince.curent_hp, or is it current_hp?"; "" when
  // there is none.
  static std::string find_misspelt(const Value& run);
};
