#pragma once

#include <string>
#include <vector>

// A text of the program with the number of words that are filled into it.
struct Filling {
  std::string key;
  size_t words;
  std::string source;
};

// Where the program's sources show how a text is filled: behind its key, or behind a constant that
// holds it, stands a list in braces, as in `fill(PlayerText::text(kDaysLeft), {days})`.
std::vector<Filling> source_fillings();
